/**
 * Turns bytes into base64 text and back, and strips the padding where a format leaves it out.
 */
export const toBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));

/** Reads the URL-safe alphabet and missing "=" signs too. */
export const fromBase64 = (text: string): Uint8Array<ArrayBuffer> => {
  // Padding goes first and is then rebuilt to a multiple of four: 22 characters become 24.
  const standard = text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '');
  return Uint8Array.from(atob(standard.padEnd(Math.ceil(standard.length / 4) * 4, '=')), (char) => char.charCodeAt(0));
};

export const unpadded = (base64: string): string => base64.replace(/=+$/, '');
