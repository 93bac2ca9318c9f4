/*
 * Puts a padded SearchField on the page; `clear` stands before the spread, so a caller's own
 * `clear` wins.
 */
import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { SearchField } from '../../../ui/SearchField';

const PLACE = { paddingHorizontal: 16, paddingVertical: 6 };

/** The field above a search's results. */
export const Campo = (field: ComponentProps<typeof SearchField>) => (
  <View style={PLACE}>
    <SearchField clear {...field} />
  </View>
);
