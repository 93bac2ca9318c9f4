/*
 * Describes the requests for the notice inbox, push devices, reminders and scheduled repeats.
 * Calling an entry sends nothing: it returns the method, path, body and reader for a client to
 * carry out. Ids pass through `path`, so one with a slash stays a single segment, and the listing
 * calls give an empty array when their field is absent or null.
 */
import type { Reminder, ReminderBody } from '../notify/agenda';
import type { InboxNotice } from '../notify/inboxItems';
import { del, get, list, nothing, path, post, put, request } from './operation';

/** The inbox, push messages and reminders. */
export const inbox = {
  inbox: () => get('/v1/inbox', list<InboxNotice>('notices')),
  inboxRead: (notice: string) => post(path`/v1/inbox/${notice}/read`, undefined, nothing),
  inboxDelete: (notice: string) => del(path`/v1/inbox/${notice}`, nothing),
  inboxNotify: (notice: object) => post('/v1/inbox', notice),

  pushConfig: () => get<{ gateway_url?: string }>('/v1/push/config'),
  pushRegister: (device: PushDevice & { device_name: string }) => put('/v1/push/devices', device),
  // Built with `request` because `del` takes no body, and the body is what tells which device to
  // remove.
  pushUnregister: (device: PushDevice) => request('DELETE', '/v1/push/devices', device),

  reminders: () => get('/v1/reminders', list<Reminder>('reminders')),
  createReminder: (reminder: ReminderBody) => post('/v1/reminders', reminder),
  deleteReminder: (reminder: string) => del(path`/v1/reminders/${reminder}`),
  scheduledRepeats: () => get('/v1/me/scheduled-repeats', list<unknown>('repeats')),
  createScheduledRepeat: (repeat: object) => post('/v1/me/scheduled-repeats', repeat),
  deleteScheduledRepeat: (repeat: string) => del(path`/v1/me/scheduled-repeats/${repeat}`, nothing),
};

export interface PushDevice {
  app_id: string;
  pushkey: string;
}
