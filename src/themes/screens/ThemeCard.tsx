/*
 * Draws a theme as a radio card whose frame follows the app's current theme while the miniature
 * inside uses the tokens passed in. That is how many themes can be seen side by side without being
 * applied. The card keeps no state: the parent says whether it is selected and reacts to the
 * press.
 */
import type { ReactNode } from 'react';
import { Platform, Pressable, Text, View } from 'react-native';
import { cardStyle } from '../../ui/card';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import type { ThemeSpec } from '../themeOptions';
import { nativeFont } from '../themeTokens';

interface Props {
  name: string;
  /**
   * Shown under the name and also read out after it, as in "Do aparelho, Escuro agora".
   */
  hint?: string;
  tokens: ThemeSpec;
  selected: boolean;
  /** Roving tabindex: in a browser the Tab key goes to another card of the group, and the arrow keys lead here. */
  skipped?: boolean;
  /**
   * Not called for a card that is already selected.
   */
  onPress(): void;
  /** Buttons under the card. */
  actions?: ReactNode;
}

/** One theme to choose, with a small picture of it. */
export function ThemeCard({ name, hint, tokens, selected, skipped, onPress, actions }: Props) {
  // A press on the selected card is ignored, so the same choice is not applied twice. The actions
  // sit beside the Pressable rather than inside it, so that pressing "Editar" does not also choose
  // the theme.
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={s.cell}>
      <Pressable
        role="radio"
        aria-checked={selected}
        // Roving tabindex. Only for browsers: with -1, Android no longer takes the view for clickable.
        tabIndex={skipped && Platform.OS === 'web' ? -1 : 0}
        aria-label={hint ? `${name}, ${hint}` : name}
        onPress={() => !selected && onPress()}
        style={[s.card, selected && s.selected]}
      >
        <Miniature {...tokens} />
        <View style={s.line}>
          <View style={s.texts}>
            <Text numberOfLines={1} style={s.name}>
              {name}
            </Text>
            {!!hint && (
              <Text numberOfLines={1} style={s.hint}>
                {hint}
              </Text>
            )}
          </View>
          {selected && <Icon n="check" s={18} c={t.prt} />}
        </View>
      </Pressable>
      {actions && <View style={s.actions}>{actions}</View>}
    </View>
  );
}

/**
 * Each text begins with a space because it follows the nick within one line. The nick is the React
 * key, so it must not repeat.
 */
const LINES = [
  { nick: 'lia', text: ' hoje tem live!' },
  { nick: 'beto', text: ' bora' },
];

function Miniature({ colors: c, radius, font }: ThemeSpec) {
  const s = useStyles(makeStyles);
  // Capped because the picture is small: a radius of 16 gives corners of 10 and inner blocks of 6,
  // while a radius of 5 gives 5 and 3.
  const corner = Math.min(10, radius);
  const block = { borderRadius: corner * 0.6 };
  // A side panel in the same colour as the background would vanish, so it then gets a border and
  // the card colour. The digits added to a colour are its alpha, 66 for 40% and 4d for about 30%,
  // which works only with six-digit hex colours. Font scaling is off because the picture has a
  // fixed height.
  return (
    <View aria-hidden style={[s.miniature, { borderRadius: corner, backgroundColor: c.bg }]}>
      <View
        style={[
          s.side,
          block,
          c.sb === c.bg ? { ...s.hairline, borderColor: c.bd, backgroundColor: c.card } : { backgroundColor: c.sb },
        ]}
      >
        <View style={[s.stroke, { width: '60%', backgroundColor: c.pr }]} />
        <View style={[s.stroke, { backgroundColor: `${c.fg}66` }]} />
        <View style={[s.stroke, { width: '75%', backgroundColor: `${c.fg}66` }]} />
      </View>
      <View style={[s.chat, block, { backgroundColor: c.card }]}>
        {LINES.map(({ nick, text }) => (
          <Text
            key={nick}
            numberOfLines={1}
            allowFontScaling={false}
            style={{ fontFamily: nativeFont(font), fontSize: 9, color: c.fg }}
          >
            <Text style={{ fontWeight: '700', color: c.prt }}>{nick}</Text>
            {text}
          </Text>
        ))}
        <View style={s.composer}>
          <View style={[s.field, s.hairline, { borderColor: `${c.fg}4d` }]} />
          <View style={[s.send, { backgroundColor: c.pr }]} />
        </View>
      </View>
    </View>
  );
}

/**
 * Two cells of 48.5% fit in a row and leave 3% between them. The selected style is laid over the
 * card style: its padding drops from 7 to 6 to make room for the 2-wide border, so the content
 * barely moves.
 */
const makeStyles = styles((t) => ({
  cell: { width: '48.5%', gap: 8 },
  card: { padding: 7, ...cardStyle(t) },
  selected: { padding: 6, borderWidth: 2, borderColor: t.pr, boxShadow: `0 0 0 4px ${t.pr}33` },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 36, paddingHorizontal: 4, paddingTop: 4 },
  texts: { flex: 1 },
  name: { fontFamily: t.font, fontSize: 14, fontWeight: '700', color: t.fg },
  hint: { fontFamily: t.font, fontSize: 12, color: t.mf },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  miniature: { flexDirection: 'row', gap: 5, height: 92, padding: 5, overflow: 'hidden' },
  side: { width: '34%', gap: 6, padding: 7 },
  stroke: { height: 4, borderRadius: 2 },
  chat: { flex: 1, gap: 3, padding: 7 },
  composer: { flexDirection: 'row', alignItems: 'center', gap: 4, marginTop: 'auto' },
  field: { flex: 1, height: 11, borderRadius: 5.5 },
  hairline: { borderWidth: 1 },
  send: { width: 11, height: 11, borderRadius: 5.5 },
}));
