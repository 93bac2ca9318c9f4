import { getRandomValues } from 'expo-crypto';

// The Matrix library and the encryption draw their random bytes from here; a phone's script engine brings none.
globalThis.crypto ??= {} as Crypto;
globalThis.crypto.getRandomValues ??= getRandomValues as Crypto['getRandomValues'];
