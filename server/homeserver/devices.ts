/*
 * Lists, shows, renames and deletes the devices of the signed-in account. Every lookup goes
 * through that account's own map, so another user's device id is simply not found. Both ways of
 * deleting first ask confirmOwner and close devices only when nothing is left unfinished.
 */
import { Hono } from 'hono';
import { text, texts } from '../../src/base/json';
import { noteDeviceChange } from './deviceLists';
import { type Account, type Device, type Homeserver, MatrixError } from './homeserver';
import { closeDevice } from './identity';
import { confirmOwner } from './interactive';
import { body, type Env, signedIn } from './session';

/**
 * An empty display name is reported as null, and the address is the same fixed value for every
 * device.
 */
const shown = (account: Account, device: Device) => ({
  device_id: device.id,
  display_name: device.displayName || null,
  last_seen_ip: '127.0.0.1',
  last_seen_ts: device.lastSeen,
  user_id: account.userId,
});

function find(account: Account, id: string): Device {
  const device = account.devices.get(id);
  if (!device) throw new MatrixError(404, 'M_NOT_FOUND', 'Not found');
  return device;
}

export function deviceRoutes(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const one = '/_matrix/client/v3/devices/:id';
  // Unknown ids are skipped here, unlike in `find`, so deleting a device that is already gone
  // succeeds and one stale id doesn't stop the others.
  const close = (account: Account, ids: string[]) => {
    for (const id of ids) {
      const device = account.devices.get(id);
      if (device) closeDevice(hs, account, device);
    }
  };
  return new Hono<Env>()
    .get('/_matrix/client/v3/devices', known, (c) =>
      c.json({ devices: [...c.var.account.devices.values()].map((device) => shown(c.var.account, device)) }),
    )
    .get(one, known, (c) => c.json(shown(c.var.account, find(c.var.account, c.req.param('id')))))
    .put(one, known, async (c) => {
      const device = find(c.var.account, c.req.param('id'));
      const name = text((await body(c)).display_name);
      // Checked before the assignment, so a refused name leaves the old one. A name of 100 UTF-16
      // units passes, one of 101 doesn't.
      if (name.length > 100) throw new MatrixError(400, 'M_TOO_LARGE', 'Device display name is too long (max 100)');
      device.displayName = name;
      // A new name counts as a device change too, so users who share a room are told to query
      // again.
      noteDeviceChange(hs, c.var.account);
      return c.json({});
    })
    .delete(one, known, async (c) => {
      const id = c.req.param('id');
      const { unfinished } = confirmOwner(hs, `delete ${id}`, await body(c), c.var.account);
      // The 401 answer carries what is still needed to confirm, and the client repeats the request
      // with it.
      if (unfinished) return c.json(unfinished, 401);
      close(c.var.account, [id]);
      return c.json({});
    })
    .post('/_matrix/client/v3/delete_devices', known, async (c) => {
      const request = await body(c);
      const { unfinished } = confirmOwner(hs, 'delete devices', request, c.var.account);
      if (unfinished) return c.json(unfinished, 401);
      close(c.var.account, texts(request.devices));
      return c.json({});
    });
}
