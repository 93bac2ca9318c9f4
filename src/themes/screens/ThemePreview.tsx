/*
 * Draws a small, fixed chat room that shows what a theme looks like. The given tokens go into a
 * ThemeScope, and the body below it reads its colours, sizes and chat pattern through the theme
 * hooks. One style factory derives the corner radii, paddings and heights from that theme, so a
 * change of tokens reaches header, bubbles, buttons and composer together. The texts are samples,
 * and nothing in the room reacts to a press.
 */
import { Text, View } from 'react-native';
import { ChatPattern } from '../../ui/ChatPattern';
import { Icon } from '../../ui/Icon';
import { styles, ThemeScope, useStyles, useTheme } from '../../ui/theme';
import { readableOn } from '../contrast';
import { bubbleR } from '../themeMetrics';
import type { ThemeSpec } from '../themeOptions';

/** A small room in the colours and shapes of a theme. */
export function ThemePreview({ tokens }: { tokens: ThemeSpec }) {
  // The body is a component of its own because its hooks have to run below ThemeScope. Called up
  // here, they would run outside the scope that carries `tokens`.
  return (
    <ThemeScope tokens={tokens}>
      <PreviewBody />
    </ThemeScope>
  );
}

/**
 * Takes no props: the theme arrives through the hooks, so it must be rendered inside the
 * ThemeScope of the theme to show.
 */
function PreviewBody() {
  const s = useStyles(makeStyles);
  // Needed beside the styles for what is passed as a plain colour or kind: the icons, the chat
  // pattern and the two inline status texts.
  const t = useTheme();
  // One label describes the whole picture, since the buttons and the message field are mere Text
  // without handlers.
  return (
    <View role="img" aria-label="Prévia do tema" style={s.frame}>
      <View style={s.header}>
        <Icon n="back" s={20} c={t.fg} />
        <View style={s.room}>
          <Text numberOfLines={1} style={s.channel}>
            #clube-do-codigo
          </Text>
          <Text numberOfLines={1} style={s.typing}>
            lia está digitando…
          </Text>
        </View>
        <Icon n="phone" s={19} c={t.fg} />
        <View style={s.badge}>
          <Text style={s.count}>3</Text>
        </View>
      </View>
      <View style={s.body}>
        <ChatPattern kind={t.tokens.chatBg} color={t.bd} />
        <Text style={s.join}>nina entrou no canal</Text>
        <View style={[s.bubble, s.theirs]}>
          <Text style={s.nick}>beto</Text>
          <Text style={s.text}>hoje tem live às 19h!</Text>
        </View>
        <View style={[s.bubble, s.mine]}>
          <Text style={[s.text, s.onMine]}>bora, levo o projeto</Text>
        </View>
        <View style={s.line}>
          <Text style={[s.button, s.primary]}>Entrar na voz</Text>
          <Text style={[s.button, s.secondary]}>Depois</Text>
          <Text style={{ color: t.wa }}>● atenção</Text>
          <Text style={{ color: t.de }}>erro</Text>
        </View>
      </View>
      <View style={s.composer}>
        <Text style={s.field}>Mensagem</Text>
        <View style={s.send}>
          <Icon n="send" s={16} c={t.onPr} />
        </View>
      </View>
    </View>
  );
}

/**
 * Some values depend on each other. `overflow: 'hidden'` makes the frame cut the square header and
 * composer to its round corners, and does the same for the background of the Text buttons on iOS.
 * The line height follows the text size: at 14 it is 1.42 * 14.5 = 20.59, rounded to 21.
 */
const makeStyles = styles((t) => {
  // Radius 14 gives bubbles of 18; from radius 18 on they stay at 22.
  const bubble = bubbleR(t);
  // The bottom corner on the sender's side is tighter, but never rounder than the rest: radius 0
  // gives a bubble of 4, so the tail is 4 too and not 6.
  const tail = Math.min(6, bubble);
  // Shared height of field and send button, so they line up. With a small control of 32 it is 34:
  // the field's 20 of line, twice 6 of padding and two borders of 1.
  const foot = t.controlSm + 2;
  // Half the height is already a full pill, so more is cut off: height 34 and radius 14 give 17,
  // not 21. Height 30 and radius 3 give 10.
  const round = Math.min(foot / 2, t.radius + 7);
  return {
    frame: {
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: t.radius,
      overflow: 'hidden',
    },
    header: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      minHeight: t.control + 6,
      paddingHorizontal: 10,
      backgroundColor: t.card,
    },
    room: { flex: 1 },
    channel: { fontFamily: t.font, fontSize: 14, fontWeight: '700', color: t.fg },
    typing: { fontFamily: t.font, fontSize: 11.5, color: t.ok },
    badge: {
      alignItems: 'center',
      justifyContent: 'center',
      width: 20,
      height: 20,
      borderRadius: 10,
      backgroundColor: t.de,
    },
    count: { fontSize: 11, fontWeight: '700', color: readableOn(t.de) },
    body: { gap: Math.round(6 * t.space), padding: 10, backgroundColor: t.bg },
    join: { fontFamily: t.font, fontSize: 12, textAlign: 'center', color: t.mf },
    bubble: {
      maxWidth: '80%',
      paddingHorizontal: 12,
      paddingVertical: Math.round(8 * t.space),
      borderRadius: bubble,
    },
    theirs: {
      alignSelf: 'flex-start',
      borderWidth: 1,
      borderColor: t.bd,
      borderBottomLeftRadius: tail,
      backgroundColor: t.card,
    },
    mine: { alignSelf: 'flex-end', borderBottomRightRadius: tail, backgroundColor: t.pr },
    nick: { fontFamily: t.font, fontSize: 12.5, fontWeight: '700', color: t.prt },
    text: {
      fontFamily: t.font,
      fontSize: t.textSize + 0.5,
      lineHeight: Math.round(1.42 * (t.textSize + 0.5)),
      color: t.fg,
    },
    onMine: { color: t.onPr },
    line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
    button: {
      paddingHorizontal: 12,
      paddingVertical: 6,
      borderRadius: t.radiusSm,
      fontFamily: t.font,
      fontSize: 13,
      fontWeight: '600',
      overflow: 'hidden',
    },
    primary: { color: t.onPr, backgroundColor: t.pr },
    secondary: { color: t.fg, backgroundColor: t.sec },
    composer: { flexDirection: 'row', gap: 8, padding: 8, backgroundColor: t.card },
    field: {
      flex: 1,
      minHeight: foot,
      paddingHorizontal: 12,
      paddingVertical: (foot - 20) / 2 - 1,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: round,
      backgroundColor: t.bg,
      fontFamily: t.font,
      fontSize: 13,
      lineHeight: 20,
      color: t.mf,
    },
    send: {
      alignItems: 'center',
      justifyContent: 'center',
      width: foot,
      height: foot,
      borderRadius: round,
      backgroundColor: t.pr,
    },
  };
});
