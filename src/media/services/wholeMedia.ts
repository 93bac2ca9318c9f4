import { text } from '../../base/json';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import type { LineMedia } from '../../session/records';

/** How long a file stays cached after its last user: a row that is remounted doesn't download it again. */
const KEPT_MS = 5000;

interface Held {
  loading: Promise<string>;
  holders: number;
}

const filesOf = keptWith((_: ChatSession) => new Map<string, Held>());

export interface Hold {
  /** The address of the file, good until `release`. */
  loading: Promise<string>;
  release(): void;
}

/** Downloads a whole file, once for all who show it (reference counting). */
export function holdMedia(session: ChatSession, { url, file, mimetype }: LineMedia): Hold {
  const known = filesOf(session);
  // Another message may name the same file with another MIME type.
  const key = [url, mimetype, text(file?.key?.k)].join(' ');
  const held = known.get(key) ?? { loading: session.mediaUrl(url, file, mimetype), holders: 0 };
  known.set(key, held);
  held.holders += 1;
  const forget = () => known.get(key) === held && known.delete(key);
  held.loading.catch(forget);
  return {
    loading: held.loading,
    release() {
      held.holders -= 1;
      setTimeout(() => {
        if (!held.holders && forget()) held.loading.then(revokeLocalMedia, () => {});
      }, KEPT_MS);
    },
  };
}
