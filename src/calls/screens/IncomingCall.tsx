/*
 * Draws the screen of a ringing call: who calls, what kind of call it is, optional quick replies
 * and the row of answers. It keeps no call state and decides nothing itself; each press goes to a
 * callback, which `Ringing` connects to the session, the phone and the navigation. While mounted
 * it also starts the vibration. Touches count only once `useSteady` reports the ring as steady.
 */
import { useEffect } from 'react';
import { Pressable, Text, useWindowDimensions, View } from 'react-native';
import { dotted } from '../../base/strings';
import { vibrateAgain } from '../../platform/vibrate';
import type { IncomingRing } from '../../session/notify/ringing';
import { DISPLAY } from '../../themes/themeTokens';
import { Avatar } from '../../ui/Avatar';
import { styles, useStyles } from '../../ui/theme';
import { useSteady } from '../../ui/useSteady';
import { CallButton } from './CallButton';
import { CALL, TONES } from './palette';

const VIBRATION = [0, 600, 400, 600, 1200];
/**
 * The text is at once the caption, the React key and what `onQuick` receives, so the entries must
 * differ from one another.
 */
const QUICK_REPLIES = ['Já vou', 'Em 5 min', 'Me manda por texto'];
/**
 * Diameters from the outside in. The largest comes first because later views are painted over
 * earlier ones. The first equals the height of `halos`, and the last still leaves a rim around the
 * picture of 112.
 */
const HALOS = [232, 184, 144];
/** Window height from which there is room for the caller's picture. */
const PICTURE_FROM = 500;

interface Props {
  ring: IncomingRing;
  /**
   * `false` answers with voice, which is offered for a video call too.
   */
  onAccept(video: boolean): void;
  onDecline(): void;
  /**
   * Without this callback the message button is left out.
   */
  onMessage?(): void;
  /**
   * Without this callback the whole row of quick replies is left out.
   */
  onQuick?(text: string): void;
}

/**
 * The answers depend on the ring: a voice call offers one green button, a video call two, so that
 * the user can take it without showing themselves.
 */
export function IncomingCall({ ring, onAccept, onDecline, onMessage, onQuick }: Props) {
  const { from, fromName, group, video } = ring;
  const s = useStyles(makeStyles);
  const { height } = useWindowDimensions();
  // The arrow passes the result of `vibrateAgain` on to React as the effect's cleanup; with braces
  // and no `return` it would be lost. The empty list means that it starts once per mount and not
  // again on each render.
  useEffect(() => vibrateAgain(VIBRATION), []);
  // As long as this is false, `still` switches off pointer events for the whole screen, so a tap
  // meant for whatever was there before doesn't answer or decline.
  const isSteady = useSteady(ring, null);
  // Shown as it is beneath the name, and in lower case within the spoken label.
  const kind = video ? 'Chamada de vídeo' : 'Chamada de voz';
  return (
    // The focus lands here and not on a button, so that somebody who is typing doesn't answer or decline by accident.
    <View
      role="alert"
      aria-live="assertive"
      collapsable={false}
      aria-label={[`${fromName} está chamando`, kind.toLowerCase(), group && `grupo ${group}`]
        .filter(Boolean)
        .join(', ')}
      tabIndex={-1}
      style={[s.screen, !isSteady && s.still]}
    >
      <View style={s.caller}>
        <Text style={s.knock}>Batendo na porta</Text>
        <View style={[s.halos, height < PICTURE_FROM && { display: 'none' }]}>
          {HALOS.map((size, place) => (
            <View
              key={size}
              style={[s.halo, { width: size, height: size, backgroundColor: `rgba(255,255,255,${(place + 1) / 40})` }]}
            />
          ))}
          <Avatar id={from} name={fromName} size={112} />
        </View>
        <Text numberOfLines={1} style={s.name}>
          {fromName}
        </Text>
        <Text numberOfLines={2} style={s.kind}>
          {dotted(kind, group)}
        </Text>
      </View>
      {onQuick && (
        <View style={s.replies}>
          {QUICK_REPLIES.map((text) => (
            <Pressable
              key={text}
              role="button"
              aria-label={`Responder: ${text}`}
              onPress={() => onQuick(text)}
              style={s.reply}
            >
              <Text style={s.replyText}>{text}</Text>
            </Pressable>
          ))}
        </View>
      )}
      <View style={s.answers}>
        <Answer n="phoneOff" tone="red" label="Agora não" onPress={onDecline} />
        {onMessage && <Answer n="msg" label="Mensagem" caption="Men&shy;sa&shy;gem" onPress={onMessage} />}
        {video && (
          <Answer n="video" tone="green" label="Atender com vídeo" caption="Vídeo" onPress={() => onAccept(true)} />
        )}
        <Answer n="phone" tone="green" label="Atender com voz" caption="Aten&shy;der" onPress={() => onAccept(false)} />
      </View>
    </View>
  );
}

/**
 * A round button with its caption. The caption is hidden from screen readers because the button
 * already speaks `label`. It may be shorter than the label and may hold soft hyphens, which show
 * only where a narrow column breaks the word; without one the label itself is shown.
 */
function Answer({ caption, ...button }: Parameters<typeof CallButton>[0] & { caption?: string }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.answer}>
      <CallButton round size={64} {...button} />
      <Text aria-hidden style={s.caption}>
        {caption ?? button.label}
      </Text>
    </View>
  );
}

/**
 * `outlineWidth: 0` removes the browser's focus frame, as the screen itself takes the focus. In a
 * low window `halos` may shrink while `name` may not, so the caller's name stays whole. The halos
 * are absolute and therefore share one centre with the picture. An `answer` may shrink too, but
 * not below the 64 of its button.
 */
const makeStyles = styles((t) => ({
  screen: { flex: 1, gap: 28, padding: 12, paddingBottom: 36, outlineWidth: 0 },
  still: { pointerEvents: 'none' },
  caller: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 6, overflow: 'hidden' },
  knock: { fontFamily: t.font, fontSize: 12, letterSpacing: 2.4, textTransform: 'uppercase', color: CALL.quiet },
  halos: { alignItems: 'center', justifyContent: 'center', flexShrink: 1, height: 232, marginVertical: 18 },
  halo: { position: 'absolute', borderWidth: 1, borderColor: 'rgba(255,255,255,0.05)', borderRadius: 999 },
  name: { flexShrink: 0, maxWidth: '100%', fontFamily: DISPLAY, fontSize: 30, color: CALL.text },
  kind: { fontFamily: t.font, fontSize: 15, textAlign: 'center', color: CALL.quiet },
  replies: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8 },
  reply: {
    justifyContent: 'center',
    minHeight: 40,
    paddingHorizontal: 16,
    borderRadius: 99,
    backgroundColor: TONES.dark,
  },
  replyText: { fontFamily: t.font, fontSize: 14, color: CALL.text },
  answers: { flexDirection: 'row', justifyContent: 'space-evenly' },
  answer: { flexShrink: 1, alignItems: 'center', gap: 8, minWidth: 64 },
  caption: { fontFamily: t.font, fontSize: 12.5, textAlign: 'center', color: CALL.quiet },
}));
