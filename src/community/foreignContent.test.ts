/*
 * Feeds damaged content to the parsers of what other clients write, and checks that they neither
 * throw nor return a result of the wrong shape. Each row of `READERS` pairs a valid sample with a
 * function that parses it and, for some, also runs the display code on the result. The test at the
 * end reads the intact sample first and holds the results of the damaged ones against that.
 * Samples that need several events are arrays, which `forumOf`, `tallyOf` and the row of attended
 * events take apart again.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { record } from '../base/json';
import { cardButtonState, cardSummary, parseCard } from './botCards';
import { damaged, misfit } from './damaged.testing';
import { eventCountdown, eventLine, eventWhen, parseChannelEvent, rsvpOf, splitEventsRsvp } from './events';
import { type CommunitySettings, communitySettings, roleAllowed } from './features';
import { buildForum, type CommunityEvent, filterForum } from './forum';
import { parseGameCard } from './gameCards';
import { parsePoll, tallyPoll } from './polls';
import { unifiedCardOf } from './unifiedCards';

/**
 * Month 2 is March, since `Date.UTC` counts months from zero. The sample meeting starts at this
 * moment and is read at it, so it counts as running.
 */
const NOW = Date.UTC(2026, 2, 3);

/**
 * The default id is "$" plus the type. The sample RSVP relies on this: its `event_id` names the
 * meeting by that id.
 */
const event = (type: string, content: unknown, id = `$${type}`): CommunityEvent => {
  return { id, type, sender: '@ana:vorla', senderName: 'ana', ts: NOW, content: record(content), redacted: false };
};

const file = { url: 'mxc://vorla/a', key: { k: 'k' }, iv: 'iv', hashes: { sha256: 'h' }, v: 'v2' };
/**
 * One attachment has a plain `url`, the other only an encrypted `file`, so both ways to a valid
 * attachment get damaged.
 */
const attachments = [
  { url: 'mxc://vorla/b', name: 'foto.png', mimetype: 'image/png', size: 9, w: 3, h: 4 },
  { file, name: 'nota.txt', mimetype: 'text/plain', size: 9 },
];
const post = { title: 'Dúvida', body: 'Como?', category: 'geral', attachments };
const reply = { post: '$p', body: 'Assim', reply_to: '$r0', attachments };
const resolve = { post: '$p', resolved: true, solution: '$r0' };
/**
 * The reply `$r0` is never damaged, so the quote in the second content and the solution in the
 * last have a target as long as the post parses. All events share one sender, which lets the
 * resolve pass as the author's.
 */
const forumOf = ([first, second, last]: unknown[]) =>
  buildForum([
    event('net.brevantis.forum.post', first, '$p'),
    event('net.brevantis.forum.reply', { post: '$p', body: 'Oi' }, '$r0'),
    event('net.brevantis.forum.reply', second, '$r1'),
    event('net.brevantis.forum.resolve', last),
  ]);

/**
 * `ends` has to be later than `starts` and `link` needs the mode "online"; otherwise the parser
 * drops them and the intact result would lack those fields.
 */
const meeting = {
  title: 'Encontro',
  description: 'Todos',
  starts: NOW,
  ends: NOW + 9,
  mode: 'online',
  link: 'https://a.b',
};
const answer = { 'm.relates_to': { rel_type: 'm.reference', event_id: '$net.brevantis.event' }, going: true };

const poll = {
  'org.matrix.msc3381.poll.start': {
    question: { body: 'Qual?' },
    max_selections: 2,
    answers: [
      { id: 'a', 'org.matrix.msc1767.text': 'A' },
      { id: 'b', body: 'B' },
    ],
  },
  'app.quindaro.poll': { anonymous: false, ends: NOW + 9 },
};
const vote = { 'org.matrix.msc3381.poll.response': { answers: ['a', 'b'] } };
const tallyOf = ([start, response]: unknown[]) => {
  const related = { type: 'org.matrix.msc3381.poll.response', sender: '@bia:vorla', senderName: 'bia', ts: NOW };
  return tallyPoll(
    { sender: '@ana:vorla', content: start },
    [{ ...related, content: record(response) }],
    '@bia:vorla',
    () => false,
    NOW,
  );
};

const gameCard = {
  'app.quindaro.card': {
    app: 'quiz',
    app_name: 'Quiz',
    title: 'Qual?',
    body: 'Pense',
    choices: [{ id: 'a', label: 'A' }],
    ends: NOW,
    round: 'r1',
  },
};
const botCard = {
  msgtype: 'net.brevantis.card',
  body: 'Qual?',
  'net.brevantis.card': {
    text: 'Qual?',
    title: 'Pizza',
    buttons: [{ id: 'a', label: 'A', style: 'primary', min_role: 'op' }],
    once: true,
    closes: true,
    state: { closed: false, counts: { a: 2 }, result: 'A' },
  },
  'net.brevantis.app': { id: 'pizza', name: 'Pizza' },
};

/**
 * Forum and voice store a list of roles, events the older power level, so both branches of
 * `rolesOf` are read.
 */
const settings = {
  forum: { off: false, roles: ['o'], label: 'Dúvidas', categories: [{ id: 'geral', name: 'Geral' }] },
  events: { off: false, create: 25 },
  voice: { off: false, roles: ['', 'v'] },
};

/**
 * Compares the right that a list of roles gives, not the list: null, which lets everybody in, is as valid as a list.
 */
const shownSettings = ({ forum, events, voice }: CommunitySettings) =>
  [forum, events, voice].map(({ on, roles, ...rest }) => ({ on, ...rest, allowed: roleAllowed(50, roles) }));

/**
 * Every parser of other clients' content, with a valid sample to fuzz, and what the app does at once with the result.
 */
const READERS: [name: string, sample: unknown, read: (content: unknown) => unknown][] = [
  ['forum', [post, reply, resolve], (contents) => filterForum(forumOf(contents as unknown[]), 'a', 'geral')],
  [
    'channel event',
    meeting,
    (content) => {
      const parsed = parseChannelEvent(event('net.brevantis.event', content));
      // A damaged title or start may make the parser return undefined, which is a valid outcome
      // with nothing to display.
      if (parsed) {
        const { starts, ends } = parsed;
        const texts = eventLine(parsed) + eventWhen(starts, NOW, ends) + eventCountdown(starts, NOW, ends).text;
        // Template strings do not throw on a bad value but print it, so a broken number or a
        // missing word would show up only in the text.
        expect(texts).not.toMatch(/NaN|undefined/);
      }
      return parsed;
    },
  ],
  ['attendance', answer, (content) => rsvpOf(event('app.quindaro.event.rsvp', content))],
  [
    'attended events',
    [meeting, answer],
    (contents) => {
      const [first, second] = contents as unknown[];
      const events = [event('net.brevantis.event', first), event('app.quindaro.event.rsvp', second)];
      // The viewer is also the sender of the RSVP, so the intact sample gives an upcoming event
      // with `mine` set.
      return splitEventsRsvp(events, NOW, '@ana:vorla');
    },
  ],
  ['poll', poll, parsePoll],
  ['votes', [poll, vote], (contents) => tallyOf(contents as unknown[])],
  ['game card', gameCard, (content) => parseGameCard(record(content))],
  [
    'bot card',
    botCard,
    (content) => {
      const card = parseCard(record(content), record(content));
      if (card)
        expect(cardSummary(card) + card.buttons.map((button) => cardButtonState(card, button, 0).reason)).toBeTruthy();
      return card;
    },
  ],
  ['card in one shape', gameCard, (content) => unifiedCardOf(record(content))],
  ['settings', settings, (content) => shownSettings(communitySettings(content))],
];

it.each(READERS)('a broken client wrote: %s', async (_, sample, read) => {
  // Without a result from the intact sample there would be no shape to compare with, so a sample
  // that no longer parses fails here.
  const whole = read(sample);
  expect(whole).toBeTruthy();
  // An array is damaged item by item inside a tuple, which keeps its length, so the reader can
  // still take it apart by position.
  const contents = Array.isArray(sample) ? fc.tuple(...sample.map(damaged)) : damaged(sample);
  await fc.assert(
    fc.property(contents, (content) => {
      // An empty string means no misfit. An exception from the reader fails the property as well.
      expect(misfit(read(content), whole)).toBe('');
    }),
    { numRuns: 500 },
  );
});
