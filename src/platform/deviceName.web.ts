/**
 * Tells a browser apart from the phone app among an account's devices.
 */
export const DEVICE_NAME = 'Vorla navegador';
