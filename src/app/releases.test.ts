/*
 * Runs `releaseError` on one valid desktop release, with a few fields changed in each row, and
 * compares the exact message.
 */
import { expect, it } from 'vitest';
import { type ReleaseForm, releaseError } from './releases';

/**
 * The outer blanks, the `v`, `-rc.1` and `+7` all pass `isSemver`, which trims first.
 */
const desktop: ReleaseForm = {
  app: 'desktop',
  plataforma: 'linux-x86_64',
  versao: ' v1.2.3-rc.1+7 ',
  tipo: 'ota',
  url: 'https://x.example/app',
  assinatura: 'abc',
};

// The `constructor` row needs `Object.hasOwn`: a plain object inherits that key, so a bare lookup
// would find something.
it.each<[Partial<ReleaseForm>, string]>([
  [{}, ''],
  [{ app: 'mobile', plataforma: 'android', url: '', assinatura: '' }, ''],
  [{ plataforma: 'android' }, 'escolha a plataforma'],
  [{ app: 'constructor' as 'desktop' }, 'escolha a plataforma'],
  [{ versao: '1.2' }, 'versão no formato 1.2.3'],
  [{ url: 'https:///x' }, 'a URL precisa começar com https://'],
  [{ app: 'mobile', plataforma: 'ios', tipo: 'binario', url: '' }, 'a URL precisa começar com https://'],
  [{ assinatura: ' ' }, 'atualização automática do desktop exige a assinatura (.sig)'],
])('the release %j: "%s"', (change, error) => {
  expect(releaseError({ ...desktop, ...change })).toBe(error);
});
