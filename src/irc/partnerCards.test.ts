/*
 * Checks order and filtering together, on cards built once from a test network.
 */
import { expect, it } from 'vitest';
import { fullestFirst, wantedCards } from './partnerCards';
import { providerOnAWire, REDE } from './testing';

/**
 * `#Sala` finds its count under `#sala`. `#nova` has none and ranks as -1, so it comes after
 * `#vazia` with 0.
 */
const redes = [{ ...REDE, canais: ['#nova', '#Sala', ' #torta ', '#vazia'], contagens: { '#sala': 9, '#vazia': 0 } }];
const cards = fullestFirst(providerOnAWire({ redes }).provider.canaisParceiros(), redes);

it.each([
  ['tudo', '', '#Sala #vazia #nova'],
  ['tudo', ' #SAL', '#Sala'],
  ['tudo', 'rede teste', '#Sala #vazia #nova'],
  ['seus', '', '#nova'],
] as const)('finds on the tab %s for %j, the fullest first', (tab, q, found) => {
  const wanted = wantedCards(cards, { tab, q, joined: new Set(['irc:teste:#nova']) });
  expect(wanted.map(({ canal }) => canal).join(' ')).toBe(found);
});
