/*
 * Serves the inbox and the reminders of an account, and turns each due reminder into a notice. The
 * clock is given a function that lists the reminders of all accounts as timers; a run first asks
 * the homeserver whether the reminder still makes sense, then reschedules or removes it, and last
 * passes the notice to `tell`, which stores it and pushes it to the phones. Reminders are compared
 * by object identity, so a stored one has to be changed in place, not copied.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { path } from '../../../src/api/operation';
import { type Json, number, oneOf, record, shortText, text } from '../../../src/base/json';
import { CHANNEL_EVENT_TYPE } from '../../../src/community/events';
import { agendaError, REMINDER_TEXT_MAX, type Reminder } from '../../../src/notify/agenda';
import { INBOX_MAX } from '../../../src/notify/inboxItems';
import { asChanserv } from '../channels/channelRooms';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { nextMonthly } from './monthly';
import { tell } from './pushes';

const REMINDERS_MAX = 200;

/** A monthly one keeps the day and the hour that its `first` time has in the zone `tz`. */
type KeptReminder = Reminder & { tz?: string };

/**
 * Whether a reminder is of a channel's event that was deleted, or whose channel its user has left. An encrypted event
 * hides its type, so there the reminder's `app_id` has to tell.
 */
async function isPointless(
  product: Product,
  me: Account,
  { room_id, event_id, app_id }: KeptReminder,
): Promise<boolean> {
  if (!event_id) return false;
  // A failed read counts as an empty reply, so an unreachable homeserver makes no reminder
  // pointless: without a type or a membership, the checks below come out false and the notice is
  // sent.
  const read = (step: string) => asChanserv(product, 'GET', path`/rooms/${room_id}` + step).catch((): Json => ({}));
  const { type, unsigned } = await read(path`/event/${event_id}`);
  if (type !== CHANNEL_EVENT_TYPE && !app_id) return false;
  const { membership } = await read(path`/state/m.room.member/${me.userId}`);
  return 'redacted_because' in record(unsigned) || membership === 'leave' || membership === 'ban';
}

/** Puts a reminder into the inbox; a monthly one then waits for the next month. */
async function remind(product: Product, me: Account, reminder: KeptReminder): Promise<void> {
  const pointless = await isPointless(product, me, reminder);
  // The user may have deleted the reminder while the homeserver was being asked. Without this
  // check it would still reach the inbox.
  if (!me.reminders.includes(reminder)) return;
  // On the first run `first` is missing and takes the due time. It is then kept, so a reminder of
  // the 31st that fired on 28 February returns to 31 March.
  const { id, at, text: title, room_id, event_id, app_id, repeat, first = at, tz = 'UTC' } = reminder;
  const app = { app_id: app_id ?? 'lembretes', app_name: app_id ? undefined : 'Lembrete' };
  const now = product.clock.now();
  // Counting from `now` skips months that went by unserved, so a late run gives one notice and not
  // one for each month.
  if (repeat === 'monthly') Object.assign(reminder, { first, at: nextMonthly(first, tz, now) });
  else me.reminders = me.reminders.filter((one) => one !== reminder);
  // The id has the old due time, read before the line above changed it. A pointless reminder loses
  // only its notice: it was rescheduled or removed all the same.
  if (!pointless) tell(product, me, { id: `${id}-${at}`, ...app, title, at: now, room_id, event_id });
}

function zoneOf(asked: unknown): string {
  try {
    // The constructor throws on a zone it doesn't know, which becomes the refusal below. No zone
    // means UTC.
    return new Intl.DateTimeFormat('pt-BR', { timeZone: text(asked) || 'UTC' }).resolvedOptions().timeZone;
  } catch {
    throw new Refusal(400, 'fuso horário desconhecido');
  }
}

/** The inbox and reminders. */
export function inbox(product: Product): Hono<Env> {
  product.clock.timers(() =>
    [...product.accounts.values()].flatMap((me) =>
      me.reminders.map((reminder) => ({ at: reminder.at, run: () => remind(product, me, reminder) })),
    ),
  );

  return new Hono<Env>()
    .get('/v1/inbox', (c) => c.json({ notices: c.var.me.notices.slice(0, INBOX_MAX) }))
    .post('/v1/inbox/:notice/read', (c) => {
      // This searches the whole inbox, also past the INBOX_MAX notices that the list returns.
      if (!c.var.me.notices.some(({ id }) => id === c.req.param('notice')))
        throw new Refusal(404, 'este aviso não existe mais');
      return c.json({});
    })

    .get('/v1/reminders', (c) => c.json({ reminders: c.var.me.reminders }))
    .post('/v1/reminders', async (c) => {
      const { me } = c.var;
      const asked = await body(c);
      const at = number(asked.at, Number.NaN);
      const error = agendaError(at, product.clock.now(), 'lembrete');
      if (error) throw new Refusal(400, error);
      if (me.reminders.length >= REMINDERS_MAX) throw new Refusal(409, 'você já tem lembretes demais');
      // The zone is looked at only for monthly reminders, so a wrong one doesn't stop a reminder
      // that fires once. A refusal by `zoneOf` comes before anything is stored.
      const reminder: KeptReminder = {
        id: randomUUID(),
        at,
        text: shortText(asked.text, REMINDER_TEXT_MAX),
        room_id: text(asked.room_id),
        event_id: text(asked.event_id) || undefined,
        app_id: text(asked.app_id) || undefined,
        repeat: oneOf(['monthly'], asked.repeat, undefined),
        ...(asked.repeat === 'monthly' && { tz: zoneOf(asked.tz) }),
      };
      me.reminders.push(reminder);
      return c.json(reminder);
    })
    .delete('/v1/reminders/:reminder', (c) => {
      const { me } = c.var;
      const left = me.reminders.filter(({ id }) => id !== c.req.param('reminder'));
      if (left.length === me.reminders.length) throw new Refusal(404, 'este lembrete não existe mais');
      me.reminders = left;
      return c.json({});
    });
}
