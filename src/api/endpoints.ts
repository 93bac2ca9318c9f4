import { entradasDaConfig } from '../session/connection/entradas';

// The bundler inlines these environment variables at build time. It finds only names that are written in full.

/** A browser build without settings looks for its servers where the page came from. */
const here = globalThis.location?.origin ?? 'http://localhost:4100';

export const HOMESERVER = process.env.EXPO_PUBLIC_HOMESERVER || here;
/** Every address under which the homeserver can be reached. */
export const HOMESERVERS = entradasDaConfig(process.env.EXPO_PUBLIC_HOMESERVERS, HOMESERVER);
export const PRODUCT_API = process.env.EXPO_PUBLIC_PRODUCT_API || here;
/** The media server of calls and lives. */
export const LIVEKIT_URL = process.env.EXPO_PUBLIC_LIVEKIT_URL || here.replace(/^http/, 'ws');
