import { Hono } from 'hono';
import type { UsageBeatAnswer, UsageLock } from '../../../src/api/family';
import { MINUTE } from '../../../src/base/calendar';
import { number, shortText, text } from '../../../src/base/json';
import { squeeze } from '../../../src/base/strings';
import type { Question } from '../../question';
import { ageOf } from '../account/age';
import type { Product } from '../product';
import { body, type Env } from '../request';
import { type Device, type Family, KEPT_MS, note, supervised, type Use } from './family';

const BEAT_S = 60;
/** Heartbeat interval of accounts that can't have a guardian. */
const IDLE_BEAT_S = 900;
/** Timeout after which a device counts as put away. One lost heartbeat and its retry still fit into it. */
const AWAY_MS = 200_000;
const LABEL_MAX = 40;

const SAO_PAULO = new Intl.DateTimeFormat('sv-SE', {
  timeZone: 'America/Sao_Paulo',
  dateStyle: 'short',
  timeStyle: 'short',
});

/** The date in São Paulo, such as "2026-03-01". That time zone holds for everybody. */
export const dayOf = (at: number): string => SAO_PAULO.format(at).slice(0, 10);

/** The time of day in São Paulo, such as "22:30". */
const timeOf = (at: number): string => SAO_PAULO.format(at).slice(11);

export const minutesOf = (times: Use['times']): number =>
  Math.floor(times.reduce((sum, { ms }) => sum + ms, 0) / MINUTE);

export const timesOn = ({ use }: Family, ...days: string[]): Use['times'] =>
  use.times.filter(({ day }) => days.includes(day));

export function lockOf(family: Family, now: number): UsageLock {
  const { rest_on, rest_start: start, rest_end: end, daily_limit_min: limit } = family.rules;
  const time = timeOf(now);
  const rests = start <= end ? time >= start && time < end : time >= start || time < end;
  if (rest_on && rests) return { reason: 'rest', msg: `Horário de descanso até ${end}.` };
  return { reason: limit > 0 && minutesOf(timesOn(family, dayOf(now))) >= limit ? 'limit' : '' };
}

/** Adds the time since the device's last heartbeat to the usage, so that additional heartbeats add no minutes. */
function count(product: Product, family: Family, device: string, beat: Device): void {
  const { use } = family;
  const last = use.devices.get(device);
  use.devices.set(device, beat);
  if (!last || beat.at - last.at > AWAY_MS) {
    use.times = use.times.filter(({ day }) => day >= dayOf(beat.at - KEPT_MS));
    note(product, family, { kind: 'session', detail: beat.label });
    return;
  }
  const [day, ms] = [dayOf(beat.at), Math.max(0, beat.at - last.at)];
  const time = use.times.find((one) => one.day === day && one.device === device && one.room === beat.room);
  if (time) time.ms += ms;
  else use.times.push({ day, device, room: beat.room, ms });
}

/** An event that a dependent sends counts as a heartbeat of its device: other Matrix clients send no real ones. */
export function countWriting(product: Product, { userId, device, roomId }: Question): void {
  const family = supervised(product, userId);
  if (!family || !device) return;
  count(product, family, device, {
    at: product.clock.now(),
    label: family.use.devices.get(device)?.label ?? 'Aparelho sem nome',
    room: product.channels.has(roomId) ? roomId : '',
    version: family.version,
  });
}

/** The heartbeat. Of accounts without a guardian nothing is kept. */
export const usage = (product: Product): Hono<Env> =>
  new Hono<Env>().post('/v1/me/usage', async (c) => {
    const { room, label, rules_version } = await body(c);
    const now = product.clock.now();
    const family = supervised(product, c.var.me.userId);
    if (!family)
      return c.json({ tracked: false, next_s: ageOf(c.var.me, now).band === '13-17' ? BEAT_S : IDLE_BEAT_S });
    count(product, family, c.var.device, {
      at: now,
      label: shortText(squeeze(text(label)), LABEL_MAX),
      // With whom a dependent talks in private is not kept.
      room: product.channels.get(text(room))?.roomId ?? '',
      version: number(rules_version),
    });
    const lock = lockOf(family, now);
    const { reason = '' } = lock;
    if (reason && reason !== family.use.lock) note(product, family, { kind: reason });
    family.use.lock = reason;
    const answer: UsageBeatAnswer = { tracked: true, next_s: BEAT_S, rules_version: family.version };
    return c.json(reason ? { ...answer, lock } : answer);
  });
