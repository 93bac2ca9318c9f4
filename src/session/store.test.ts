/*
 * Checks how the store batches announcements and when a memoized value is computed again or keeps
 * its identity. The memo tests read through a closure with a fixed key and topics, so what differs
 * between two reads comes from the emits and the data changed in between.
 */
import { expect, it } from 'vitest';
import { Store } from './store';

/**
 * A timer fires after the pending microtasks, so an announcement queued by `emit` has run once
 * this resolves.
 */
const turn = () => new Promise<void>((resolve) => setTimeout(resolve));

it('announces all changes of one turn once', async () => {
  const store = new Store();
  let calls = 0;
  const off = store.subscribe(() => {
    calls += 1;
  });
  store.emit('account');
  store.emit();
  expect(store.getVersion()).toBe(0);
  await turn();
  expect([store.getVersion(), calls]).toEqual([1, 1]);
  off();
  store.emit();
  await turn();
  expect([store.getVersion(), calls]).toEqual([2, 1]);
});

it('makes a value again only after its topics changed, and keeps what came out equal', () => {
  const store = new Store();
  const rooms = [
    { id: 'a', tags: ['x'] },
    { id: 'b', tags: [] as string[] },
  ];
  let runs = 0;
  const read = () =>
    store.memo(
      'rooms',
      () => {
        runs += 1;
        // A fresh clone on each run means that identity can only survive through sharing with the
        // previous value.
        return structuredClone(rooms);
      },
      'state:a',
      'account',
    );
  const first = read();
  store.emit('typing:a');
  expect(read()).toBe(first);
  expect(runs).toBe(1);
  store.emit('account');
  expect(read()).toBe(first);
  expect(runs).toBe(2);
  rooms[1]!.tags.push('y');
  // Without topics everything counts as changed, so the value is made again though neither of its
  // topics was named.
  store.emit();
  const second = read();
  expect(second).toEqual(rooms);
  expect(second[0]).toBe(first[0]);
  expect(second[1]).not.toBe(first[1]);
});

it('finds a record again wherever it stands in its list', () => {
  const store = new Store();
  const make = (id: string) => ({ id, tags: [] });
  let ids = ['a', 'b', 'c'];
  const read = () => store.memo('rooms', () => ids.map(make), 'timeline');
  const [a, b, c] = read();
  ids = ['c', 'a', 'd', 'b'];
  store.emit('timeline:!c');
  const next = read();
  // The old c, a and b now stand at 0, 1 and 3; d at 2 is new.
  expect([next[0], next[1], next[3]].every((record, i) => record === [c, a, b][i])).toBe(true);
});

it.each([
  ['timeline:!a:srv', true],
  ['timeline', true],
  ['!a:srv', true],
  ['timeline:!b:srv', false],
  ['state', false],
  ['state:!a:srv', false],
] as const)('a new event in a room changes what depends on %s: %s', (topic, changes) => {
  const store = new Store();
  const read = () => store.memo('x', () => new Date(), topic);
  const first = read();
  // Only the first colon splits the topic, so this touches `timeline:!a:srv`, `timeline` and
  // `!a:srv`.
  store.emit('timeline:!a:srv');
  expect(read() !== first).toBe(changes);
});
