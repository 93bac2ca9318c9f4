/*
 * Counts the runs of a memoized greeting to show that it is made again only when an answer it
 * asked for changes.
 */
import { expect, it } from 'vitest';
import { remembered } from './remembered';

it('makes a result again only when an answer that it came from changes', () => {
  const names = new Map([['a', 'ana']]);
  let runs = 0;
  const greet = remembered((person: { id: string }, room: { word: string; name(id: string): string }) => {
    runs += 1;
    return `${room.word} ${room.name(person.id)}`;
  });
  const room = { word: 'oi', name: (id: string) => names.get(id) ?? id };
  const ana = { id: 'a' };
  const read = () => [greet(ana, room), runs];
  expect([read(), read()]).toEqual([
    ['oi ana', 1],
    ['oi ana', 1],
  ]);
  // `greet` asked only for 'a', so a new 'b' changes no recorded answer.
  names.set('b', 'bia');
  expect(read()).toEqual(['oi ana', 1]);
  names.set('a', 'Ana');
  expect(read()).toEqual(['oi Ana', 2]);
});
