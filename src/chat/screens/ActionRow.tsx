/*
 * Draws one menu record as a pressable row: icon, label with its explanation, hint, and marks at
 * the right end. It runs nothing itself but hands the record back through `onPress`, so the owner
 * decides whether a press opens a submenu, opens a form or acts.
 */
import { Platform, Pressable, Text, View } from 'react-native';
import { tapGuardKey } from '../../platform/views/TapGuard';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import type { MenuRecord } from '../menuItem';

interface Props {
  item: MenuRecord;
  disabled?: boolean;
  onPress(item: MenuRecord): void;
}

/** One action in a menu of the chat. */
export function ActionRow({ item, disabled, onPress }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Neither `header` nor the record's own `onPress` is read here: captions and gaps have to be
  // drawn by the caller.
  const { label, icon, hint, text, checked, danger, sub, ask } = item;
  // Icon and label share this colour; it is set inline because it depends on the record, not only
  // on the theme.
  const color = danger ? t.de : t.fg;
  return (
    <Pressable
      role="button"
      {...checkable(checked)}
      disabled={disabled}
      onPress={() => onPress(item)}
      style={({ pressed }) => [s.row, pressed && s.pressed]}
    >
      <View style={s.icon}>{icon && <Icon key={tapGuardKey(label)} n={icon} s={20} c={color} />}</View>
      <View style={s.words}>
        <Text numberOfLines={2} style={[s.label, { color }]}>
          {label}
        </Text>
        {!!text && (
          <Text numberOfLines={2} style={s.text}>
            {text}
          </Text>
        )}
      </View>
      {!!hint && (
        <Text numberOfLines={1} style={s.hint}>
          {hint}
        </Text>
      )}
      {checked && <Icon n="check" s={18} c={t.prt} />}
      {(sub || ask) && <Icon n="chevR" s={18} c={t.mf} />}
    </Pressable>
  );
}

/** The state of a toggle button: "checked" for a phone's screen reader, "pressed" in the ARIA of browsers. */
const checkable = (checked?: boolean) =>
  checked !== undefined && (Platform.OS === 'web' ? { 'aria-pressed': checked } : { 'aria-checked': checked });

/**
 * The padding follows the theme's spacing: at 0.75 it is 9 above and below, and `minHeight` still
 * keeps the row at 46 or more.
 */
const makeStyles = styles((t) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 46,
    paddingHorizontal: 20,
    paddingVertical: Math.round(12 * t.space),
  },
  pressed: { backgroundColor: t.sec },
  icon: { width: 20 },
  words: { flex: 1, gap: 1 },
  label: { fontFamily: t.font, fontSize: 15.5 },
  text: { fontFamily: t.font, fontSize: 12.5, color: t.mf },
  hint: { maxWidth: '45%', textAlign: 'right', fontFamily: t.mono, fontSize: 12.5, color: t.mf },
}));
