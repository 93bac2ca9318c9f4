/*
 * Checks the layout of the cards and the rotation of their designs, with a fixed `random`.
 */
import { expect, it } from 'vitest';
import { nextDesigns, nextTurn, slotsIn } from './cardSlots';

it('puts as many cards into the area as its height takes, inside its borders', () => {
  // The heights lie on both sides of the limits 250 and 370.
  expect([249, 250, 369, 370].map((height) => slotsIn(360, height).length)).toEqual([3, 4, 4, 5]);
  for (const { left, top, width } of slotsIn(360, 500)) {
    expect(left).toBeGreaterThanOrEqual(14);
    expect(left + width).toBeLessThanOrEqual(346);
    // 14 + (500 - 136) = 378 is the lowest top.
    expect(top).toBeLessThanOrEqual(378);
  }
});

it('changes one card after the other, spread over the area, to designs that show nowhere', () => {
  let designs = [0, 1, 2, 3, 4];
  let turn = 0;
  const changed = Array.from({ length: 5 }, () => {
    const next = nextDesigns(designs, 5, turn, () => 0.99);
    expect(new Set(next).size).toBe(5);
    const slot = next.findIndex((design, place) => design !== designs[place]);
    designs = next;
    turn = nextTurn(turn, 5);
    return slot + 1;
  });
  // Turns 0, 2, 4, 6, 8 modulo 5 give slots 0, 2, 4, 1, 3, here counted from 1.
  expect(changed).toEqual([1, 3, 5, 2, 4]);
});
