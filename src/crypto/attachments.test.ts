/*
 * Encrypts and decrypts attachments in both directions between this code and the Matrix library,
 * then tries altered and differently written input.
 */
import { Attachment, EncryptedAttachment } from '@matrix-org/matrix-sdk-crypto-wasm';
import { expect, it } from 'vitest';
import { decryptAttachment, encryptAttachment } from './attachments';

/**
 * 251 is prime, so the pattern never lines up with the 16-byte blocks and a misplaced block shows.
 */
const file = (length: number) => Uint8Array.from({ length }, (_, at) => at % 251);

// The last length is one full chunk plus 17 bytes, so the counter must carry on into a second
// chunk that ends in a partial block.
it.each([0, 1, 16, 2 ** 18 + 17])(
  "%i bytes open again, here and with the Matrix library's own cipher",
  async (length) => {
    const bytes = file(length);
    const { data, info } = await encryptAttachment(bytes);
    expect(await decryptAttachment(data, info)).toEqual(bytes);
    const message = JSON.stringify({ ...info, url: 'mxc://localhost/a' });
    expect(Attachment.decrypt(new EncryptedAttachment(data, message))).toEqual(bytes);
  },
);

it('opens what the Matrix library encrypted', async () => {
  const encrypted = Attachment.encrypt(file(1000));
  const info = JSON.parse(encrypted.mediaEncryptionInfo!);
  expect(await decryptAttachment(encrypted.encryptedData, info)).toEqual(file(1000));
});

it('refuses a file in which one bit is another', async () => {
  const { data, info } = await encryptAttachment(file(100));
  data[50]! ^= 1;
  await expect(decryptAttachment(data, info)).rejects.toThrow('arquivo cifrado não confere (hash diferente)');
});

// The nonce is random and may hold neither "+" nor "/", hence 20 rounds.
it('reads the other ways of writing base64', async () => {
  for (let count = 0; count < 20; count += 1) {
    const { data, info } = await encryptAttachment(file(40));
    const iv = info.iv.replaceAll('+', '-').replaceAll('/', '_');
    const hashes = { sha256: `${info.hashes.sha256}=` };
    expect(await decryptAttachment(data, { ...info, iv, hashes })).toEqual(file(40));
  }
});
