/*
 * Lays out a bar with a back button, an optional lead, a title over an optional second line, and
 * whatever the caller puts at the right. The titles take the width that is left, so a long one is
 * cut to a single line instead of pushing the right side out. `big` switches to a taller bar and
 * larger type.
 */
import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { compact } from './compact';
import { Icon } from './Icon';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  onBack(): void;
  lead?: ReactNode;
  title: string;
  /**
   * A string is drawn as one line of text in the bar's own style. Any other node is drawn as it
   * is, so it has to bring its own `Text` and line limit.
   */
  sub?: ReactNode;
  /** For the names of channels. */
  mono?: boolean;
  right?: ReactNode;
  /** For screens about something inside a room. */
  big?: boolean;
}

/** The bar at the top of a conversation. */
export function RoomHead({ onBack, lead, title, sub, mono, right, big }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={[s.bar, big && s.tall]}>
      <Pressable
        role="button"
        aria-label="Voltar"
        hitSlop={6}
        onPress={onBack}
        style={({ pressed }) => [s.back, pressed && s.pressed]}
      >
        <Icon n="back" s={24} c={t.fg} />
      </Pressable>
      {lead}
      <View style={s.titles}>
        <Text role="heading" aria-level={1} numberOfLines={1} style={[big ? s.bigTitle : s.title, mono && s.mono]}>
          {title}
        </Text>
        {typeof sub === 'string' ? (
          <Text numberOfLines={1} style={big ? s.bigSub : s.sub}>
            {sub}
          </Text>
        ) : (
          sub
        )}
      </View>
      {right}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  // `k` scales the type. `ff`, where it is set, replaces the theme's fonts, and the big title then
  // loses its tighter letter spacing.
  const { k, ff } = compact(look);
  // Scales size and line height together, which keeps their ratio: with a `k` of 0.9, `type(19,
  // 23)` gives 17.1 and 20.7.
  const type = (size: number, line: number) => ({ fontSize: size * k, lineHeight: line * k });
  // `mono` sets only the font and is applied after the title's style, so it wins over `ff` too.
  return {
    bar: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      minHeight: 56,
      paddingHorizontal: 10,
      paddingVertical: 8,
      borderBottomWidth: 1,
      borderBottomColor: t.bd,
      backgroundColor: t.card,
    },
    tall: { minHeight: 66 },
    back: { alignItems: 'center', justifyContent: 'center', width: 36, height: 36, borderRadius: 10 },
    pressed: { backgroundColor: t.sec },
    titles: { flex: 1, gap: 1 },
    title: { ...type(15.5, 19), fontFamily: ff ?? t.font, fontWeight: '700', color: t.fg },
    mono: { fontFamily: t.mono },
    sub: { ...type(12, 14.5), fontFamily: ff ?? t.font, color: t.mf },
    bigTitle: {
      ...type(19, 23),
      fontFamily: ff ?? t.display,
      fontWeight: '700',
      letterSpacing: ff ? 0 : -0.2,
      color: t.fg,
    },
    bigSub: { ...type(12.5, 15), fontFamily: ff ?? t.font, fontWeight: '500', color: t.mf },
  };
});
