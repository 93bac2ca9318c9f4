/*
 * Checks the activity feed against a fixed noon: which voices, events and topics are listed and in
 * what order, how they are counted and highlighted, and how an age is worded. The items of one
 * `channelActivity` call feed the counts and the highlights too.
 */
import { expect, it } from 'vitest';
import { DAY, HOUR, MINUTE } from '../base/calendar';
import { activityAgo, activityCounts, activityHighlights, channelActivity, forumSince } from './activity';
import type { ChannelEvent } from './events';
import type { ForumTopic } from './forum';

const now = new Date(2026, 2, 10, 12).getTime();
const people = (...names: string[]) => names.map((name) => ({ id: `@${name}:x`, name }));
const event = (id: string, ahead: number) =>
  ({ id, title: id, senderName: 'ana', starts: now + ahead }) as ChannelEvent;
/**
 * Just the number of replies matters here, so they are empty objects.
 */
const topic = (id: string, ago: number, replies = 0) =>
  ({ id, title: id, senderName: 'bia', replies: Array(replies).fill({}), lastActivity: now - ago }) as ForumTopic;

it('lists the fullest voices, then running and coming events, then the latest topics, and counts them', () => {
  const items = channelActivity({
    call: people('ana'),
    sessions: [
      { name: 'vazia', participants: [] },
      { name: 'jogo', participants: people('bia', 'caio', 'duda', 'eli') },
    ],
    events: [
      event('in 30 h', 30 * HOUR),
      event('in 10 min', 10 * MINUTE),
      event('running', -HOUR),
      event('just over', -2 * HOUR),
      event('in 8 days', 8 * DAY),
    ],
    threads: [topic('last', 3 * DAY), topic('too old', 3 * DAY + 1), topic('fresh', HOUR, 1)],
    now,
    forumSince: forumSince(now),
  });
  // The empty voice session drops out, and so do the event beyond 7 days and the topic 1 ms past
  // the 3-day limit, while the one exactly on it stays.
  expect(items.map(({ key, detail }) => `${key} | ${detail}`)).toEqual([
    'voice:jogo | bia, caio e mais 2',
    'call | ana',
    'event:running | por ana',
    'event:in 10 min | por ana',
    'event:in 30 h | por ana',
    'forum:fresh | bia · 1 resposta',
    'forum:last | bia',
  ]);
  // Voice is 4 + 1 people; the event in 30 h is listed but not counted, being more than a day
  // ahead.
  expect(activityCounts(items, now)).toEqual({ voice: 5, events: 2, forum: 1, live: true });
  expect(activityCounts(items.slice(3), now).live).toBe(false);
  // The `undefined` is the channel's call, which has no `ref`.
  expect(activityHighlights(items, now).map(({ ref }) => ref)).toEqual([
    'jogo',
    undefined,
    'running',
    'in 10 min',
    'fresh',
  ]);
});

// Units are rounded down: 90 min is 1 h, and 49 h is 2 days.
it.each([
  [59_000, 'agora há pouco'],
  [59 * MINUTE, 'há 59 min'],
  [90 * MINUTE, 'há 1 h'],
  [DAY, 'há 1 dia'],
  [49 * HOUR, 'há 2 dias'],
])('tells %i ms ago as %s', (ago, text) => {
  expect(activityAgo(now - ago, now)).toBe(text);
});
