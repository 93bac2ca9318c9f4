// Dormant: how encrypted calls would exchange their keys (see mediaKeys.ts). No screen turns encryption on.

import { ClientEvent, type MatrixClient, type ReceivedToDeviceMessage } from 'matrix-js-sdk';
import { CALL_KEY_EVENT, type KeyTransport } from '../mediaKeys';

/** Sends media keys as encrypted to-device messages. Needs a crypto engine that lists people's devices. */
export const matrixKeyTransport = (getClient: () => MatrixClient | undefined): KeyTransport => ({
  ready: () => !!getClient()?.getCrypto(),

  async send(userIds, content) {
    const client = getClient();
    const crypto = client?.getCrypto();
    if (!client || !crypto) throw new Error('cifra do Matrix indisponível');
    const devices = [...(await crypto.getUserDeviceInfo(userIds, true))]
      .flatMap(([userId, own]) => Array.from(own.keys(), (deviceId) => ({ userId, deviceId })))
      .filter(({ userId, deviceId }) => userId !== client.getUserId() || deviceId !== client.getDeviceId());
    if (devices.length) await client.encryptAndSendToDevice(CALL_KEY_EVENT, devices, content);
  },

  onKey(handler) {
    const client = getClient();
    const listener = ({ message: { type, sender, content }, encryptionInfo }: ReceivedToDeviceMessage) => {
      if (type === CALL_KEY_EVENT && sender && encryptionInfo?.sender === sender) handler(sender, content);
    };
    client?.on(ClientEvent.ReceivedToDeviceMessage, listener);
    return () => void client?.off(ClientEvent.ReceivedToDeviceMessage, listener);
  },
});
