import type { ReactNode } from 'react';
import { View } from 'react-native';

/** The buttons of a step, side by side where they fit. */
export const Acoes = ({ children }: { children: ReactNode }) => (
  <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 10 }}>{children}</View>
);
