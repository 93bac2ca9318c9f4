import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { damaged, misfit } from '../community/damaged.testing';
import {
  addInterests,
  checkExtras,
  cleanInterests,
  coverColors,
  coverCss,
  EMPTY_EXTRAS,
  moveTab,
  normalizeTabs,
  type ProfileExtras,
  parseExtras,
  toggleTab,
  toggleTopFriend,
} from './extras';

const friends = Array.from({ length: 9 }, (_, index) => `@${index}:vorla`);

it('keeps the chosen tabs and always shows the posts', () => {
  expect(normalizeTabs(['scraps', 'x', 'scraps', 'fotos'], 'lives')).toEqual({
    tabs: ['scraps', 'fotos', 'publicacoes'],
    default_tab: 'scraps',
  });
  expect(normalizeTabs([], 'lives')).toEqual({ tabs: EMPTY_EXTRAS.tabs, default_tab: 'publicacoes' });
  expect(toggleTab(['publicacoes', 'fotos'], 'publicacoes')).toEqual(['publicacoes', 'fotos']);
  expect(moveTab(['publicacoes', 'fotos'], 'publicacoes', -1)).toEqual(['publicacoes', 'fotos']);
  expect(moveTab(['publicacoes', 'fotos'], 'publicacoes', 1)).toEqual(['fotos', 'publicacoes']);
});

it('cleans typed interests', () => {
  expect(cleanInterests(['#Rock', 'rock', ' jazz \n fusion', 'a'.repeat(25), '# '])).toEqual(['Rock', 'jazz fusion']);
  expect(addInterests(['a'], 'b, c\n#A')).toEqual(['a', 'b', 'c']);
  expect(addInterests([], 'a,b,c,d,e,f,g,h,i,j,k')).toHaveLength(10);
});

it('features at most eight friends', () => {
  const full = friends.slice(0, 8);
  expect(toggleTopFriend(full, friends[8]!)).toEqual(full);
  expect(toggleTopFriend(full, friends[0]!)).toEqual(full.slice(1));
});

it.each<[string, Partial<ProfileExtras>, Partial<ProfileExtras> | string]>([
  ['doubled friends', { top_friends: ['a', ' a', '', 'b'] }, { top_friends: ['a', 'b'] }],
  ['nine friends', { top_friends: friends }, 'Até 8 amigos em destaque.'],
  ['a long emoji', { mood: { emoji: '😀'.repeat(10), text: ' oi ' } }, { mood: { emoji: '😀'.repeat(8), text: 'oi' } }],
  ['a long mood', { mood: { emoji: '', text: 'a'.repeat(61) } }, 'O humor passa de 60 caracteres.'],
  ['an unknown cover', { cover: 'verde' }, 'Capa desconhecida.'],
])('checks %s', (_, fields, result) => {
  const checked = checkExtras({ ...EMPTY_EXTRAS, ...fields });
  if (typeof result === 'string') expect(checked).toEqual({ ok: false, error: result });
  else expect(checked).toMatchObject({ ok: true, value: result });
});

it('paints an unknown cover like the first', () => {
  expect(coverColors('noite')).toEqual(['#2d3748', '#0b0f1a']);
  expect(coverCss('verde')).toBe('linear-gradient(135deg, #5b6cff, #8a5bff)');
});

it('reads any reply as whole extras', async () => {
  const extras = {
    cover: 'aurora',
    mood: { emoji: '😀', text: 'Oi' },
    top_friends: friends,
    interests: ['rock'],
    tabs: ['fotos'],
    default_tab: 'fotos',
  };
  const whole = parseExtras(extras);
  expect(whole.top_friends).toHaveLength(8);
  await fc.assert(
    fc.property(damaged(extras), (reply) => {
      const parsed = parseExtras(reply);
      expect(misfit(parsed, whole)).toBe('');
      expect(parsed.tabs).toContain(parsed.default_tab);
    }),
  );
});
