import { expect, it } from 'vitest';
import { myDevices } from './devices';

it('lists the current device first and the others by when they were seen', () => {
  const devices = [
    { device_id: 'A', display_name: ' ' },
    { device_id: 'B', display_name: ' Celular ', last_seen_ts: 5, last_seen_ip: '10.0.0.1' },
    { device_id: 'C', last_seen_ts: 9 },
    { device_id: 'D' },
  ];
  expect(myDevices(devices, 'D').map(({ id }) => id)).toEqual(['D', 'C', 'B', 'A']);
  const trust = [
    { id: 'A', verified: false, signedByOwner: true },
    { id: 'B', verified: false, signedByOwner: false },
  ];
  expect(myDevices(devices.slice(0, 2), null, trust)).toEqual([
    { id: 'B', name: 'Celular', lastSeen: 5, ip: '10.0.0.1', current: false, verified: false },
    { id: 'A', name: 'A', current: false, verified: true },
  ]);
});
