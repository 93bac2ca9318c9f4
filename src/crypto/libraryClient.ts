import { MsgType } from 'matrix-js-sdk';
import { RustBackupManager } from 'matrix-js-sdk/lib/rust-crypto/backup';
import { client } from '../../server/testing';
import type { Credentials } from '../session/records';

/**
 * A person whose client uses the Matrix library's own crypto package. It needs a process of its own, in which nothing
 * else takes the package's place, and does what its parent asks.
 */
const operations = (matrix: Awaited<ReturnType<typeof client>>) => ({
  async say(roomId: string, body: string) {
    await matrix.sendMessage(roomId, { msgtype: MsgType.Text, body });
  },
  async texts(roomId: string): Promise<string[]> {
    const events = matrix.getRoom(roomId)?.getLiveTimeline().getEvents() ?? [];
    return events.filter((event) => event.getType() === 'm.room.message').map((event) => event.getContent().body);
  },
  async leave() {
    matrix.stopClient();
  },
  /** Sets up the account's key backup and gives the key that reads it. */
  async backUp(): Promise<{ key: number[]; version: string }> {
    const crypto = matrix.getCrypto()!;
    await crypto.bootstrapCrossSigning({ authUploadDeviceSigningKeys: async (send) => void (await send(null)) });
    await crypto.resetKeyBackup();
    const key = await crypto.getSessionBackupPrivateKey();
    return { key: [...key!], version: (await crypto.getActiveSessionBackupVersion())! };
  },
});

export type LibraryClient = ReturnType<typeof operations>;

Object.assign(RustBackupManager, { maxBackupLoopStartDelayMillis: 0 });

let running: Promise<LibraryClient>;
process.on('message', async ([id, name, ...values]: [number, string, ...unknown[]]) => {
  try {
    running ??= client(values[0] as Credentials, { encrypted: true }).then(operations);
    const run = (await running)[name as keyof LibraryClient] as ((...values: unknown[]) => unknown) | undefined;
    process.send!([id, await run?.(...values)]);
  } catch (error) {
    process.send!([id, undefined, String(error)]);
  }
});
