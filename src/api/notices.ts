/*
 * Turns calls about inbox notices, push devices, reminders, scheduled repeats and GIF search into
 * request objects, without sending them. The last argument of a builder is the reader of the
 * response: `list` takes out one array, `nothing` drops the reply, and without a reader the
 * response is the result as it came.
 */
import type { Reminder, ReminderBody } from '../notify/agenda';
import type { InboxNotice } from '../notify/inbox';
import { del, get, list, nothing, path, post, put, request } from './operation';

/** The inbox, push messages and reminders. */
export const notices = {
  inbox: () => get('/v1/inbox', list<InboxNotice>('notices')),
  // The `undefined` keeps the body's place; without it `nothing` would be passed as the body and
  // the reply would not be dropped.
  inboxRead: (notice: string) => post(path`/v1/inbox/${notice}/read`, undefined, nothing),
  inboxDelete: (notice: string) => del(path`/v1/inbox/${notice}`, nothing),
  inboxNotify: (notice: object) => post('/v1/inbox', notice),

  pushConfig: () => get<{ gateway_url?: string }>('/v1/push/config'),
  pushRegister: (device: PushDevice & { device_name: string }) => put('/v1/push/devices', device),
  pushUnregister: (device: PushDevice) => request('DELETE', '/v1/push/devices', device),

  reminders: () => get('/v1/reminders', list<Reminder>('reminders')),
  createReminder: (reminder: ReminderBody) => post('/v1/reminders', reminder),
  deleteReminder: (reminder: string) => del(path`/v1/reminders/${reminder}`),
  scheduledRepeats: () => get('/v1/me/scheduled-repeats', list<unknown>('repeats')),
  createScheduledRepeat: (repeat: object) => post('/v1/me/scheduled-repeats', repeat),
  deleteScheduledRepeat: (repeat: string) => del(path`/v1/me/scheduled-repeats/${repeat}`, nothing),

  // Both parameters stay in the query even when empty: `gifs('a b')` gives
  // `/v1/gifs?q=a%20b&pos=`, the first page of that search.
  gifs: (q = '', pos = '') => get<GifPage>(path`/v1/gifs?q=${q}&pos=${pos}`),
};

export interface PushDevice {
  app_id: string;
  pushkey: string;
}

export interface GifItem {
  id: string;
  /** The address of a small moving preview. */
  preview: string;
  w?: number;
  h?: number;
  url: string;
  title: string;
}

/** A page with its cursor: `next` is the `pos` of the following page, absent on the last. */
export interface GifPage {
  results: GifItem[];
  next?: string;
}
