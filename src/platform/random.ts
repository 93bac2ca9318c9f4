import { getRandomValues } from 'expo-crypto';

// A polyfill of the random source of the Matrix library and the encryption, which a phone's script engine lacks.
globalThis.crypto ??= {} as Crypto;
globalThis.crypto.getRandomValues ??= getRandomValues as Crypto['getRandomValues'];
