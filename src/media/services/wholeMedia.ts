import { text } from '../../base/json';
import { keptWith } from '../../base/keptWith';
import { drawable } from '../../platform/photos/drawable';
import type { ChatSession } from '../../session/ChatSession';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import type { LineMedia } from '../../session/records';

/** How long a file stays cached after its last user: a row that is remounted doesn't download it again. */
const KEPT_MS = 5000;

interface Held {
  file: Promise<string>;
  /** The address from which to draw the picture: the file's, or that of a copy. */
  loading: Promise<string | undefined>;
  holders: number;
}

const filesOf = keptWith((_: ChatSession) => new Map<string, Held>());

export interface Hold {
  /** The address from which to draw the picture, good until `release`. None where it would stop the app. */
  loading: Promise<string | undefined>;
  release(): void;
}

function begin(session: ChatSession, { url, file, mimetype }: LineMedia): Held {
  const download = session.mediaUrl(url, file, mimetype);
  return { file: download, loading: download.then(drawable), holders: 0 };
}

const free = (loading: Promise<string | undefined>): unknown =>
  loading.then(
    (address) => address && revokeLocalMedia(address),
    () => {},
  );

/** Downloads a whole picture, once for all who show it (reference counting). */
export function holdMedia(session: ChatSession, media: LineMedia): Hold {
  const known = filesOf(session);
  // Another message may name the same file with another MIME type.
  const key = [media.url, media.mimetype, text(media.file?.key?.k)].join(' ');
  const held = known.get(key) ?? begin(session, media);
  known.set(key, held);
  held.holders += 1;
  const forget = () => known.get(key) === held && known.delete(key);
  held.loading.catch(forget);
  return {
    loading: held.loading,
    release() {
      held.holders -= 1;
      setTimeout(() => {
        if (!held.holders && forget()) [held.file, held.loading].forEach(free);
      }, KEPT_MS);
    },
  };
}
