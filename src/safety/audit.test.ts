/*
 * Checks the staff's audit helpers: the search query, the typed period, the limits on a sanction
 * and whether one can still be lifted. The expected days are built from local date parts, as the
 * code builds its own, so the cases don't depend on the machine's time zone.
 */
import { expect, it } from 'vitest';
import { auditActionLabel, auditIsRead, auditPeriod, canLift, directSanctionError } from './audit';
import { auditQuery } from './auditQuery';

it('asks only for what is given, in a fixed order', () => {
  // Blank texts trim to nothing and a zero counts as not given, so no field is left.
  expect(auditQuery({ actor: '  ', actions: [' '], since: 0 })).toBe('');
  expect(auditQuery({ actions: ['vhost', ' apagar publicação '] }, 'b', 5)).toBe(
    'action=vhost%2Capagar+publica%C3%A7%C3%A3o&before=b&limit=5',
  );
  const all = auditQuery({ until: 2, since: 1, actions: ['a'], target: 't', actor: 'x' }, 3, 4);
  expect(all).toBe('actor=x&target=t&action=a&since=1&until=2&before=3&limit=4');
});

const day = (month: number, date: number) => new Date(2026, month - 1, date).getTime();

// The end is the midnight after the typed day, so a single day is a valid period. 30 February
// passes the pattern and rolls over to 2 March.
it.each([
  ['2026-03-03', '2026-03-03', { since: day(3, 3), until: day(3, 4) }],
  ['', ' 2026-12-31 ', { until: new Date(2027, 0, 1).getTime() }],
  ['2026-02-30', '', { since: day(3, 2) }],
  ['', '', {}],
  ['03/03/2026', 'x', { error: 'data inicial inválida' }],
  ['', '2026-3-03', { error: 'data final inválida' }],
  ['2026-03-03', '2026-03-02', { error: 'o fim do período vem antes do começo' }],
])('reads the period from %j to %j', (from, to, period) => {
  expect(auditPeriod(from, to)).toEqual(period);
});

// The reason is trimmed before it is counted, so 500 letters with spaces around them still fit. A
// warning has no term, so its 999 days are ignored.
it.each<[string, string, number | undefined, string]>([
  ['silenciar', ' ', 1, 'diga o motivo'],
  ['silenciar', ` ${'a'.repeat(500)} `, 365, ''],
  ['silenciar', 'a'.repeat(501), 1, 'motivo com até 500 caracteres'],
  ['silenciar', 'a', 0, 'de 1 a 365 dias'],
  ['suspender', 'a', 1.5, 'de 1 a 365 dias'],
  ['suspender', 'a', undefined, ''],
  ['advertir', 'a', 999, ''],
])('checks the sanction %s for %j of %j days', (kind, reason, days, error) => {
  expect(directSanctionError(kind, reason, days)).toBe(error);
});

it('lifts only what still runs', () => {
  const sanction = { kind: 'silenciar', until: 10 };
  expect(canLift(sanction, 9)).toBe(true);
  // The end is exclusive: at 10 the sanction has already run out.
  expect(canLift(sanction, 10)).toBe(false);
  expect(canLift({ ...sanction, lifted: true }, 9)).toBe(false);
  expect(canLift({ ...sanction, kind: 'advertir' }, 9)).toBe(false);
  expect(canLift({ kind: 'sem_links' }, 9)).toBe(false);
});

it('names actions and tells looking from acting', () => {
  expect(['sajoin', 'constructor'].map(auditActionLabel)).toEqual(['Pôs no canal', 'constructor']);
  expect(['ver-sancoes', 'oper.ip.view', 'oper.ip.ban'].map(auditIsRead)).toEqual([true, true, false]);
});
