/*
 * Tells clients what this server supports, from fixed values. The versions route needs no login,
 * as clients ask it before they have one, while the other two go through `signedIn`. The empty
 * answer about TURN servers means that there are none to use.
 */
import { Hono } from 'hono';
import type { Homeserver } from './homeserver';
import { DEFAULT_ROOM_VERSION, ROOM_VERSIONS } from './rooms';
import { type Env, signedIn } from './session';

/**
 * Counts from v1.1 (index 0) to v1.12 (index 11), without a gap.
 */
const VERSIONS = Array.from({ length: 12 }, (_, minor) => `v1.${minor + 1}`);

/** Feature detection for clients: versions of the standard, unstable features and capabilities. */
export const versions = (hs: Homeserver): Hono<Env> =>
  new Hono<Env>()
    .get('/_matrix/client/versions', (c) =>
      c.json({
        versions: VERSIONS,
        unstable_features: { 'org.matrix.msc3026.busy_presence': true, 'org.matrix.msc4140': true },
      }),
    )
    .get('/_matrix/client/v3/voip/turnServer', signedIn(hs), (c) => c.json({}))
    .get('/_matrix/client/v3/capabilities', signedIn(hs), (c) =>
      c.json({
        capabilities: {
          'm.room_versions': {
            default: DEFAULT_ROOM_VERSION,
            available: Object.fromEntries(ROOM_VERSIONS.map((version) => [version, 'stable'])),
          },
          'm.change_password': { enabled: true },
          'm.set_displayname': { enabled: true },
          'm.set_avatar_url': { enabled: true },
          'm.3pid_changes': { enabled: false },
        },
      }),
    );
