/*
 * Tries the size limit at its last accepted byte and one byte beyond, and the type check with a
 * missing and a wrong type.
 */
import { expect, it } from 'vitest';
import { FOTO_MAX_BYTES, fotoError } from './profilePhoto';

it('takes pictures of up to 5 MB', () => {
  expect(fotoError({ type: 'image/png', size: FOTO_MAX_BYTES })).toBe('');
  expect(fotoError({ type: '', size: 1 })).toBe('');
  expect(fotoError({ type: 'image/png', size: FOTO_MAX_BYTES + 1 })).toBe('A imagem pode ter até 5 MB.');
  expect(fotoError({ type: 'text/html', size: 1 })).toBe('Escolha uma imagem (PNG, JPG, WebP ou GIF).');
});
