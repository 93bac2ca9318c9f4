import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { damaged, misfit } from '../community/damaged.testing';
import {
  checkBio,
  checkScrap,
  EMPTY_BIO,
  linkLabel,
  normalizeLink,
  normalizeSocial,
  parseBio,
  type SocialNet,
} from './profile';

const NEEDS_HTTPS = 'O link precisa ser https://.';
const NEEDS_DOMAIN = 'Link inválido: use um endereço com domínio.';

it.each([
  [' example.com/x/ ', 'https://example.com/x'],
  ['//example.com', 'https://example.com'],
  ['HTTPS://Example.com/A?b=1', 'https://example.com/A?b=1'],
  ['café.com', 'https://xn--caf-dma.com'],
  ['', ''],
])('keeps the link %j as %j', (typed, value) => {
  expect(normalizeLink(typed)).toEqual({ ok: true, value });
});

it.each([
  ['http://example.com', NEEDS_HTTPS],
  ['javascript:alert(1)', NEEDS_HTTPS],
  ['example.com:8080', NEEDS_HTTPS],
  ['localhost', NEEDS_DOMAIN],
  ['https://[::1]/', NEEDS_DOMAIN],
  ['https://ana:senha@example.com', 'Link inválido.'],
  ['https://exa mple.com', 'Link inválido.'],
  [`example.com/${'a'.repeat(200)}`, 'O link passa de 200 caracteres.'],
  [`example.com/${'ã'.repeat(170)}`, 'O link passa de 200 caracteres.'],
])('refuses the link %j', (typed, error) => {
  expect(normalizeLink(typed)).toEqual({ ok: false, error });
});

it.each<[SocialNet, string, string | null]>([
  ['instagram', '@conta.teste', 'https://www.instagram.com/conta.teste'],
  ['instagram', '@@conta', null],
  ['instagram', 'conta/', null],
  ['instagram', 'http://m.instagram.com/@conta/foto?x=1', 'https://www.instagram.com/conta'],
  ['github', 'a'.repeat(39), `https://github.com/${'a'.repeat(39)}`],
  ['github', 'a'.repeat(40), null],
  ['github', '-conta', null],
  ['github', 'instagram.com/conta', null],
  ['github', 'gist.github.com/conta', null],
  ['github', 'github.com', null],
  ['github', 'github.com.evil.com/conta', null],
  ['github', 'javascript://github.com/conta', null],
  ['youtube', 'canal', 'https://www.youtube.com/@canal'],
  ['youtube', 'www.youtube.com/@canal/videos', 'https://www.youtube.com/@canal'],
  ['youtube', 'youtube.com/c/Nome', 'https://www.youtube.com/c/Nome'],
  ['youtube', 'youtube.com/watch?v=x', null],
  ['youtube', 'https://youtu.be/canal', null],
  ['linkedin', 'pt.linkedin.com/in/conta-teste/detalhes', 'https://www.linkedin.com/in/conta-teste'],
  ['linkedin', 'linkedin.com/In/conta', null],
  ['linkedin', 'conta', 'https://www.linkedin.com/in/conta'],
  ['behance', '  ', ''],
])('reads as a profile on %s: %j', (net, typed, value) => {
  const checked = normalizeSocial(net, typed);
  expect(checked.ok ? checked.value : null).toBe(value);
});

const bio = { vorla: 'Oi', link: 'https://example.com', social: { github: 'https://github.com/ana' } };

it('keeps a bio only when every part of it passes', () => {
  expect(parseBio({ ...bio, vorla: ` ${'🎉'.repeat(499)} ` }).vorla).toHaveLength(998);
  for (const broken of [{ vorla: 'a'.repeat(501) }, { link: 'http://example.com' }, { social: { github: '-' } }])
    expect(parseBio({ ...bio, ...broken })).toEqual(EMPTY_BIO);
  expect(checkBio({ vorla: 'a'.repeat(501) })).toEqual({ ok: false, error: 'O "sobre" passa de 500 caracteres.' });
});

it('reads any reply as a whole bio that it would accept again', async () => {
  await fc.assert(
    fc.property(damaged(bio), (reply) => {
      const parsed = parseBio(reply);
      expect(misfit(parsed, bio)).toBe('');
      expect(parseBio(parsed)).toEqual(parsed);
    }),
  );
});

it('shows a link without what is always the same', () => {
  expect(linkLabel('https://www.example.com/a/')).toBe('example.com/a');
});

it.each([
  ['a\r\n\r\n\r\nb ', { ok: true, value: 'a\n\nb' }],
  [' \n ', { ok: false, error: 'Escreva o recado.' }],
  ['🎉'.repeat(280), { ok: true, value: '🎉'.repeat(280) }],
  ['🎉'.repeat(281), { ok: false, error: 'O recado passa de 280 caracteres.' }],
])('checks the scrap %j', (typed, checked) => {
  expect(checkScrap(typed)).toEqual(checked);
});
