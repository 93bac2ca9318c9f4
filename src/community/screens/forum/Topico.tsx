/*
 * Shows one topic with its replies and the composer below them. The outer component finds the
 * topic in the forum's list and decides between showing it, waiting, an error and a topic that is
 * gone. `Found` then connects the parts: the list reports which reply to answer or to mark as the
 * solution, the composer receives the answered one through a ref, and both marking and replying
 * end in a reload of the forum. It also scrolls to the reply it was opened for and records the
 * topic as seen.
 */
import { useCallback, useEffect, useRef } from 'react';
import { type FlatList, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { MINUTE } from '../../../base/calendar';
import { fillingScreens } from '../../../base/strings';
import { WelcomeCard } from '../../../chat/screens/WelcomeCard';
import { MEASURED_MS, useJumpToRow } from '../../../platform/views/useJumpToRow';
import { indiceDaResposta } from '../../../text/forumNotice';
import { OPERATOR } from '../../../text/levels';
import { Answered } from '../../../ui/Answered';
import { EmptyList } from '../../../ui/EmptyList';
import { HeadedList } from '../../../ui/HeadedList';
import { TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useClock } from '../../../ui/useClock';
import { useSession } from '../../../ui/useSession';
import { canResolveTopic, type ForumTopic, type TopicReply } from '../../forum';
import { agoText, channelName } from '../../forumTexts';
import { markTopicSeen } from '../../services/forumSeen';
import { useForum } from '../../services/useForum';
import { Reply } from './Reply';
import { type ReplyBox, ReplyComposer } from './ReplyComposer';
import { TopicHead } from './TopicHead';

interface Props {
  app: AppContext;
  roomId: string;
  postId: string;
  /** The reply to show. */
  replyId?: string;
}

/** One topic of a forum with its replies. */
export default function Topico({ app, roomId, postId, replyId }: Props) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const { label, categories } = useSession(session, (of) => of.community(roomId).forum);
  const channel = useSession(session, (of) => channelName(of, roomId));
  const topics = useForum(session, roomId);
  // Undefined both while the list is loading and when the topic doesn't exist. The two cases are
  // told apart below by `error` and `whole`.
  const topic = topics.value?.find(({ id }) => id === postId);
  // A category that was removed from the forum gives undefined, and the bar then shows the forum's
  // label instead.
  const category = categories.find(({ id }) => id === topic?.category)?.name;

  return (
    <View style={s.screen}>
      <TopBar
        onBack={nav.back}
        title={category ?? label}
        sub={channel ? `${label.toLowerCase()} ligado a ${channel}` : undefined}
      />
      {topic ? (
        <Found app={app} roomId={roomId} replyId={replyId} topic={topic} category={category} reload={topics.load} />
      ) : (
        // Only a complete and fresh list proves that the topic is gone.
        <Answered answer={topics.error || !topics.whole ? { ...topics, value: undefined } : topics}>
          {() => <EmptyList text="Este tópico não existe mais." />}
        </Answered>
      )}
    </View>
  );
}

/**
 * `postId` is left out because `topic.id` takes its place: from here on the topic is known to
 * exist.
 */
interface FoundProps extends Omit<Props, 'postId'> {
  topic: ForumTopic;
  category?: string;
  reload(): Promise<unknown>;
}

function Found({ app, roomId, replyId, topic, category, reload }: FoundProps) {
  const { session, api } = app;
  const { id, replies, lastActivity } = topic;
  // The topic itself is row 0, so the first reply is row 1. The jump to a reply and the estimate
  // of how many rows fill the screens both count in this way.
  const rows = [topic, ...replies];
  const s = useStyles(makeStyles);
  // Besides its author only operators may mark a topic resolved: `buildForum` ignores everybody else.
  const isOperator = useSession(session, (of) => of.powerOf(roomId, of.userId) >= OPERATOR);
  // While this holds, the card with the rules stands in place of the composer, so nothing can be
  // written yet.
  const mustAccept = useSession(session, (of) => of.rulesPending(roomId));
  // Decides both the button in the head and the one on the replies, so the two can't disagree.
  const mayResolve = canResolveTopic(topic, session.userId, isOperator);
  const marking = useAction();
  const list = useRef<FlatList>(null);
  const box = useRef<ReplyBox>(null);
  // `lit` says whether the highlight is on, and the row must also match `replyId`. `showLast` is
  // used after the user's own reply.
  const { lit, showLast, tracking } = useJumpToRow(list, indiceDaResposta(rows, replyId));

  // Runs again when `lastActivity` moves, so replies that arrive while the topic is open count as
  // seen too. The larger value is taken because the clock may lag behind: at 100, with activity at
  // 105, marking 100 would leave that activity unseen.
  useEffect(
    () => markTopicSeen(id, roomId, api, Math.max(session.serverNow(), lastActivity)),
    [session, api, roomId, id, lastActivity],
  );

  // The reload follows only a successful request, and as part of the same action, so its failure
  // is reported as well. From the head no `solution` is given, only the new state.
  const resolve = (resolved: boolean, solution?: string) =>
    marking.run(() => session.forumResolve(roomId, id, resolved, solution).then(reload), 'não deu para marcar');
  // Always holds the function of the latest render. `solve` can thus stay the same function for
  // the memoized replies and still use the current topic and `reload`.
  const latest = useRef(resolve);
  latest.current = resolve;
  // Choosing a solution also marks the topic resolved, whatever its state was.
  const solve = useCallback((reply: TopicReply) => latest.current(true, reply.id), []);
  // The ref is empty while the card with the rules is shown, and a press then does nothing.
  const answer = useCallback((reply: TopicReply) => box.current?.answer(reply), []);
  // Clears an old error of marking first, since the composer shows that one before its own and it
  // would stay there after a reply that worked.
  const showOwn = async () => {
    marking.clear();
    // The new reply is in the list only after this, so scrolling before it would stop at the one
    // above.
    await reload();
    // The delay gives the new row time to be laid out, without which the end of the list isn't
    // known yet.
    setTimeout(showLast, MEASURED_MS);
  };

  // One moment for all rows, so their ages fit together. The rows get it as finished text, so a
  // tick of the clock redraws only those whose words changed.
  const now = session.serverNow(useClock(MINUTE));
  return (
    <>
      <HeadedList
        {...tracking}
        ref={list}
        data={replies}
        keyExtractor={(reply) => reply.id}
        initialNumToRender={fillingScreens(
          rows.map(({ body }) => body),
          11,
        )}
        maxToRenderPerBatch={10}
        windowSize={7}
        removeClippedSubviews
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={s.list}
        head={
          <TopicHead
            app={app}
            topic={topic}
            category={category}
            onResolve={mayResolve ? () => resolve(!topic.resolved) : undefined}
          />
        }
        renderItem={({ item }) => (
          <Reply
            app={app}
            roomId={roomId}
            reply={item}
            ago={agoText(item.ts, now)}
            isSolution={item.id === topic.solution}
            isLit={lit && item.id === replyId}
            onAnswer={answer}
            onSolve={mayResolve ? solve : undefined}
          />
        )}
      />
      {mustAccept ? (
        <WelcomeCard app={app} roomId={roomId} />
      ) : (
        <ReplyComposer ref={box} app={app} roomId={roomId} postId={id} error={marking.error} onSent={showOwn} />
      )}
    </>
  );
}

const makeStyles = styles((t) => ({
  screen: { flex: 1, backgroundColor: t.bg },
  list: { paddingBottom: 16 },
}));
