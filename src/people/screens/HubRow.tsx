/*
 * Draws one pressable row with an icon, a label and an optional detail. It holds no state: the
 * caller supplies the texts and `onPress`, and the styles follow the theme and the look.
 */
import { Pressable, Text } from 'react-native';
import { compact } from '../../ui/compact';
import { Icon, type IconName } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';

interface Props {
  icon: IconName;
  label: string;
  /**
   * An empty string counts as no detail, so callers can pass a text that may be blank.
   */
  detail?: string;
  /**
   * Recolours the icon and the label and drops the chevron at the end of the row.
   */
  danger?: boolean;
  onPress(): void;
}

/** A row of the hub, smaller and in the code font where the look is compact. */
export function HubRow({ icon, label, detail, danger, onPress }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => [s.row, pressed && s.pressed]}>
      <Icon n={icon} s={20} c={danger ? t.de : t.mf} />
      <Text style={[s.label, danger && s.danger]}>{label}</Text>
      {!!detail && <Text style={s.detail}>{detail}</Text>}
      {!danger && <Icon n="chevR" s={18} c={t.mf} />}
    </Pressable>
  );
}

const makeStyles = styles((t, look) => {
  // `ff` falls back to the theme's font where `compact` gives none. `k` scales height and text but
  // not the gap or the padding: at 0.8 the 54 of `minHeight` becomes 43.2.
  const { k, ff = t.font } = compact(look);
  return {
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 14,
      minHeight: 54 * k,
      paddingHorizontal: 18,
      paddingVertical: 8,
      borderTopWidth: 1,
      borderTopColor: t.bd,
      backgroundColor: t.card,
    },
    pressed: { backgroundColor: t.sec },
    label: { flex: 1, fontFamily: ff, fontSize: 15 * k, color: t.fg },
    danger: { color: t.de },
    detail: { flexShrink: 1, fontFamily: ff, fontSize: 13 * k, textAlign: 'right', color: t.mf },
  };
});
