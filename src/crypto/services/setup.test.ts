/*
 * Checks that preparing the engine again gives a new engine but the same passphrases, and that
 * store names turn into plain folder names.
 */
import { expect, it } from 'vitest';
import { ChatSession } from '../../session/ChatSession';
import { motorNativo } from '../package/engine';
import { nomeSeguro, pastaDoCofre } from '../storeNames';
import '../engine.testing';

it('gives every store a folder and a passphrase that stay', async () => {
  await ChatSession.prepararCifra?.();
  const first = motorNativo();
  await ChatSession.prepararCifra?.();
  const engine = motorNativo();
  expect(engine).not.toBe(first);

  const name = 'tarvelo:@ana:casa.net:8448:AB/C';
  // The emoji is two UTF-16 units and the pattern has no `u` flag, so it becomes two underscores.
  expect(nomeSeguro(`${name}🙂`)).toBe('tarvelo__ana_casa.net_8448_AB_C__');
  expect(engine.pastaDoCofre(name)).toBe('/cifra/tarvelo__ana_casa.net_8448_AB_C');
  const passphrase = await first.senhaDoCofre(name);
  // 32 random bytes written in hex make 64 digits.
  expect(passphrase).toMatch(/^[0-9a-f]{64}$/);
  expect(await engine.senhaDoCofre(name)).toBe(passphrase);
  expect(await engine.senhaDoCofre('outra')).not.toBe(passphrase);
});

it.each(['file:///data/meus%20dados/', 'file:///data/meus%20dados'])(
  'finds the folder of a store under %s',
  (address) => {
    expect(pastaDoCofre(address, 'a:b')).toBe('/data/meus dados/cifra/a_b');
  },
);
