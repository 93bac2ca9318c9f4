export const toBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));

/** Accepts the URL-safe alphabet and missing padding too. */
export const fromBase64 = (text: string): Uint8Array<ArrayBuffer> => {
  const standard = text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '');
  const chars = atob(standard.padEnd(Math.ceil(standard.length / 4) * 4, '='));
  return new Uint8Array(chars.length).map((_, at) => chars.charCodeAt(at));
};

export const unpadded = (base64: string): string => base64.replace(/=+$/, '');
