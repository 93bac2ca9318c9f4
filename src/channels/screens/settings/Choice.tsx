/*
 * Shows a titled sheet with a radio list of value and label pairs, narrowed by the text in its
 * search field. That text is the only state kept here. The selection belongs to the caller: a
 * press only reports the value through onPick, and the checked row follows the current prop.
 * Picking does not call onClose, so a caller that wants the sheet gone after a pick has to unmount
 * it itself.
 */
import { useState } from 'react';
import { FlatList, Pressable, Text, View } from 'react-native';
import { finds } from '../../../base/strings';
import { Icon } from '../../../ui/Icon';
import { SearchField } from '../../../ui/SearchField';
import { Sheet } from '../../../ui/Sheet';
import { SheetHead } from '../../../ui/SheetHead';
import { styles, useStyles, useTheme } from '../../../ui/theme';

/**
 * The search field needs more options than this: a list of 12 goes without it, a list of 13 gets
 * it.
 */
const WITHOUT_SEARCH = 12;

interface Props {
  title: string;
  /**
   * Values double as row keys, so they must differ from each other. An empty value is allowed, and
   * its row is then keyed by the label.
   */
  options: readonly (readonly [value: string, label: string])[];
  current: string;
  onPick(value: string): void;
  onClose(): void;
}

/** A sheet to pick one of many options. It is mounted only while it is open. */
export function Choice({ title, options, current, onPick, onClose }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [typed, setTyped] = useState('');
  return (
    <Sheet open onClose={onClose} label={title} height="75%">
      <SheetHead title={title} />
      {options.length > WITHOUT_SEARCH && (
        <View style={s.search}>
          <SearchField value={typed} onChange={setTyped} placeholder="Buscar" />
        </View>
      )}
      <FlatList
        role="radiogroup"
        aria-label={title}
        data={options.filter(([, label]) => finds(typed, label))}
        keyExtractor={([value, label]) => value || label}
        initialNumToRender={20}
        keyboardShouldPersistTaps="handled"
        renderItem={({ item: [value, label] }) => (
          <Pressable role="radio" aria-checked={value === current} onPress={() => onPick(value)} style={s.row}>
            <Text style={s.label}>{label}</Text>
            {value === current && <Icon n="check" s={20} c={t.prt} />}
          </Pressable>
        )}
      />
    </Sheet>
  );
}

const makeStyles = styles((t) => ({
  search: { paddingHorizontal: 20, paddingVertical: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 46, paddingHorizontal: 20 },
  label: { flex: 1, fontFamily: t.font, fontSize: 15, color: t.fg },
}));
