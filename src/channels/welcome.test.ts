/*
 * Checks how a channel's greeting is cleaned, previewed and summed up, and when an event may be
 * scheduled. Settings typed by a user pass through the cleaning helpers first, and both the
 * summary and the preview of a random message work on that cleaned form. The tests therefore feed
 * in blanks, oversized lists and wrong types, and compare the exact Portuguese sentences. The
 * functions under test keep no state, and the one source of chance is passed in, so the cases
 * don't depend on their order.
 */
import { expect, it } from 'vitest';
import {
  cleanWelcome,
  cleanWelcomeMessages,
  eventBlockReason,
  type WelcomeSettings,
  welcomeModeOf,
  welcomePreview,
  welcomeSummary,
} from './welcome';

it('keeps what fits', () => {
  // Indexes 0, 10 and 20 give blank rules, so 22 of the 25 hold text. Blanks must be dropped
  // before the list is cut to 20: cutting first would leave only 18.
  const rules = Array.from({ length: 25 }, (_, index) => (index % 10 ? ` ${index} ` : ' '));
  const clean = cleanWelcome({ text: ` ${'x'.repeat(2500)}`, rules });
  expect(clean.text).toHaveLength(2000);
  expect(clean.rules).toHaveLength(20);
  expect(clean.rules[0]).toBe('1');
  // Turning `{ toString: 1 }` into a string would throw a TypeError, so a value of the wrong type
  // has to drop out without being converted.
  expect(cleanWelcomeMessages([null, ' ', ' Oi! ', { toString: 1 }])).toEqual(['Oi!']);
  // Modes match by exact case: "Random" is unknown and falls back to "card", as a missing mode
  // does.
  expect([undefined, 'Random', 'fixed'].map(welcomeModeOf)).toEqual(['card', 'card', 'fixed']);
});

it('previews what the bot says', () => {
  // The nick "$&" would insert the matched placeholder if it were given to `replace` as a plain
  // string; the replacer function keeps it literal. The fixed 0.999 stands in for chance and picks
  // the last message.
  const preview = (mode: 'card' | 'random' | 'fixed', messages: string[] = []) =>
    welcomePreview(mode, ' Oi, {NICK}! {Apelido} ', messages, '$&', () => 0.999);
  expect(preview('fixed')).toBe('Oi, $&! $&');
  expect(preview('card')).toBe('');
  // The blank message is dropped before the draw: floor(0.999 * 2) is 1, which is "b {nick}".
  // Counting it would give index 2 and an empty preview.
  expect(preview('random', ['a', 'b {nick}', ' '])).toBe('b $&');
  expect(preview('random')).toBe('');
});

it.each([
  ['Oi', [' Respeito ', ''], 'Nada mudou.'],
  ['Olá', ['Respeito'], '1 regra · quem entra aceita antes de falar'],
  ['Oi', ['a', 'b'], '2 regras · quem entra aceita antes de falar'],
  ['Oi', [], 'Só a mensagem: quem entra vê o cartão, sem regras a cumprir.'],
  [' ', [], 'Vai tirar a mensagem e as regras do canal.'],
])('saving "%s" with the rules %j: %s', (text, rules, summary) => {
  // Both sides are compared after cleaning, so " Respeito " plus an empty rule equals the saved
  // list, and a text of one space counts as removed.
  expect(welcomeSummary({ text: 'Oi', rules: ['Respeito'] }, { text, rules })).toBe(summary);
});

it.each([
  [{ mode: 'fixed' }, 'Só a mensagem do bot: quem entra fala na hora, sem regras a cumprir.'],
  [{ mode: 'random' }, 'Falta a mensagem do bot: quem entra não recebe nada.'],
  [{ mode: 'random', messages: ['a', ''] }, 'Só a mensagem do bot: quem entra fala na hora, sem regras a cumprir.'],
  [{ mode: 'fixed', rules: ['a'] }, '1 regra · quem entra aceita antes de falar'],
  [{ mode: 'card' }, 'Nada mudou.'],
] as const)('with another way of greeting, %j: %s', (changed, summary) => {
  // No mode is set here, which counts as "card". That is why `{ mode: 'card' }` changes nothing,
  // while the other modes do.
  const before = { text: 'Oi', rules: [] };
  // The cast is needed because `as const` makes the lists in the table readonly, and `rules` is a
  // mutable array.
  expect(welcomeSummary(before, { ...before, ...changed } as WelcomeSettings)).toBe(summary);
});

it('says why an event can not be scheduled', () => {
  // This room passes every check, so each case below shows the effect of what it overrides.
  const room = { kind: 'channel', oper: false, registered: true, eventsOn: true, allowed: true } as const;
  expect(eventBlockReason(room)).toBe('');
  expect(eventBlockReason({ ...room, allowed: false })).toBe('Você não pode marcar eventos neste canal.');
  // An operator is let through before registration is looked at, but after the kind of room, so
  // the group below is still refused.
  expect(eventBlockReason({ ...room, oper: true, registered: false })).toBe('');
  expect(eventBlockReason({ ...room, oper: true, kind: 'group' })).toBe('Eventos são marcados em canais.');
});
