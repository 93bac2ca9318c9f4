/*
 * Checks which device notice a person's trust state leads to, when a direct conversation shows it,
 * and how a user agent becomes a device name.
 */
import { expect, it } from 'vitest';
import { deviceName, deviceNotice, dmDeviceNotice, type PersonTrust, verifyNoticeOn } from './deviceTrust';

const phone = { id: 'A', name: 'Celular', verified: true, signedByOwner: true };
const laptop = { id: 'B', name: 'Notebook', verified: false, signedByOwner: false };
/**
 * A verified person with one unverified device, which alone yields "aparelho-novo". The rows below
 * each override what they need.
 */
const bia: PersonTrust = {
  userId: '@bia:s',
  devices: [phone, laptop],
  hasIdentity: true,
  verified: true,
  changed: false,
};

// The last row is unverified as well as changed: the changed identity must win over
// "nao-verificado".
it.each<[string, Partial<PersonTrust>, string | undefined]>([
  ['a new device of a verified person', {}, 'aparelho-novo'],
  ['only verified devices', { devices: [phone] }, undefined],
  ['no devices', { devices: [] }, undefined],
  ['nobody whom one could verify', { hasIdentity: false, verified: false }, undefined],
  ['a person not verified', { verified: false }, 'nao-verificado'],
  ['a changed identity', { verified: false, changed: true }, 'identidade-mudou'],
])('%s', (_case, trust, kind) => expect(deviceNotice({ ...bia, ...trust })?.kind).toBe(kind));

it('shows the notice only where it is switched on, and never for bots', () => {
  expect(dmDeviceNotice(bia, { enabled: true, bot: false })).toMatchObject({
    device: 'Notebook',
    target: { deviceId: 'B' },
  });
  expect(dmDeviceNotice(bia, { enabled: false, bot: false })).toBeNull();
  expect(dmDeviceNotice(bia, { enabled: true, bot: true })).toBeNull();
  // Only the boolean true switches the notice on; the string "true" and missing content leave it
  // off.
  expect([{ on: true }, { on: 'true' }, undefined].map(verifyNoticeOn)).toEqual([true, false, false]);
});

// The first agent also names Chrome and Safari, and the iPhone's also names Mac OS X, so these
// rows depend on the order of the markers. With only a system found, no " no " is added.
it.each([
  ['Mozilla/5.0 (Windows NT 10.0) Chrome/130 Safari/537.36 Edg/130', 'Edge no Windows'],
  ['Mozilla/5.0 (Linux; Android 16) Chrome/130 Safari/537.36', 'Chrome no Android'],
  ['Mozilla/5.0 (iPhone; like Mac OS X) Safari/604.1', 'Safari no iOS'],
  ['Android', 'Android'],
  ['curl', 'Vorla'],
])('%s is called %s', (userAgent, name) => expect(deviceName(userAgent)).toBe(name));
