/*
 * Checks which apps a channel is offered and how their features and permissions read in
 * Portuguese.
 */
import { expect, it } from 'vitest';
import { appFeatures, appPermissionsText, channelAppLists } from './channelApps';

it('offers approved apps of the marketplace and those of the channel', () => {
  const app = (id: string, more: object) => ({ id, name: id, ...more });
  const apps = [
    app('mercado', { scope: 'public', status: 'approved' }),
    app('espera', { scope: 'public', status: 'pending' }),
    app('pessoal', { scope: 'public', status: 'approved', reach: ['user'] }),
    app('daqui', { scope: 'channel', room_id: '!a' }),
    app('dali', { scope: 'channel', room_id: '!b' }),
  ];
  // Each left-out app fails one condition: "espera" is pending, "pessoal" reaches users only, and
  // "dali" belongs to another room.
  const { market, own } = channelAppLists(apps, '!a');
  expect([market, own].map((list) => list.map(({ id }) => id))).toEqual([['mercado'], ['daqui']]);
});

// Commands come before actions whatever the order of the fields. The two known permissions give
// three texts, in an order other than the input's, and "constructor" adds none, so an inherited
// object key isn't taken for a permission.
it('says what an app brings and may do', () => {
  expect(appFeatures({ actions: [{ label: 'Lembrar' }], commands: [{ name: 'lembrete' }] })).toBe(
    '/lembrete · “Lembrar” nas mensagens',
  );
  expect(appFeatures({})).toBe('');
  expect(appPermissionsText({ permissions: ['enquetes', 'constructor', 'lembretes'] })).toBe(
    'Ver a lista dos seus lembretes; Marcar e cancelar lembretes para você; Mandar enquetes no canal (você confirma cada uma)',
  );
});
