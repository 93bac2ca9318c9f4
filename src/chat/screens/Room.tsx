/*
 * Decides what stands for a room id: a move to another room, the conversation, or a notice that it
 * is missing or still loading. `Room` makes that choice, `Replaced` carries the draft over and
 * navigates, and `Conversation` joins header, call strips, timeline, composer and sheets.
 * `Conversation` owns the state that these parts share, such as the chosen line, the pending reply
 * and the selected person, and passes down setters to change it. The hooks of `Room` all run
 * before its first return, an order that React requires.
 */
import { useCallback, useEffect, useState } from 'react';
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import CallStrip from '../../calls/screens/CallStrip';
import { CallBanner } from '../../calls/screens/RoomCall';
import { useVoices } from '../../calls/services/useRoomCall';
import { VoiceStrip } from '../../community/screens/activity/VoiceStrip';
import { QuemSheet } from '../../community/screens/QuemSheet';
import { useChannelActivity } from '../../community/services/useChannelActivity';
import { useTalking } from '../../community/services/useTalking';
import { AvisoVinculo } from '../../irc/screens/AvisoVinculo';
import { PartnerNotices } from '../../irc/screens/PartnerNotices';
import { talkToAuthor } from '../../irc/services/partnerTalks';
import { useVinculo } from '../../irc/services/useVinculo';
import type { ChatLine, RoomEntry } from '../../session/records';
import { RoomHead } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useCell } from '../../ui/useCell';
import { useKept, useTyped, useVisitState } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { broughtBack } from '../composing';
import { outboxOf } from '../services/outbox';
import { useOnlineReport } from '../services/useOnlineReport';
import { useRoom } from '../services/useRoom';
import { useRowContext } from '../services/useRowContext';
import { textKey } from '../services/useTypeAhead';
import { FirstSync } from './FirstSync';
import { useImageViewer } from './ImageViewer';
import { LeftBar } from './LeftBar';
import { MessageSheet } from './MessageSheet';
import { PersonMenu } from './PersonMenu';
import { RoomComposer } from './RoomComposer';
import { RoomHeader } from './RoomHeader';
import { RoomMenu } from './RoomMenu';
import { RoomTimeline } from './RoomTimeline';

interface Props {
  app: AppContext;
  id: string;
  /** The line to show first, instead of the newest. */
  lineId?: string;
}

/** One conversation: a channel, a group, or two people. */
export default function Room({ app, id, lineId }: Props) {
  const s = useStyles(makeStyles);
  const room = useRoom(app.session, id);
  const isSynced = useSession(app.session, (of) => of.prepared);
  // The setter is not taken, so nothing here moves this time forward. It goes to `successor`
  // below, together with the id.
  const [opened] = useVisitState('opened', Date.now());
  const [isRecording] = useVisitState('recording', false);
  const outbox = outboxOf(app.session, id, id);
  // The returned value is dropped, since `isBusy` reads `outbox.isEmpty` directly. The call ties
  // this component to the outbox state, so that the choice below is made again when sending ends.
  useCell(outbox.state);
  // What is being recorded or sent here, or could not be sent, would be lost from sight.
  const isBusy = () => isRecording || !outbox.isEmpty;
  // This is tested before `room`, so a conversation that is still in the list gives way to its
  // successor too. While something is being recorded or sent, the selector answers undefined and
  // the user stays where they are.
  const replacement = useSession(app.session, (of) => (isBusy() ? undefined : of.successor(id, opened)));
  if (replacement) return <Replaced app={app} id={id} by={replacement} />;
  if (room) return <Conversation app={app} room={room} lineId={lineId} />;
  return (
    <View style={s.screen}>
      <RoomHead onBack={app.nav.back} title="Conversa" sub={isSynced ? 'não encontrada' : ''} />
      {isSynced ? (
        <Text style={s.missing}>Esta conversa não está mais na sua lista.</Text>
      ) : (
        <FirstSync session={app.session} />
      )}
    </View>
  );
}

/**
 * Two people may have several rooms, after a race to open one or by other clients. This takes the user, with their
 * draft, to the one where they meet.
 */
function Replaced({ app: { session, nav }, id, by }: { app: AppContext; id: string; by: string }) {
  // Both drafts are reached by the key that the composer uses for a room, `textKey` of its id.
  // That is why the moved text shows up in the field of the other room.
  const [typed, setTyped] = useTyped(session, textKey(id), '');
  const [, setText] = useTyped(session, textKey(by), '');
  // The draft is merged into the other room before it is cleared here, and the updater form keeps
  // what was already typed there. Clearing changes `typed`, so the effect may run a second time;
  // the `if` then keeps the text from being merged twice.
  useEffect(() => {
    if (typed) setText((there) => broughtBack(typed, there));
    setTyped('');
    nav.openRoom(by);
  }, [typed, setTyped, setText, nav, by]);
  return null;
}

function Conversation({ app, room, lineId }: Omit<Props, 'id'> & { room: RoomEntry }) {
  const { session } = app;
  const { id, kind, name, encrypted } = room;
  const s = useStyles(makeStyles);
  const [line, openSheet] = useState<ChatLine | null>(null);
  const [viewer, openImage] = useImageViewer(session, id);
  // The key contains the room id, so a reply begun in one conversation doesn't appear above the
  // composer of another.
  const [reply, setReply] = useKept<ChatLine | null>(session, `reply ${id}`, null);
  const [person, setPerson] = useState<{ id: string; name: string } | null>(null);
  const [menu, setMenu] = useState(false);
  const [people, setPeople] = useState(false);
  // A copy, so that choosing the same line again gives the field the focus again.
  const answer = (chosen: ChatLine) => setReply({ ...chosen });
  // Used by the rows of the timeline and by the list of people. Closing that list first keeps the
  // person's menu from opening on top of it. The empty dependency list is enough because React's
  // state setters never change identity.
  const openPerson = useCallback((personId: string, nick: string) => {
    setPeople(false);
    setPerson({ id: personId, name: nick });
  }, []);
  const toAuthor = useCallback((tapped: ChatLine) => talkToAuthor(app, tapped), [app]);
  // Undefined outside partner rooms, so the row context gets no double tap action there.
  const doubleTap = room.partner ? toAuthor : undefined;
  const c = useRowContext(app, { roomId: id, encrypted, openSheet, openImage, openPerson, doubleTap });
  // One switch for the channel features: it feeds the activity and link hooks, and decides on the
  // header badges, the voice strip and the voices in the list of people. A channel that was left
  // or that belongs to a partner network gets none of these. The hooks take it as an argument
  // because they can't be called conditionally.
  const hasCommunity = kind === 'channel' && !room.partner && !room.left;
  const talking = useTalking(app, room);
  const { items, counts } = useChannelActivity(app, id, talking, hasCommunity);
  const voices = useVoices(app, id);
  const { ativo: isLinked, externos } = useVinculo(app.api, id, hasCommunity);
  useOnlineReport(app, id);
  // The arrow function hands the result of `loadMembers` to React, which treats it as the effect's
  // cleanup when the room changes or the screen closes. Adding braces without a `return` would
  // lose it.
  useEffect(() => session.loadMembers(id), [session, id]);

  // All three texts are built and `kind` picks one: a channel named "geral" gives "#geral". A new
  // kind of room needs an entry here.
  const placeholder = { channel: `#${name}`, dm: `Mensagem para ${name}`, group: 'Mensagem' }[kind];
  return (
    <View style={[s.screen, kind === 'channel' && s.channel]}>
      <RoomHeader
        app={app}
        room={room}
        counts={hasCommunity ? counts : undefined}
        onPeople={() => setPeople(true)}
        onMenu={() => setMenu(true)}
      />
      {voices.isHere && <CallStrip app={app} tight />}
      {isLinked && <AvisoVinculo />}
      {hasCommunity && <VoiceStrip sessions={talking.sessions} people={talking.call.length} voices={voices} />}
      {kind !== 'channel' && !room.left && <CallBanner app={app} room={room} people={talking.call.length} />}
      {!!room.partner && <PartnerNotices session={session} room={room} />}
      <RoomTimeline c={c} kind={kind} name={name} externos={externos} lineId={lineId} />
      {room.left ? (
        <LeftBar app={app} room={room} />
      ) : (
        <RoomComposer
          app={app}
          roomId={id}
          placeholder={placeholder}
          reply={reply}
          onClearReply={() => setReply(null)}
          attach
          camera={kind === 'group'}
          emoji={kind !== 'dm'}
        />
      )}
      <MessageSheet c={c} line={line} onClose={() => openSheet(null)} onReply={answer} />
      {viewer}
      {kind === 'channel' && (
        <QuemSheet
          app={app}
          roomId={id}
          open={people}
          onClose={() => setPeople(false)}
          talking={talking}
          voices={hasCommunity ? voices : undefined}
          events={items.filter((item) => item.kind === 'event')}
          onEvents={() => app.nav.push({ k: 'channelFeed', roomId: id })}
          externos={externos}
          onPerson={openPerson}
        />
      )}
      <RoomMenu app={app} room={room} open={menu} onClose={() => setMenu(false)} />
      {person && (
        <PersonMenu
          key={person.id}
          app={app}
          room={room}
          person={person}
          externos={externos}
          onClose={() => setPerson(null)}
        />
      )}
    </View>
  );
}

/**
 * `channel` comes after `screen` in the style array, so a channel has the card colour in every
 * look, while other rooms have it in the compact look alone.
 */
const makeStyles = styles((t, look) => ({
  screen: { flex: 1, backgroundColor: look === 'compact' ? t.card : t.bg },
  channel: { backgroundColor: t.card },
  missing: { padding: 24, fontFamily: t.font, fontSize: t.textSize, textAlign: 'center', color: t.mf },
}));
