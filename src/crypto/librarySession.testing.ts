import { pause } from '../base/promises';
import 'fake-indexeddb/auto';
import { RustBackupManager } from 'matrix-js-sdk/lib/rust-crypto/backup';
import { ChatSession } from '../session/ChatSession';
import type { Credentials, LineMedia } from '../session/records';

/**
 * A chat session on the Matrix library's own crypto package. It runs in a process of its own, where our package doesn't
 * replace that one, and answers its parent's calls.
 */
export class LibrarySession extends ChatSession {
  /** Sets up the account's key backup and gives the key that reads it. */
  async backUp(): Promise<{ key: Uint8Array; version: string }> {
    const crypto = this.client.getCrypto()!;
    await crypto.bootstrapCrossSigning({ authUploadDeviceSigningKeys: this.e2ee.uia });
    await crypto.resetKeyBackup();
    const key = await crypto.getSessionBackupPrivateKey();
    return { key: key!, version: (await crypto.getActiveSessionBackupVersion())! };
  }

  // A `File` can't be serialized for another process; its bytes can.
  sendPicture(roomId: string, name: string, bytes: Uint8Array<ArrayBuffer>, w: number, h: number): Promise<void> {
    return this.sendFile(roomId, new File([bytes], name, { type: 'image/png' }), { w, h });
  }
  sendRecording(roomId: string, bytes: Uint8Array<ArrayBuffer>, ms: number): Promise<void> {
    return this.sendVoice(roomId, new Blob([bytes], { type: 'audio/webm' }), ms);
  }
  async download({ url, file }: LineMedia): Promise<Uint8Array> {
    const address = await this.mediaUrl(url, file);
    return new Uint8Array(await (await fetch(address)).arrayBuffer());
  }
}

Object.assign(RustBackupManager, { maxBackupLoopStartDelayMillis: 0 });

let session: LibrarySession;
const start = async (creds: Credentials) => {
  session = new LibrarySession(creds);
  await session.start();
  while (session.getStatus() !== 'syncing') await pause(10);
};

process.on('message', async ([id, name, ...values]: [number, string, ...never[]]) => {
  try {
    const run = (name === 'start' ? start : session[name as keyof LibrarySession]) as (...values: never[]) => unknown;
    process.send!([id, await run.apply(session, values)]);
  } catch (error) {
    process.send!([id, undefined, String(error)]);
  }
});
process.on('disconnect', () => process.exit());
