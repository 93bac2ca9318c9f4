/*
 * Checks the short texts about a channel: initials, people counts and the recognition of a
 * password refusal.
 */
import { expect, it } from 'vitest';
import { channelInitials, channelPeopleText, needsChannelKey } from './channelTexts';

it('makes initials of the parts of a name', () => {
  // Empty parts are dropped, so "-_x" gives "X" and "..." nothing.
  expect(['violao-blues', 'rock', '-_x', '...'].map(channelInitials)).toEqual(['VB', 'RO', 'X', '']);
});

it('tells how many people a channel has, and how many are there', () => {
  // 30 online of 12 members is shown as 12.
  expect([channelPeopleText(1), channelPeopleText(1500), channelPeopleText(12, 30)]).toEqual([
    '1 membro',
    '1,5 mil membros',
    '12 / 12 online',
  ]);
});

it('knows a refusal for want of the password', () => {
  expect(['BAD KEY', 'canal com +k', 'banido'].map(needsChannelKey)).toEqual([true, true, false]);
});
