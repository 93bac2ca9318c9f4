/*
 * Follows polls from the form's input through the content of their events to the tally that a
 * viewer sees. The helpers build events with the module's own content functions, so a change to
 * the written shape reaches the reading side of these tests too. Moments are small plain numbers
 * and the current time is passed in, which keeps deadlines exact to the millisecond.
 */
import { expect, it } from 'vitest';
import { cpuTime } from '../base/cpuTime.testing';
import {
  editedPoll,
  POLL_END,
  POLL_RESPONSE,
  POLL_START,
  type PollInput,
  type PollRelated,
  parsePoll,
  pollContent,
  pollEndContent,
  pollResponseContent,
  tallyPoll,
  validatePoll,
} from './polls';

/**
 * The stray spaces and the empty answer are deliberate: trimming leaves two answers, `op1` and
 * `op2`, the fewest that `validatePoll` accepts.
 */
const INPUT: PollInput = { question: ' Qual? ', answers: ['A', ' B ', ''], multiple: false, anonymous: false };

/**
 * The sender doubles as the display name, so the expected voters below read like ids. Without ids
 * the vote is empty, which takes an earlier one back.
 */
const vote = (sender: string, ts: number, ...ids: string[]): PollRelated => {
  return { type: POLL_RESPONSE, sender, senderName: sender, ts, content: pollResponseContent('$poll', ids) };
};

/**
 * Whether an end counts depends on its sender: `tally` lets only `ana`, the author, and `op`,
 * through `mayEnd`, close the poll.
 */
const end = (sender: string, ts: number): PollRelated => {
  return { type: POLL_END, sender, senderName: sender, ts, content: pollEndContent('$poll') };
};

/**
 * The clock stands at 100 unless a test moves it, and the viewer is the author.
 */
const tally = (related: PollRelated[], input: Partial<PollInput> = {}, now = 100, me = 'ana') =>
  tallyPoll({ sender: 'ana', content: pollContent({ ...INPUT, ...input }) }, related, me, (id) => id === 'op', now)!;

// `multiple` allows as many choices as there are answers, here 2, and the deadline of 5.5 is
// rounded down to 5.
it('writes what it reads', () => {
  expect(pollContent(INPUT).body).toBe('Qual?\n1. A\n2. B');
  expect(parsePoll(pollContent({ ...INPUT, multiple: true, anonymous: true, endsAt: 5.5 }))).toEqual({
    question: 'Qual?',
    answers: [
      { id: 'op1', text: 'A' },
      { id: 'op2', text: 'B' },
    ],
    maxSelections: 2,
    anonymous: true,
    endsAt: 5,
  });
});

// Each row ends with the voters expected for `op1` and `op2`. The cut-off is the earliest valid
// end or deadline, and a vote at that very moment counts: with an end at 2, caio's vote at 2 stays
// and davi's at 3 drops out. With a deadline of 5 and an end at 9, the vote at 7 is too late.
it.each<[string, PollRelated[], Partial<PollInput>, (string[] | undefined)[]]>([
  ['the latest vote', [vote('bia', 2, 'op2'), vote('bia', 1, 'op1')], {}, [[], ['bia']]],
  ['nothing when taken back', [vote('bia', 1, 'op1'), vote('bia', 2)], {}, [[], []]],
  ['one answer unless more are allowed', [vote('bia', 1, 'op2', 'op1')], {}, [[], ['bia']]],
  [
    'several answers',
    [vote('bia', 1, 'op2', 'op1'), vote('op', 1, 'op1', '?')],
    { multiple: true },
    [['bia', 'op'], ['bia']],
  ],
  ['no names in an anonymous poll', [vote('bia', 1, 'op1')], { anonymous: true }, [undefined, undefined]],
  [
    'votes before the end only',
    [vote('bia', 1, 'op1'), end('op', 2), vote('caio', 2, 'op1'), vote('davi', 3, 'op1')],
    {},
    [['bia', 'caio'], []],
  ],
  ['votes after an end by a stranger', [end('bia', 1), vote('bia', 2, 'op1')], {}, [['bia'], []]],
  [
    'votes before the deadline when the end came later',
    [end('ana', 9), vote('bia', 7, 'op1')],
    { endsAt: 5 },
    [[], []],
  ],
])('counts %s', (_, related, input, voters) => {
  expect(tally(related, input).answers.map((answer) => answer.voters)).toEqual(voters);
});

// A deadline closes the poll once the clock reaches it: at 100, one of 101 is open and one of 100
// is closed. Not even the author can end a closed poll.
it('closes at the deadline or when somebody with the right ends it', () => {
  const state = ({ closed, canEnd }: ReturnType<typeof tally>) => ({ closed, canEnd });
  expect(state(tally([], { endsAt: 101 }))).toEqual({ closed: false, canEnd: true });
  expect(state(tally([], { endsAt: 100 }))).toEqual({ closed: true, canEnd: false });
  expect(state(tally([end('op', 1)]))).toEqual({ closed: true, canEnd: false });
  expect(state(tally([end('bia', 1)], {}, 100, 'bia'))).toEqual({ closed: false, canEnd: false });
});

// The limit may come from another client in any form. It is kept between 1 and the number of
// answers, so 9 becomes 2 here.
it.each([
  ['2', 2],
  [' ', 1],
  ['9', 2],
])('lets people choose from "%s" answers', (max_selections, expected) => {
  const content = pollContent(INPUT);
  const start = { ...(content[POLL_START] as object), max_selections };
  expect(parsePoll({ ...content, [POLL_START]: start })!.maxSelections).toBe(expected);
});

// The extra part is absent here, so anonymity must come from `kind` alone.
it('names nobody where another client hides the votes', () => {
  const start = { ...(pollContent(INPUT)[POLL_START] as object), kind: 'org.matrix.msc3381.poll.undisclosed' };
  expect(parsePoll({ [POLL_START]: start })!.anonymous).toBe(true);
});

// The 50 edits bring 250,000 distinct keys that no poll reads. If `editedPoll` kept them, each
// later edit would copy all the earlier ones again.
it('does not pile up what the edits of a poll are filled with', () => {
  const filled = (edit: number) => Object.fromEntries(Array.from({ length: 5000 }, (_, i) => [`${edit} ${i}`, 0]));
  const edits = Array.from({ length: 50 }, (_, edit) => ({ [POLL_START]: filled(edit) }));
  const start = cpuTime();
  expect(parsePoll(edits.reduce(editedPoll, pollContent(INPUT)))).toEqual(parsePoll(pollContent(INPUT)));
  expect(cpuTime() - start).toBeLessThan(2000);
});

// `pollContent` doesn't enforce the limit of 10 answers, so it can stand in for a client that
// allows 25.
it('shows the first 20 answers of a longer poll', () => {
  const answers = Array.from({ length: 25 }, (_, i) => `${i}`);
  expect(tally([], { answers }).answers).toHaveLength(20);
});

// The second row breaks two rules, which pins the order: the deadline is checked before the
// question. Repeats are found after trimming and lower-casing, and the message quotes the later
// spelling.
it.each<[Partial<PollInput>, string | null]>([
  [{}, null],
  [{ question: '', endsAt: 100 }, 'o prazo da enquete precisa estar no futuro'],
  [{ endsAt: 101 + 30 * 86_400_000 }, 'o prazo da enquete pode ser no máximo de 30 dias'],
  [{ question: ' ' }, 'escreva a pergunta da enquete'],
  [{ answers: ['A', '', ' '] }, 'a enquete precisa de pelo menos 2 opções'],
  [{ answers: [...'abcdefghijk'] }, 'a enquete tem no máximo 10 opções'],
  [{ answers: ['a', 'b'.repeat(101)] }, 'cada opção: até 100 letras'],
  [{ answers: ['Sim', 'Não', ' SIM '] }, 'a opção “SIM” está repetida'],
])('checks %o', (input, expected) => {
  expect(validatePoll({ ...INPUT, ...input }, 100)).toBe(expected);
});
