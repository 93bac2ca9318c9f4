/*
 * Checks which of two fake engines `phoneEngine` picks as the native one comes and goes between
 * calls; each fake motor gives its kind as its device name.
 */
import { expect, it } from 'vitest';
import type { LigacoesDaCifra } from './motor';
import { phoneEngine } from './phoneMotor';

const engine = (kind: string) =>
  ({ MotorDaCifra: { abrir: async () => ({ aparelho: () => kind }) } }) as unknown as LigacoesDaCifra;

it('keeps a sign-in with its first engine, whatever an update brings or takes', async () => {
  const stored = new Map<string, string>();
  const notes = {
    get: async (key: string) => stored.get(key) ?? null,
    set: async (key: string, value: string) => void stored.set(key, value),
  };
  const open = (device: string, hasNative: boolean) =>
    phoneEngine(hasNative ? engine('native') : undefined, engine('page'), notes)
      .MotorDaCifra.abrir('@ana:localhost', device, `/files/cifra/${device}`, 'senha')
      .then(
        (motor) => motor.aparelho(),
        (error) => error.tag,
      );

  // The notes outlive each call: A stays with the page although a native engine appears, and B
  // fails without the native one instead of moving.
  expect(await open('A', false)).toBe('page');
  expect(await open('A', true)).toBe('page');
  expect(await open('B', true)).toBe('native');
  expect(await open('B', false)).toBe('Cofre');
  expect(await open('B', true)).toBe('native');
});
