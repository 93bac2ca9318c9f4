/**
 * An adapter, which the Matrix library loads in place of `@matrix-org/matrix-sdk-crypto-wasm`: the same exports, over
 * the engine that the app installs.
 */
export { CodigoDaFalha as DecryptionErrorCode, TipoDePedido as RequestType } from '../motor/records';
export * from './backup';
export { getVersions, initAsync } from './engine';
export { OlmMachine } from './machine';
export * from './missing';
export * from './requests';
export * from './results';
export * from './values';
