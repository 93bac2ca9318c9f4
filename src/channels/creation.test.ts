/*
 * Checks the rules behind the form for a new channel: how kinds and toggles change the flags,
 * which modes the form results in, what it refuses, and how postal codes and forum categories are
 * read. The cases start from the default flags and change only what they test.
 */
import { expect, it } from 'vitest';
import { formatModes } from '../text/modeTexts';
import {
  applyChannelKind,
  creationModes,
  DEFAULT_CREATION_FLAGS,
  formatCep,
  forumCategoriesFrom,
  newChannelError,
  toggleCreationFlag,
  validCep,
} from './creation';

const flags = DEFAULT_CREATION_FLAGS;

// The user's `c` survives both kinds, while "anuncios" turns `t` back on because it decides that
// flag. An unknown kind, even one named like an object's inherited key, acts as "texto".
it('lets a kind decide its own flags only', () => {
  const voice = applyChannelKind('voz', { ...flags, c: true });
  const news = applyChannelKind('anuncios', { ...voice.flags, t: false });
  expect(news.flags).toEqual({ ...flags, c: true, m: true });
  expect(news.contents).toEqual({ events: true, forum: false, voice: false });
  expect(applyChannelKind('constructor', flags)).toEqual(applyChannelKind('texto', flags));
});

it('keeps the flags about calls free of contradictions', () => {
  // `toBe` checks that a locked toggle returns the very same object. Calls are off by default
  // (`N`), so `N` must be switched off before `C` can change.
  expect(toggleCreationFlag(flags, 'C')).toBe(flags);
  const camera = toggleCreationFlag(toggleCreationFlag(flags, 'N'), 'C');
  expect(camera).toMatchObject({ N: false, C: true });
  expect(toggleCreationFlag(camera, 'V')).toMatchObject({ C: false, V: true });
  expect(toggleCreationFlag(camera, 'N')).toMatchObject({ N: true, C: false, V: false });
});

// Limits are floored, so " 007.9 " becomes 7, while 0.5 becomes 0 and sets no mode, as does an
// infinite one. The password goes out with its spaces.
it.each([
  ['the default form', {}, '+N'],
  ['an open topic', { flags: { ...flags, t: false } }, '-t, +N'],
  ['calls without camera', { flags: { ...flags, N: false, V: true } }, '-V'],
  ['a camera flag left over without calls', { flags: { ...flags, C: true } }, '+N'],
  ['a limit', { limit: ' 007.9 ' }, '+N, +l 7'],
  ['no limit', { limit: '0.5' }, '+N'],
  ['an endless limit', { limit: '1e999' }, '+N'],
  ['a password', { entry: 'key', key: ' a ' } as const, '+N, +k  a '],
  ['a password no longer asked for', { key: 'a' }, '+N'],
])('%s sets its modes', (_, change, modes) => {
  expect(formatModes(creationModes({ flags, limit: '', entry: 'open', key: '', ...change }))).toBe(modes);
});

// Only the first error is told: "ab" with a bad postal code reports the name.
it.each([
  [{ name: '#Sala' }, null],
  [{ name: 'ab', cep: 'x' }, 'Nome: 3 a 40 letras minúsculas, números ou hífen.'],
  [{ entry: 'key', key: '  ' } as const, 'Diga a senha do canal.'],
  [{ cep: '1234567' }, 'CEP: 8 números.'],
])('the form with %j: %s', (change, error) => {
  expect(newChannelError({ name: 'sala', entry: 'open', key: '', cep: '', ...change })).toBe(error);
});

// Digits past the eighth are ignored, so nine still pass, but a letter fails even beside eight
// digits. The hyphen appears with the sixth digit.
it('reads postal codes as people write them', () => {
  expect(['01310-100', '01.310-100', '013101009', '0131010', '01310100a', ''].map(validCep)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
  ]);
  expect(['01a31', '013101', '0131010099'].map(formatCep)).toEqual(['0131', '01310-1', '01310-100']);
});

// "duvidas" has the same slug as "Dúvidas", so the first spelling stays; "日本" has no slug and is
// dropped.
it('makes forum categories, each once', () => {
  expect(forumCategoriesFrom('Dúvidas, duvidas,, Avisos & Notícias!, 日本')).toEqual([
    { id: 'duvidas', name: 'Dúvidas' },
    { id: 'avisos-noticias', name: 'Avisos & Notícias!' },
  ]);
  expect(forumCategoriesFrom(Array.from({ length: 13 }, (_, index) => `c${index}`).join())).toHaveLength(12);
  expect(forumCategoriesFrom('x'.repeat(30))[0]?.name).toHaveLength(24);
});
