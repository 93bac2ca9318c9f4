/*
 * Shows a poll in a card, takes votes and, where the tally allows it, ends the poll. PollCard
 * joins the tally with the clock into one local copy, which feeds the texts, the answers and the
 * next vote, so they agree on whether the poll is closed. The score is not touched here when
 * somebody votes: the request goes to the session and a new tally comes back through the line.
 * Voting and ending share the frame's one error place, so starting either clears the error of
 * both.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { DAY } from '../../base/calendar';
import { counted } from '../../base/strings';
import { isSent } from '../../chat/lineActions';
import type { LineCardProps } from '../../chat/screens/rows/lineCards';
import { Botao } from '../../ui/Botao';
import { fontOf } from '../../ui/font';
import { Tick } from '../../ui/Tick';
import { styles, useStyles } from '../../ui/theme';
import { useAction, useRefusal } from '../../ui/useAction';
import { choiceAfter, isWinner, pollFooter, pollTraits, shareOf, shortNames } from '../cardTexts';
import type { PollAnswer, PollTally } from '../polls';
import { useCountdown } from '../services/useCountdown';
import { CardFrame } from './CardFrame';

/**
 * The choice is kept as joined ids so that it can be compared with the user's current votes. After
 * a failed vote for "a,b" the error shows while the tally has "a", and goes once the tally has
 * "a,b". Being one shared object, it lets React skip the update when nothing had failed before.
 */
const NOTHING_FAILED = { choice: '', error: '' };

/** A poll with its score; a tap on an answer votes, another takes the vote back. */
export function PollCard({ app: { session }, roomId, l }: LineCardProps) {
  const s = useStyles(makeStyles);
  const now = useCountdown(session, l.poll!.endsAt, DAY);
  // The poll closes here as soon as its time is reached, without waiting for the tally to say so:
  // with endsAt 5000 it is open at 4999 and closed at 5000. Without endsAt the limit is Infinity,
  // so only the tally's own flag can close it.
  const poll = { ...l.poll!, closed: l.poll!.closed || now >= (l.poll!.endsAt ?? Infinity) };
  const [failed, setFailed] = useState(NOTHING_FAILED);
  const [armed, setArmed] = useState(false);
  const ending = useAction();
  const refusal = useRefusal();
  // When this is false the answers get no handler, which disables them, and the button to end the
  // poll is not drawn.
  const isOpen = !poll.closed && isSent(l);

  // Sends the whole choice that results from the tap, not just the tapped id. The same choice goes
  // into the failure, so the error belongs to that attempt and not to the answer as such.
  const vote = (id: string) => {
    const choice = choiceAfter(poll, id);
    setFailed(NOTHING_FAILED);
    ending.clear();
    session
      .votePoll(roomId, l.id, choice)
      .catch((failure) => setFailed({ choice: choice.join(), error: refusal(failure, 'Não deu para votar agora.') }));
  };
  // Runs only on the second tap, since the first one just arms the button. Nothing disarms it
  // afterwards, so after a failure a single tap tries again.
  const end = () => {
    setFailed(NOTHING_FAILED);
    ending.run(() => session.endPoll(roomId, l.id), 'Não deu para encerrar agora.');
  };

  // If only the answer was lost, the sync brings the vote.
  const voteError = failed.choice !== poll.mine.join() && failed.error;
  const endLabel = armed ? 'Toque de novo para encerrar' : 'Encerrar';
  return (
    <CardFrame
      label={`Enquete: ${poll.question}`}
      icon="poll"
      kind="ENQUETE"
      about={pollTraits(poll)}
      error={voteError || ending.error}
    >
      <Text role="heading" aria-level={2} style={s.question}>
        {poll.question}
      </Text>
      <View role={poll.multiple ? 'group' : 'radiogroup'} aria-label="Opções" style={s.answers}>
        {poll.answers.map((answer) => (
          <Answer key={answer.id} answer={answer} poll={poll} onPress={isOpen ? () => vote(answer.id) : undefined} />
        ))}
      </View>
      <View style={s.foot}>
        <Text aria-live="polite" style={s.quiet}>
          {pollFooter(poll)}
        </Text>
        {isOpen && poll.canEnd && (
          <Botao
            small
            label={ending.busy ? 'Encerrando…' : endLabel}
            name={armed ? 'Toque de novo para encerrar a enquete' : 'Encerrar a enquete'}
            danger={armed}
            disabled={ending.busy}
            onPress={armed ? end : () => setArmed(true)}
          />
        )}
      </View>
    </CardFrame>
  );
}

/**
 * One answer with its bar, tick, voters and count. It holds no state: the tick follows the tally,
 * so a tap shows only when a new tally arrives.
 */
function Answer({ answer, poll, onPress }: { answer: PollAnswer; poll: PollTally; onPress?(): void }) {
  const s = useStyles(makeStyles);
  const { text, votes, mine, voters = [] } = answer;
  // Used both as the width of the bar and as the spoken percentage: a share of 40 fills 40% of the
  // row and is read as "40%".
  const share = shareOf(answer, poll);
  const names = shortNames(voters);
  // An own vote and a winning answer both get the tint and the bold text. The coloured border and
  // count are for the own vote alone, which keeps the two cases apart.
  const standsOut = mine || isWinner(answer, poll);
  // The own vote is tested first, so a marked answer offers removal in both kinds of poll. A
  // closed poll gives no hint at all.
  const hint = mine ? 'Toque para tirar o seu voto' : poll.multiple ? 'Toque para marcar também' : 'Toque para votar';
  return (
    <Pressable
      role={poll.multiple ? 'checkbox' : 'radio'}
      aria-checked={mine}
      aria-label={`${text}, ${counted(votes, 'voto')}, ${share}%${names && `: ${names}`}`}
      accessibilityHint={poll.closed ? undefined : hint}
      disabled={!onPress}
      onPress={onPress}
      style={[s.answer, mine && s.mine]}
    >
      <View style={[s.bar, standsOut && s.tinted, { width: `${share}%` }]} />
      <Tick on={mine} round={!poll.multiple} />
      <View style={s.words}>
        <Text style={[s.text, standsOut && s.bold]}>{text}</Text>
        {!!names && (
          <Text numberOfLines={1} style={s.voters}>
            {names}
          </Text>
        )}
      </View>
      <Text style={[s.votes, mine && s.myVotes]}>{votes}</Text>
    </Pressable>
  );
}

/**
 * The bar is positioned absolutely, so it takes no room in the row, and its negative zIndex puts
 * it behind the words. The hidden overflow cuts it to the rounded corners. The tint appends an
 * alpha of 1f (31 of 255, about 12%) to the colour, which needs t.pr to be a six-digit hex value.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    question: f(16, { fontWeight: '700' }),
    answers: { gap: 6 },
    answer: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      minHeight: 44,
      paddingHorizontal: 10,
      paddingVertical: 5,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: look === 'compact' ? 4 : t.radiusSm,
      overflow: 'hidden',
    },
    mine: { borderColor: t.pr },
    bar: { position: 'absolute', top: 0, bottom: 0, left: 0, zIndex: -1, backgroundColor: t.sec },
    tinted: { backgroundColor: `${t.pr}1f` },
    words: { flex: 1 },
    text: f(14.5),
    bold: { fontWeight: '700' },
    voters: f(11.5, { color: t.mf }),
    votes: f(13.5, { fontWeight: '700', color: t.mf }),
    myVotes: { color: t.prt },
    foot: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
    quiet: f(12.5, { flexShrink: 1, color: t.mf }),
  };
});
