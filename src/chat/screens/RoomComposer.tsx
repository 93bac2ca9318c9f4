import { useState } from 'react';
import { Platform, Text, View } from 'react-native';
import { type AppContext, useSession } from '../../app/context';
import { ATTACH_MENU, type PickKind } from '../../media/attachments';
import { RecordingBar } from '../../media/screens/RecordingBar';
import { UnsentVoice } from '../../media/screens/UnsentVoice';
import { useVoiceSend } from '../../media/services/useVoiceSend';
import { agendarCommand } from '../../notify/agenda';
import { AgendarSheet } from '../../notify/screens/AgendarSheet';
import { type PickedMedia, pickAttachment } from '../../platform/pickAttachment';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import type { ChatLine } from '../../session/records';
import { IRC_COLORS } from '../../text/format';
import { AliasesSheet } from '../../text/screens/AliasesSheet';
import { ColorCard } from '../../ui/ColorCard';
import { Composer } from '../../ui/Composer';
import { EmojiStrip } from '../../ui/EmojiStrip';
import { styles, useStyles } from '../../ui/theme';
import { useBack } from '../../ui/useBack';
import { answeredBy, broughtBack } from '../composing';
import type { MenuItem } from '../menuItem';
import { useSending } from '../services/useSending';
import { useTyping } from '../services/useTyping';
import { MenuSheet } from './MenuSheet';
import { ReplyBanner } from './ReplyBanner';
import { WelcomeCard } from './WelcomeCard';

interface Props {
  app: AppContext;
  roomId: string;
  placeholder: string;
  /** The line whose thread is written in. */
  threadOf?: string;
  /** The line that is being answered. */
  reply?: ChatLine | null;
  onClearReply?(): void;
  /** Files and voice messages. */
  attach?: boolean;
  camera?: boolean;
  emoji?: boolean;
}

/** The writing area of a room; a channel's rules stand in its place until they are accepted. */
export function RoomComposer(props: Props) {
  const { app, roomId } = props;
  const mustAccept = useSession(app.session, (of) => of.rulesPending(roomId));
  return mustAccept ? <WelcomeCard app={app} roomId={roomId} /> : <Writing {...props} />;
}

const FILE_FAILED = 'Não deu para enviar o arquivo.';

type Panel = 'menu' | 'emoji' | 'color' | 'aliases';

function Writing({ app, roomId, placeholder, threadOf, reply, onClearReply, attach, camera, emoji = true }: Props) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const [text, setText] = useState('');
  const [panel, setPanel] = useState<Panel | null>(null);
  const [scheduling, setScheduling] = useState<string | null>(null);
  const { note, error, setError, run } = useSending();
  const typing = useTyping(session, roomId);
  const voice = useVoiceSend(session, roomId, run);
  const fg = useSession(session, (of) => of.writeColor());
  const bg = useSession(session, (of) => of.writeBackground());

  useBack(() => setPanel(null), panel === 'color' || panel === 'emoji');

  const toggle = (one: Panel) => setPanel(panel === one ? null : one);
  const write = (next: string) => {
    setText(next);
    setError('');
    typing.onText(next);
  };
  const clear = () => {
    setText('');
    typing.stop();
    if (panel === 'emoji') setPanel(null);
  };

  const send = async () => {
    if (!text.trim()) return;
    const scheduled = threadOf ? null : agendarCommand(text);
    if (scheduled) {
      clear();
      return setScheduling(scheduled.text);
    }
    const links = session.textCheck(text);
    if (!links.ok) return setError(links.reason);
    const answered = answeredBy(text, threadOf, reply);
    const wait = answered ? session.slowWait(roomId) : 0;
    if (wait > 0) return setError(`modo lento: espere ${wait}s para mandar outra mensagem`);
    clear();
    onClearReply?.();
    const sent = await run(
      () => (answered ? session.reply(roomId, answered, text) : submit(text)),
      'Não deu para enviar.',
    );
    if (!sent) setText((meanwhile) => broughtBack(text, meanwhile));
  };
  const submit = async (line: string) => {
    const { error: refusal, openRoom, list, aliases } = await session.submit(roomId, line);
    if (refusal) throw new Error(refusal);
    if (openRoom) nav.openRoom(openRoom);
    if (list !== undefined) nav.push({ k: 'discover' });
    if (aliases) setPanel('aliases');
  };

  const pick = (kind: PickKind) =>
    run(async () => {
      const picked = await pickAttachment(kind);
      if (picked) sendFile(picked);
    }, FILE_FAILED);
  const sendFile = ({ blob, uri, dims }: PickedMedia) => {
    if (uri) revokeLocalMedia(uri);
    return run(() => session.sendFile(roomId, blob, dims), FILE_FAILED, `Enviando ${blob.name}…`);
  };

  const menu: MenuItem[] = [
    ...ATTACH_MENU.map(({ kind, label, icon }) => ({ label, icon, onPress: afterMenu(() => pick(kind)) })),
    {
      label: 'Agendar mensagem',
      icon: 'clock',
      hint: 'Sai sozinha na hora escolhida',
      onPress: afterMenu(() => setScheduling(text.startsWith('/') ? '' : text)),
    },
  ];

  const color = fg ?? bg;
  return (
    <>
      <View {...KEEPS_FOCUS}>
        {reply && <ReplyBanner line={reply} onClose={() => onClearReply?.()} />}
        {voice.unsent.map((one) => (
          <UnsentVoice key={one.since} ms={one.ms} onSend={() => voice.send(one)} onDrop={() => voice.drop(one)} />
        ))}
        {!!note && (
          <Text role="status" numberOfLines={1} style={s.note}>
            {note}
          </Text>
        )}
        {!!error && (
          <Text role="alert" aria-live="assertive" style={[s.note, s.error]}>
            {error}
          </Text>
        )}
        {panel === 'color' && (
          <ColorCard
            fg={fg}
            bg={bg}
            onChange={(nextFg, nextBg) => run(() => session.setWriteColor(nextFg, nextBg), '')}
            onClose={() => setPanel(null)}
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
            placeholder={placeholder}
            onPlus={attach ? () => toggle('menu') : undefined}
            onCamera={camera ? () => pick('camera') : undefined}
            onMic={attach ? voice.onMic : undefined}
            onEmoji={emoji ? () => toggle('emoji') : undefined}
            onColor={() => toggle('color')}
            colorDot={color === null ? undefined : IRC_COLORS[color]}
          />
        )}
      </View>
      <MenuSheet open={panel === 'menu'} title="Mandar" items={menu} onClose={() => setPanel(null)} />
      {panel === 'aliases' && <AliasesSheet app={app} open onClose={() => setPanel(null)} />}
      {scheduling !== null && (
        <AgendarSheet
          app={app}
          roomId={roomId}
          initial={scheduling}
          replyTo={reply?.id}
          onClose={() => setScheduling(null)}
          onDone={() => {
            if (scheduling === text) setText('');
            onClearReply?.();
          }}
        />
      )}
    </>
  );
}

/** A press beside the field leaves the keyboard with it, as on a phone. */
const KEEPS_FOCUS =
  Platform.OS === 'web' &&
  ({
    onMouseDown: (event: MouseEvent) => (event.target as Element).matches('textarea') || event.preventDefault(),
  } as object);

/** A phone opens nothing new while the menu still closes. */
const afterMenu = (act: () => void) => () => void setTimeout(act, 300);

const makeStyles = styles((t) => ({
  note: {
    paddingHorizontal: 16,
    paddingVertical: 6,
    fontFamily: t.font,
    fontSize: 13,
    lineHeight: 18,
    color: t.mf,
    backgroundColor: t.card,
  },
  error: { color: t.de },
}));
