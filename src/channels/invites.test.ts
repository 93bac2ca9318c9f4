/*
 * Checks how invite codes are read from typed text, opened addresses and the /join command, how
 * links and their states are described, and how long a pending invite lasts. Times are passed in
 * as numbers, so these results don't depend on the clock.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { cpuTime } from '../base/cpuTime.testing';
import {
  decodePendingInvite,
  describeInviteLink,
  encodePendingInvite,
  inviteCodeFrom,
  inviteCodeFromUrl,
  inviteLinkUrl,
  inviteStateText,
  joinInviteCode,
} from './invites';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

// Codes of 5 and 17 characters fall just outside the limits of 6 to 16. An address must be the
// whole text: words before it or a further path segment spoil it.
it.each([
  [' aB3dE6 ', 'aB3dE6'],
  ['abcde', null],
  ['a'.repeat(17), null],
  ['abc-def', null],
  ['/c/aB3dE6', 'aB3dE6'],
  ['/C/aB3dE6/?x=1#y\nz', 'aB3dE6'],
  ['/c/aB3dE6/mais', null],
  ['/c/abcde', null],
  ['https://www.vorla.app:8443/c/aB3dE6/?de=ana', 'aB3dE6'],
  ['vorla.app/c/aB3dE6', 'aB3dE6'],
  ['tarvelo://c/aB3dE6', 'aB3dE6'],
  ['veja https://vorla.app/c/aB3dE6', null],
])('finds the code of %j: %s', (typed, code) => {
  expect(inviteCodeFrom(typed)).toBe(code);
});

it('takes opened addresses and /join by their "/c/" only', () => {
  // A bare code is refused here, though `inviteCodeFrom` takes it, and so is a capital "/C/".
  expect(
    ['https://vorla.app/c/aB3dE6', 'https://vorla.app/C/aB3dE6', 'aB3dE6', '', null].map(inviteCodeFromUrl),
  ).toEqual(['aB3dE6', null, null, null, null]);
  expect(['/JOIN  vorla.app/c/aB3dE6 ', '/join aB3dE6', '/joinvorla.app/c/aB3dE6'].map(joinInviteCode)).toEqual([
    'aB3dE6',
    null,
    null,
  ]);
  expect(inviteLinkUrl('aB3dE6', 'https://vorla.app//')).toBe('https://vorla.app/c/aB3dE6');
});

// 300 ms short of 7 days still reads as 7 days, because the time left is rounded.
it.each([
  [90 * MINUTE, 'expira em 1 h 30 min'],
  [7 * 24 * 60 * MINUTE - 300, 'expira em 7 dias'],
  [24 * 60 * MINUTE - 300, 'expira em 1 dia'],
  [0, 'expirado'],
])('with %i ms left a link reads "%s"', (left, text) => {
  expect(describeInviteLink({ code: 'x', created: 0, uses: 1, expires: 5 + left }, 5)).toBe(`${text} · 1 uso`);
});

it('counts the uses of a limited link', () => {
  const link = { code: 'x', created: 0, uses: 3, max_uses: 10 };
  expect(describeInviteLink(link, 0)).toBe('não expira · 3 de 10 usos');
});

it('explains the states it knows', () => {
  expect(['valid', 'not_found', 'constructor'].map(inviteStateText)).toEqual([
    '',
    'Convite não encontrado. Confira o link.',
    undefined,
  ]);
});

it('keeps a pending invite for a day', () => {
  const at = 100 * HOUR;
  const stored = encodePendingInvite('aB3dE6', at);
  // Exactly a day is still accepted, as is a stored time up to one minute ahead.
  const ages = [24 * HOUR, 24 * HOUR + 1, -MINUTE, -MINUTE - 1];
  expect(ages.map((age) => decodePendingInvite(stored, at + age))).toEqual(['aB3dE6', null, 'aB3dE6', null]);
  for (const foreign of [null, '', '{', 'null', '{"code":"abcde","at":1}', '{"code":"aB3dE6","at":"1"}'])
    expect(decodePendingInvite(foreign, 1)).toBeNull();
});

it('answers any text without delay', async () => {
  await fc.assert(
    fc.property(fc.string({ unit: 'binary' }), (typed) => void [inviteCodeFrom(typed), decodePendingInvite(typed)]),
  );
  const started = cpuTime();
  // Long repeats would make a pattern that backtracks heavily exceed the time limit.
  for (const unit of ['a', '.', 'a:/', '/c/a', ' ']) inviteCodeFrom(`x${unit.repeat(200_000)}!`);
  expect(cpuTime() - started).toBeLessThan(2000);
});
