/*
 * Draws a poll as a column of buttons that turn into result bars. The poll comes from `useMarks`
 * and the time from `useCountdown`; together they decide whether voting is open and whether
 * percentages exist. A press goes to `marks.vote`, and a refusal ends up as a message below the
 * options.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { DAY } from '../../base/calendar';
import { shortCount, shortCounted } from '../../base/numbers';
import { useCountdown } from '../../community/services/useCountdown';
import { fontOf } from '../../ui/font';
import { Outcome } from '../../ui/Outcome';
import { pressedState } from '../../ui/pressed';
import { styles, useStyles } from '../../ui/theme';
import { useRefusal } from '../../ui/useAction';
import { pollLeft, pollOpen, pollPercents } from '../feed';
import type { SocialPost } from '../posts';
import { useMarks } from '../services/useMarks';

/** The poll of a post. Its results show to whoever has voted, and to all once it has closed. */
export function PollView({ app: { api, session }, post }: { app: AppContext; post: SocialPost }) {
  const s = useStyles(makeStyles);
  // Everything below reads this poll and not `post.poll`, which would bypass what the marks hold.
  const [{ poll }, marks] = useMarks(api, post);
  const [error, setError] = useState('');
  const refusal = useRefusal();
  // Must run before the return for a missing poll, as hooks need the same order on each render;
  // hence the optional `closes`.
  const now = useCountdown(session, poll?.closes, DAY);
  if (!poll) return null;

  const isOpen = pollOpen(poll, now);
  // `mine` is an index, so 0 is a vote for the first option and only -1 means none; a truthiness
  // test would hide that voter's results. While this is undefined, the bars, the numbers and the
  // percentage in the accessible label are all left out.
  const percents = !isOpen || poll.mine >= 0 ? pollPercents(poll) : undefined;
  // Options are disabled only by the poll's closing, so this can be called again after a vote,
  // even for the same option.
  const vote = (option: number) => {
    // Clears the message of an earlier attempt, which would otherwise stay beside a vote that
    // succeeds.
    setError('');
    marks.vote(option).catch((failure) => setError(refusal(failure, 'Não deu para votar.')));
  };
  return (
    <View role="group" aria-label="Enquete" style={s.poll}>
      {poll.options.map(({ text }, at) => (
        <Pressable
          key={text}
          role="button"
          aria-label={percents ? `${text}, ${percents[at]}%` : text}
          {...pressedState(at === poll.mine)}
          disabled={!isOpen}
          onPress={() => vote(at)}
          style={({ pressed }) => [s.option, at === poll.mine && s.mine, pressed && s.pressed]}
        >
          {percents && <View style={[s.bar, { width: `${percents[at]!}%` }]} />}
          <Text numberOfLines={5} style={[s.text, at === poll.mine && s.bold]}>
            {text}
          </Text>
          {percents && <Text style={s.percent}>{`${percents[at]}%`}</Text>}
        </Pressable>
      ))}
      <Text style={s.about}>{`${shortCounted(shortCount(poll.total), 'voto')} · ${pollLeft(poll, now)}`}</Text>
      <Outcome error={error} />
    </View>
  );
}

/**
 * The bar is absolute and drawn first, so the text lies over it: at 40% it fills two fifths of the
 * option's width. `overflow` clips it to the rounded corners.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    poll: { gap: 6 },
    option: {
      flexDirection: 'row',
      alignItems: 'center',
      minHeight: 40,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: 10,
      overflow: 'hidden',
    },
    mine: { borderColor: t.fg },
    pressed: { opacity: 0.7 },
    bar: { position: 'absolute', top: 0, bottom: 0, left: 0, backgroundColor: t.sec },
    text: f(14.5, { flex: 1, minWidth: 0, paddingHorizontal: 12, paddingVertical: 8, fontWeight: '500' }),
    bold: { fontWeight: '700' },
    percent: f(13.5, { paddingRight: 12, fontWeight: '700' }),
    about: f(12.5, { color: t.mf }),
  };
});
