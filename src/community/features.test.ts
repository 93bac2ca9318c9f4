/*
 * Pins the edges of the settings reader and of the small checks for roles, session names, links
 * and elapsed time, all on plain values.
 */
import { expect, it } from 'vitest';
import { communitySettings, roleAllowed, safeLink, sinceText, validSessionName } from './features';

// Null lets everybody in, an empty list nobody. A stored `roles: []` turns into null, while level
// 200 filters out all of `ROLE_CHOICES` and leaves `[]`.
it.each<[string, object, object]>([
  ['nothing stored', {}, { forum: null, events: ['q', 'a', 'o', 'h'], voice: null }],
  ['an empty list lets everybody in', { forum: { roles: [] }, events: { roles: [] } }, { forum: null, events: null }],
  ['older levels', { forum: { post: 50 }, events: { create: 0 } }, { forum: ['q', 'a', 'o'], events: null }],
  ['a level above all roles lets nobody in', { voice: { start: 200 } }, { voice: [] }],
])('roles: %s', (_, content, expected) => {
  const { forum, events, voice } = communitySettings(content);
  expect({ forum: forum.roles, events: events.roles, voice: voice.roles }).toMatchObject(expected);
});

it('channels that are not registered have no features', () => {
  const { forum, events, voice } = communitySettings({ forum: { off: false } }, false);
  expect([forum.on, events.on, voice.on]).toEqual([false, false, false]);
});

it('reads the name of the forum', () => {
  expect(communitySettings({ forum: { label: 'x'.repeat(30) } }).forum.label).toHaveLength(24);
  expect(communitySettings({ forum: { label: '  ' } }).forum.label).toBe('Fórum');
});

it('asks for one of the roles, not for a level', () => {
  expect(roleAllowed(100, ['o'])).toBe(false);
  expect(roleAllowed(60, ['o'])).toBe(true);
  expect(roleAllowed(0, [''])).toBe(true);
  expect(roleAllowed(5, null)).toBe(true);
});

it.each([
  [' mesa ', true],
  ['a|b', false],
  [' ', false],
  ['x'.repeat(41), false],
])('session name "%s"', (name, valid) => {
  expect(validSessionName(name)).toBe(valid);
});

// The pattern is anchored at the start, so a web address later in a `javascript:` link does not
// count. The last link has 508 characters, over the limit of 500.
it.each([
  ['https://meet.exemplo/sala', true],
  ['HTTP://a', true],
  ['https://a b', false],
  ['javascript:alert(1)//https://a', false],
  [`https://${'a'.repeat(500)}`, false],
])('link %s', (link, safe) => {
  expect(safeLink(link)).toBe(safe);
});

// Rounding comes before the choice of unit: 0.4 becomes 0, and 59.7 becomes 60, which reads as 1 h
// without minutes.
it.each([
  [0.4, 'começou agora'],
  [59.7, 'começou há 1 h'],
  [125, 'começou há 2 h 5 min'],
])('%d minutes ago', (minutes, expected) => {
  expect(sinceText(0, minutes * 60_000)).toBe(expected);
});
