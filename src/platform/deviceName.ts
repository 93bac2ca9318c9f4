/** What the list of an account's devices calls this one. */
export const DEVICE_NAME: string = 'Vorla celular';
