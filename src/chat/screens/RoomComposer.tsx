import { type ReactNode, useState } from 'react';
import { Platform, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { attach } from '../../media/screens/attachTools';
import { RecordingBar } from '../../media/screens/RecordingBar';
import { useVoiceSend } from '../../media/services/useVoiceSend';
import { heldBack } from '../../session/messages/messageActions';
import type { ChatLine } from '../../session/records';
import { ehSalaExterna, REFUSED } from '../../session/rooms/externalRooms';
import { IRC_COLORS } from '../../text/ircColors';
import { ColorCard } from '../../ui/ColorCard';
import { Composer } from '../../ui/Composer';
import { EmojiStrip } from '../../ui/EmojiStrip';
import { usePageFocus } from '../../ui/keepFocus';
import { useBack } from '../../ui/useBack';
import { useTyped } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { isTooLong, TOO_LONG } from '../composing';
import type { MenuItem } from '../menuItem';
import type { ComposerContext } from '../services/composerContext';
import { outboxOf } from '../services/outbox';
import { textKey, useTypeAhead } from '../services/useTypeAhead';
import { useTyping } from '../services/useTyping';
import { Companions, LOCAL_COMMANDS, SEND_MENU, submitLine } from './composerTools';
import { MenuSheet } from './MenuSheet';
import { OutboxNotes } from './OutboxNotes';
import { ReplyBanner } from './ReplyBanner';
import { WelcomeCard } from './WelcomeCard';

interface Props {
  app: AppContext;
  roomId: string;
  placeholder: string;
  /** In a thread: the id of the line that it belongs to. */
  threadOf?: string;
  /** The line that the message replies to. */
  reply?: ChatLine | null;
  onClearReply?(): void;
  /** Offers files and voice messages. */
  attach?: boolean;
  camera?: boolean;
  emoji?: boolean;
}

/** The writing area of a room; a channel's rules stand in its place until they are accepted. */
export function RoomComposer(props: Props) {
  const { app, roomId } = props;
  const mustAccept = useSession(app.session, (of) => of.rulesPending(roomId));
  usePageFocus(mustAccept);
  return mustAccept ? <WelcomeCard app={app} roomId={roomId} /> : <Writing {...props} />;
}

type Panel = 'menu' | 'emoji' | 'color';

function Writing({ app, roomId, placeholder, threadOf, reply, onClearReply, emoji = true, ...offers }: Props) {
  const { session } = app;
  const place = threadOf ?? roomId;
  const [text, setText] = useTyped(session, textKey(place), '');
  const ahead = useTypeAhead(app, roomId, place);
  const [panel, setPanel] = useState<Panel | null>(null);
  const [sheet, setSheet] = useState<ReactNode>();
  const outbox = outboxOf(session, roomId, place);
  const typing = useTyping(session, roomId);
  const voice = useVoiceSend(session, roomId, outbox);
  const fg = useSession(session, (of) => of.writeColor());
  const bg = useSession(session, (of) => of.writeBackground());

  const open: ComposerContext['open'] = (draw) => {
    // A sheet that closes late, once its request is answered, must not close the one opened after it.
    const drawn: ReactNode = draw(() => setSheet((shown) => (shown === drawn ? null : shown)));
    setSheet(drawn);
  };
  const { submit } = ahead;
  const c: ComposerContext = { app, roomId, threadOf, reply, onClearReply, text, setText, outbox, submit, open };
  const close = () => setPanel(null);
  const toggle = (one: Panel) => setPanel(panel === one ? null : one);
  useBack(close, panel === 'color' || panel === 'emoji');

  const write = (next: string) => {
    setText(ahead.typedOn(text, next));
    outbox.setError('');
    typing.onText(next);
  };
  const send = async () => {
    const { line, rest } = ahead.lineOf(text);
    if (!line.trim()) return;
    if (ahead.mustWait(line)) return ahead.leave(text);
    const action = route({ ...c, text: line });
    if (typeof action === 'string') return outbox.setError(action);
    ahead.leave(rest);
    typing.stop();
    if (panel === 'emoji') close();
    const sent = await outbox.run(async () => action(), 'Não deu para enviar.');
    if (!sent) ahead.takeBack(line);
  };

  const color = fg ?? bg;
  return (
    <>
      <View {...KEEPS_FOCUS} style={{ flexShrink: 1 }}>
        {reply && <ReplyBanner line={reply} onClose={() => onClearReply?.()} />}
        <OutboxNotes outbox={outbox} />
        {panel === 'color' && (
          <ColorCard
            fg={fg}
            bg={bg}
            onChange={(nextFg, nextBg) => outbox.run(() => session.setWriteColor(nextFg, nextBg), '')}
            onClose={close}
          />
        )}
        {panel === 'emoji' && <EmojiStrip onPick={(one) => write(text + one)} />}
        {voice.live ? (
          <RecordingBar {...voice.live} />
        ) : (
          <Composer
            value={text}
            onChange={write}
            onSend={send}
            autoFocus={ahead.cameTyping}
            placeholder={placeholder}
            answered={reply}
            onPlus={offers.attach ? () => toggle('menu') : undefined}
            onCamera={offers.camera ? () => attach(c, 'camera') : undefined}
            onMic={offers.attach ? voice.onMic && orRefused(c, voice.onMic) : undefined}
            onEmoji={emoji ? () => toggle('emoji') : undefined}
            onColor={() => toggle('color')}
            panel={panel}
            colorDot={color === null ? undefined : IRC_COLORS[color]}
          />
        )}
      </View>
      {panel === 'menu' && <MenuSheet open title="Mandar" items={sendMenu(c)} onClose={close} />}
      {sheet}
      <Companions c={c} />
    </>
  );
}

/** Decides what happens to the typed text: a string is the reason why it stays in the field, a function takes it. */
function route(c: ComposerContext): string | (() => unknown) {
  const { roomId, text, reply } = c;
  const { session } = c.app;
  for (const command of LOCAL_COMMANDS) {
    const taken = command(c);
    if (taken) return taken;
  }
  const links = session.textCheck(text);
  if (!links.ok) return links.reason;
  if (isTooLong(text, session.isEncrypted(roomId))) return TOO_LONG;
  // `submitLine` drops the reply, so one that has to wait doesn't come that far.
  const wait = reply && !text.trim().startsWith('/') ? heldBack(session, roomId) : '';
  return wait || (() => submitLine(c));
}

/** A partner network takes text only, and says so before anything is picked, recorded or filled in for it. */
const orRefused = ({ roomId, outbox }: ComposerContext, begin: () => unknown) =>
  ehSalaExterna(roomId) ? () => outbox.setError(REFUSED) : begin;

/** The duration of the menu's closing animation: a phone opens no picker or sheet before its end. */
const AFTER_MENU_MS = 300;

const sendMenu = (c: ComposerContext): MenuItem[] =>
  SEND_MENU.flatMap((entry) => entry(c) || []).map((row) => ({
    ...row,
    onPress: orRefused(c, () => void setTimeout(() => row.onPress?.(), AFTER_MENU_MS)),
  }));

/** Keeps the focus in the text field when a button beside it is pressed, as on a phone. */
const KEEPS_FOCUS =
  Platform.OS === 'web' &&
  ({
    onMouseDown: (event: MouseEvent) => (event.target as Element).matches('textarea') || event.preventDefault(),
  } as object);
