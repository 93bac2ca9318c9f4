/*
 * Serves an account's inbox, its reminders and its list of push devices, working directly on the
 * account object that the request carries. Reminders join the two halves: the POST route stores
 * one on the account, the function handed to the clock lists it as a timer, and its run moves it
 * into the inbox. That function reads the accounts anew at each call, so changing the reminders is
 * enough to change the timers.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { number, oneOf, shortText, text } from '../../src/base/json';
import { agendaError, REMINDER_TEXT_MAX, type Reminder } from '../../src/notify/agenda';
import type { Account, Product } from './product';
import { body, type Env, Refusal } from './request';

const REMINDERS_MAX = 200;

/** The same day of the next month, or its last one when the month is shorter. */
function nextMonth(at: number): number {
  const date = new Date(at);
  const day = date.getUTCDate();
  // The day is set to 1 together with the month, because 31 January with only its month changed
  // would overflow into March.
  date.setUTCMonth(date.getUTCMonth() + 1, 1);
  // Day 0 of a month is the last day of the one before it, so this is the length of the month that
  // `date` is now in.
  const days = new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + 1, 0)).getUTCDate();
  // From 31 January in a year without a leap day, this takes the smaller of 31 and 28 and returns
  // 28 February at the same UTC time.
  return date.setUTCDate(Math.min(day, days));
}

/** Puts a reminder into the inbox; a monthly one then waits for the next month. */
function remind(me: Account, reminder: Reminder): void {
  const { id, at, text: title, room_id, event_id, app_id, repeat } = reminder;
  const app = { app_id: app_id ?? 'lembretes', app_name: app_id ? undefined : 'Lembrete' };
  // The due time is part of the id, so each month's notice of one reminder can be told apart and
  // deleted alone.
  me.notices.unshift({ id: `${id}-${at}`, ...app, title, at, room_id, event_id });
  // The reminder is changed in place, which keeps it in the list under its id with a new time.
  if (repeat === 'monthly') reminder.at = nextMonth(at);
  else me.reminders = me.reminders.filter((one) => one !== reminder);
}

/** The inbox, reminders and the phones that get push messages. */
export function notices(product: Product): Hono<Env> {
  product.clock.timers(() =>
    [...product.accounts.values()].flatMap((me) =>
      me.reminders.map((reminder) => ({ at: reminder.at, run: () => remind(me, reminder) })),
    ),
  );

  return (
    new Hono<Env>()
      .get('/v1/inbox', (c) => c.json({ notices: c.var.me.notices }))
      .post('/v1/inbox/:notice/read', (c) => c.json({}))
      .delete('/v1/inbox/:notice', (c) => {
        // An id that matches nothing is no error here, unlike for reminders below.
        c.var.me.notices = c.var.me.notices.filter(({ id }) => id !== c.req.param('notice'));
        return c.json({});
      })

      .get('/v1/reminders', (c) => c.json({ reminders: c.var.me.reminders }))
      .post('/v1/reminders', async (c) => {
        const { me } = c.var;
        const asked = await body(c);
        const at = number(asked.at, Number.NaN);
        const error = agendaError(at, product.clock.now(), 'lembrete');
        if (error) throw new Refusal(400, error);
        // The 200th reminder is still accepted and the next one is refused.
        if (me.reminders.length >= REMINDERS_MAX) throw new Refusal(409, 'você já tem lembretes demais');
        const reminder: Reminder = {
          id: randomUUID(),
          at,
          text: shortText(asked.text, REMINDER_TEXT_MAX),
          room_id: text(asked.room_id),
          event_id: text(asked.event_id) || undefined,
          app_id: text(asked.app_id) || undefined,
          repeat: oneOf(['monthly'], asked.repeat, undefined),
        };
        me.reminders.push(reminder);
        return c.json(reminder);
      })
      .delete('/v1/reminders/:reminder', (c) => {
        const { me } = c.var;
        const left = me.reminders.filter(({ id }) => id !== c.req.param('reminder'));
        // An equal length means that the filter found nothing to remove.
        if (left.length === me.reminders.length) throw new Refusal(404, 'este lembrete não existe mais');
        me.reminders = left;
        return c.json({});
      })

      // Without the address of a gateway, phones ask for no push messages.
      .get('/v1/push/config', (c) => c.json({}))
      .on(['PUT', 'DELETE'], '/v1/push/devices', async (c) => {
        const { me } = c.var;
        const { app_id, pushkey } = await body(c);
        const device = { app_id: text(app_id), pushkey: text(pushkey) };
        if (!device.app_id || !device.pushkey) throw new Refusal(400, 'diga qual aparelho');
        // PUT drops the same device too before adding it, so registering twice leaves one entry.
        // Both key and app have to match.
        me.pushDevices = me.pushDevices.filter((one) => one.pushkey !== pushkey || one.app_id !== app_id);
        if (c.req.method === 'PUT') me.pushDevices.push(device);
        return c.json({});
      })
  );
}
