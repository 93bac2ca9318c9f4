/*
 * Checks the link pattern on short samples and on very long input, then the permission that builds
 * on it.
 */
import { expect, it } from 'vitest';
import { cpuTime } from '../../base/cpuTime.testing';
import { canSendLinks, containsLink, extractLinks } from './permissions';

it.each([
  ['veja exemplo.com', ['exemplo.com']],
  ['SITE.COM.BR/x, e mais', ['SITE.COM.BR/x']],
  ['www.a.b c ftp://x.y/z mailto:fulano', ['www.a.b', 'ftp://x.y/z', 'mailto:fulano']],
  ['...site.com', ['site.com']],
  ['oi.tudo exemplo.comida www. 3.14 http:// a@b', []],
])('finds the links in "%s"', (text, links) => {
  expect(extractLinks(text)).toEqual(links);
  expect(containsLink(text)).toBe(links.length > 0);
});

it('searches a long text without blanks in no time', () => {
  const start = cpuTime();
  // Runs of 50,000 pieces without a blank would grow costly if a name's parts had no longest
  // length.
  for (const piece of ['a.', 'a-', 'a', 'a+']) expect(containsLink(piece.repeat(50_000))).toBe(false);
  expect(cpuTime() - start).toBeLessThan(2000);
});

it('holds back links only from whom the staff has taken them', () => {
  const restricted = { media: false, links: true };
  expect(canSendLinks({ media: true, links: false }, 'exemplo.com')).toEqual({ ok: true });
  expect(canSendLinks(restricted, 'sem link')).toEqual({ ok: true });
  // Without a text the question is about links in general, so the restriction alone decides.
  expect(canSendLinks(restricted)).toEqual({ ok: false, reason: 'envio de links bloqueado pela equipe' });
  expect(canSendLinks({ ...restricted, reason: 'golpe' }, 'exemplo.com')).toEqual({
    ok: false,
    reason: 'envio de links bloqueado pela equipe: golpe',
  });
});
