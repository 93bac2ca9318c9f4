/*
 * Sends a post's text into one of the user's conversations, or hands it to another app. Each post
 * id mounts its own sheet, so the query, the result and the row order start afresh with another
 * post. The conversations come from the session, pass through a held order that keeps the rows
 * still, then through the search, and end as rows to press. A successful send leaves a note, which
 * locks the rows and starts the timer that closes the sheet.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { dotted } from '../../base/strings';
import { FirstSync } from '../../chat/screens/FirstSync';
import { shareText } from '../../platform/shareText';
import type { RoomEntry } from '../../session/records';
import { roomLabel } from '../../text/conversation';
import { namesakes } from '../../text/namesakes';
import { Avatar } from '../../ui/Avatar';
import { ChanBadge } from '../../ui/ChanBadge';
import { EmptyList } from '../../ui/EmptyList';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import { Outcome } from '../../ui/Outcome';
import { SearchField } from '../../ui/SearchField';
import { Sheet } from '../../ui/Sheet';
import { SheetHead } from '../../ui/SheetHead';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useIsLow } from '../../ui/useIsLow';
import { useIsShown } from '../../ui/useIsShown';
import { useSession } from '../../ui/useSession';
import type { SocialPost } from '../posts';
import { nameOf, shownPost } from '../postView';
import { postShareText, shareTargets } from '../sharing';

const TITLE = 'Enviar numa conversa';
/**
 * How long the note of success can be read before the sheet closes by itself.
 */
const CLOSE_MS = 700;

interface Props {
  app: AppContext;
  /** The sheet is open while there is one. */
  post?: SocialPost | null;
  onClose(): void;
  /**
   * Told the room's label after a send into a conversation, not after sharing outside.
   */
  onSent?(label: string): void;
}

/** Sends a post's words into a conversation, or to another app. */
export const ShareSheet = ({ post, ...props }: Props) =>
  post && <OpenSheet key={post.id} post={shownPost(post)} {...props} />;

function OpenSheet({ app: { session }, post, onClose, onSent }: Props & { post: SocialPost }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const rooms = useSession(session, (of) => of.rooms());
  const isSynced = useSession(session, (of) => of.prepared);
  // Used for drawing the rows, while `rooms` itself still tells which of them exist now.
  const held = useHeldOrder(rooms, isSynced);
  const [query, setQuery] = useState('');
  // The id of the room pressed last. During a send its row says so and keeps its full opacity
  // while the others dim.
  const [chosen, setChosen] = useState('');
  // The note of success. Once it has words it does two more things: it keeps the rows disabled
  // after `busy` ends, so a second press can't send twice, and it starts the closing timer.
  const [done, setDone] = useState('');
  const { busy, error, run } = useAction();
  const isShown = useIsShown();
  const isLow = useIsLow();

  // Calls the `onClose` of the latest render. Were `onClose` a dependency of the effect, a parent
  // that passes a new function on each render would restart the timer each time.
  const close = useEffectEvent(onClose);
  // Runs when `done` changes. The cleanup stops the timer if the user closes the sheet first, so
  // `onClose` isn't called again for a sheet that is gone.
  useEffect(() => {
    if (!done) return;
    const timer = setTimeout(() => close(), CLOSE_MS);
    return () => clearTimeout(timer);
  }, [done]);

  // Falsy for a post outside any channel. For a channel this session doesn't know, or one without
  // a name, the plain word stands in.
  const channel = post.room_id && (session.room(post.room_id)?.name || 'canal');
  const text = postShareText(nameOf(session, post.author), post, channel);
  const targets = shareTargets(held, query);
  // Worked out from the filtered rows, not from all rooms; its result completes the labels below.
  const accounts = namesakes(targets, session.userId);
  const isResting = busy || !!done;

  // `submit` hands a refusal back as a value. Throwing it makes `run` treat it as a failure and
  // skips the two lines that report success.
  const send = (room: RoomEntry) =>
    run(async () => {
      // Set before the wait, so that the right row shows the progress while the message is on its
      // way.
      setChosen(room.id);
      const { error: refusal } = await session.submit(room.id, text);
      if (refusal) throw new Error(refusal);
      setDone(`Enviado em ${roomLabel(room)}`);
      onSent?.(roomLabel(room));
    }, 'Não deu para enviar.');
  // Copied text needs a note, as nothing else shows that it worked, and the timer then closes the
  // sheet. Any other result closes it at once, unless it went away while the other app was being
  // chosen.
  const shareOutside = async () => {
    if ((await shareText('Vorla', text)) === 'copied') setDone('Texto copiado.');
    else if (isShown()) onClose();
  };

  return (
    <Sheet open onClose={onClose} label={TITLE} height={isLow ? '94%' : '72%'}>
      <SheetHead title={TITLE} />
      <View style={s.head}>
        {!isLow && (
          <View style={s.preview}>
            <Text numberOfLines={3} style={s.previewText}>
              {text}
            </Text>
          </View>
        )}
        <SearchField value={query} onChange={setQuery} placeholder="Procurar canal ou pessoa" />
        <Outcome error={error} note={done} color={t.ok} />
      </View>
      <ScrollView keyboardShouldPersistTaps="handled">
        {targets.map((room) => {
          // The same label is shown and read aloud, so rooms with equal names are told apart in
          // both.
          const label = dotted(roomLabel(room), accounts.get(room.dmUserId));
          // Compared by identity. A room that is no longer in `rooms` keeps the last object that
          // was held for it, which isn't found here, so its row stays in place but is dimmed and
          // can't be pressed.
          const isGone = !rooms.includes(room);
          return (
            <Pressable
              key={room.id}
              role="button"
              aria-label={`Enviar em ${label}`}
              disabled={isResting || isGone}
              onPress={() => send(room)}
              style={({ pressed }) => [
                s.row,
                pressed && s.pressed,
                (isGone || (isResting && room.id !== chosen)) && s.resting,
              ]}
            >
              {room.kind === 'channel' ? (
                <ChanBadge name={room.name} avatar={room.avatar} session={session} size={34} />
              ) : (
                <Avatar id={room.dmUserId ?? room.id} name={room.name} size={34} />
              )}
              <Text numberOfLines={1} style={[s.label, room.kind === 'channel' && s.mono]}>
                {label}
              </Text>
              <Text style={s.send}>{busy && room.id === chosen ? 'Enviando…' : 'Enviar'}</Text>
            </Pressable>
          );
        })}
        {!targets.length &&
          (isSynced ? <EmptyList text="Nenhuma conversa com esse nome." /> : <FirstSync session={session} />)}
      </ScrollView>
      <Pressable
        role="button"
        onPress={() => ignore(shareOutside())}
        style={({ pressed }) => [s.row, s.outside, pressed && s.pressed]}
      >
        <Icon n="forward" s={20} c={t.fg} />
        <Text style={s.label}>Compartilhar fora do Vorla…</Text>
      </Pressable>
    </Sheet>
  );
}

/**
 * The conversations as they stood when the sheet opened: no new message moves a row away from under the finger. A new
 * conversation comes last, and one that is gone keeps its row.
 */
function useHeldOrder(rooms: RoomEntry[], isSynced: boolean): RoomEntry[] {
  // One Map for the life of the sheet, filled during render and never replaced. Changing it asks
  // for no new render; the change in `rooms` has already caused one.
  const [held] = useState(() => new Map<string, RoomEntry>());
  // The first sync brings them in any order.
  if (!isSynced) return rooms;
  // Setting a key that a Map already has renews its value but keeps its place. With A, B held and
  // B, A, C coming in, the result is A, B, C, with the newest entries. A room that was left is
  // neither added nor renewed, and nothing is ever deleted.
  for (const room of rooms) if (!room.left) held.set(room.id, room);
  return [...held.values()];
}

/**
 * `row`, `pressed` and `label` serve both the conversations and the button for other apps, which
 * adds only the line above itself.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    head: { gap: 10, paddingHorizontal: 20, paddingVertical: 8 },
    preview: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: t.radiusSm, backgroundColor: t.sec },
    previewText: f(13.5, { lineHeight: 19 }),
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52, paddingHorizontal: 20 },
    pressed: { backgroundColor: t.sec },
    resting: { opacity: 0.5 },
    label: f(15, { flex: 1, fontWeight: '600' }),
    mono: { fontFamily: t.mono },
    send: f(13.5, { fontWeight: '700', color: t.prt }),
    outside: { borderTopWidth: 1, borderTopColor: t.bd },
  };
});
