import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { Store, sameJson, share } from './store';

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
  store.emit('timeline:!a:srv');
  expect(read() !== first).toBe(changes);
});

it('takes from the value before whatever equals it, and nothing else', async () => {
  const record = fc.record({ id: fc.nat(9), tags: fc.array(fc.constantFrom('x', 'y')) }, { noNullPrototype: true });
  const list = fc.uniqueArray(record, { selector: ({ id }) => id });
  await fc.assert(
    fc.property(list, list, (previous, next) => {
      const shared = share(previous, next);
      expect(shared).toEqual(next);
      expect(share(shared, structuredClone(next))).toBe(shared);
      for (const item of shared) {
        const before = previous.find(({ id }) => id === item.id);
        if (JSON.stringify(before) === JSON.stringify(item)) expect(item).toBe(before);
      }
    }),
  );
});

it('compares contents as they are written', () => {
  const stored = { a: [{ b: 1, c: 2 }] };
  expect(sameJson(stored, { a: [{ c: 2, b: 1, d: undefined }], e: undefined })).toBe(true);
  expect(sameJson(stored, { a: [{ b: 1, c: null }] })).toBe(false);
});
