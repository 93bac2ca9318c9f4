export const toBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));

/** Accepts the URL-safe alphabet and missing padding too. */
export const fromBase64 = (text: string): Uint8Array<ArrayBuffer> => {
  const standard = text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '');
  const chars = atob(standard.padEnd(Math.ceil(standard.length / 4) * 4, '='));
  return new Uint8Array(chars.length).map((_, at) => chars.charCodeAt(at));
};

export const unpadded = (base64: string): string => base64.replace(/=+$/, '');

export const toBase64Url = (bytes: Uint8Array): string =>
  unpadded(toBase64(bytes)).replaceAll('+', '-').replaceAll('/', '_');

/** React Native's `Blob` has no `arrayBuffer()`, so a `Response` reads it. */
export const bytesOf = async (data: Blob | Uint8Array): Promise<Uint8Array> =>
  data instanceof Uint8Array ? data : new Uint8Array(await new Response(data).arrayBuffer());
