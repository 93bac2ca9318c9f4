/*
 * Stores uploaded files in a map per homeserver and hands them out to signed-in users. A file
 * arrives in one step, or in two: an id is created first and its owner fills it later. Both ways
 * read the request through `receive`, and downloads and thumbnails pass through `find` and
 * `deliver`. An entry without `data` is an id still waiting for its file.
 */
import { type Context, Hono } from 'hono';
import { DAY } from '../../src/base/calendar';
import { saved } from '../saved';
import { randomId } from './events';
import { type Account, type Homeserver, MatrixError } from './homeserver';
import { type Env, signedIn } from './session';

/**
 * 50 MiB, or 52,428,800 bytes; a file of exactly this size is accepted. The config routes announce
 * the same number.
 */
const LARGEST_UPLOAD = 50 * 1024 * 1024;

interface Media {
  /**
   * The one account that may fill an id created ahead of its file.
   */
  owner: Account;
  /** Absent until the file of an asynchronous upload has come. */
  data?: Uint8Array<ArrayBuffer>;
  /**
   * Empty for an id that was only created; the upload sets it.
   */
  type: string;
  name?: string;
}

const mediaOf = saved('media', (_hs: Homeserver) => new Map<string, Media>());

/** Types that a browser may show inline. The rest is only downloaded: a web page or an SVG picture may hold scripts. */
const INLINE =
  /^(text\/(css|plain|csv)|application\/(json|ld\+json)|image\/(jpeg|gif|png|apng|webp|avif)|video\/(mp4|webm|ogg|quicktime)|audio\/(mp4|webm|aac|mpeg|ogg|wave|wav|x-wav|x-pn-wav|flac|x-flac))$/;

const notFound = () => new MatrixError(404, 'M_NOT_FOUND', 'Not found');

async function receive(c: Context<Env>): Promise<Pick<Media, 'data' | 'type' | 'name'>> {
  const tooLarge = () => new MatrixError(413, 'M_TOO_LARGE', 'Upload request body is too large');
  // Refuses by the announced length before reading the body into memory. The header may be absent,
  // so the real size is checked again afterwards.
  if (Number(c.req.header('content-length') ?? 0) > LARGEST_UPLOAD) throw tooLarge();
  const data = new Uint8Array(await c.req.arrayBuffer());
  if (data.byteLength > LARGEST_UPLOAD) throw tooLarge();
  return { data, type: c.req.header('content-type') ?? 'application/octet-stream', name: c.req.query('filename') };
}

/**
 * A name from the path takes the place of the stored one. `media.data` must be present, which
 * `find` ensures.
 */
function deliver(c: Context<Env>, media: Media, name = media.name): Response {
  // Parameters and letter case are dropped before the test: "Text/Plain; charset=utf-8" is
  // compared as "text/plain" and shown inline.
  const shows = INLINE.test(media.type.split(';')[0]!.trim().toLowerCase()) ? 'inline' : 'attachment';
  return c.body(media.data!, 200, {
    'Content-Type': media.type,
    'Content-Disposition': name ? `${shows}; filename*=utf-8''${encodeURIComponent(name)}` : shows,
    'Content-Security-Policy':
      "sandbox; default-src 'none'; script-src 'none'; plugin-types application/pdf; style-src 'unsafe-inline'; media-src 'self'; object-src 'self';",
    'Cross-Origin-Resource-Policy': 'cross-origin',
    'X-Content-Type-Options': 'nosniff',
    // What is empty may stand in for a missing file, which can come back.
    'Cache-Control': media.data!.length ? 'private, max-age=86400' : 'no-store',
  });
}

/** The media repository. A thumbnail is the original: nothing here scales pictures. */
export function media(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const uri = (id: string) => `mxc://${hs.name}/${id}`;
  const config = { 'm.upload.size': LARGEST_UPLOAD };
  // Only files under this server's own name can be found. An unknown id is a 404, while a created
  // id whose file has not come is a 504, so a client can tell that trying later may help.
  const find = (c: Context<Env>): Media => {
    const found = c.req.param('server') === hs.name ? mediaOf(hs).get(c.req.param('id') ?? '') : undefined;
    if (!found) throw notFound();
    if (!found.data) throw new MatrixError(504, 'M_NOT_YET_UPLOADED', 'Media has not been uploaded yet');
    return found;
  };
  const add = (entry: Media): string => {
    const id = randomId(18);
    mediaOf(hs).set(id, entry);
    return uri(id);
  };
  const file = '/_matrix/client/v1/media/download/:server/:id';
  return new Hono<Env>()
    .get('/_matrix/client/v1/media/config', known, (c) => c.json(config))
    .get('/_matrix/media/v3/config', known, (c) => c.json(config))
    .post('/_matrix/media/v3/upload', known, async (c) =>
      c.json({ content_uri: add({ owner: c.var.account, ...(await receive(c)) }) }),
    )
    .post('/_matrix/media/v1/create', known, (c) =>
      c.json({ content_uri: add({ owner: c.var.account, type: '' }), unused_expires_at: hs.clock.now() + DAY }),
    )
    .put('/_matrix/media/v3/upload/:server/:id', known, async (c) => {
      // The entry must exist already: this route fills an id and never makes one.
      const announced = c.req.param('server') === hs.name ? mediaOf(hs).get(c.req.param('id')) : undefined;
      if (!announced) throw notFound();
      if (announced.owner !== c.var.account)
        throw new MatrixError(403, 'M_FORBIDDEN', 'Only the creator of the media ID can upload to it');
      // Content is set once. An empty file counts as content too, since an empty `Uint8Array` is
      // truthy.
      if (announced.data) throw new MatrixError(409, 'M_CANNOT_OVERWRITE_MEDIA', 'Media ID already has content');
      // Fills the stored entry in place and keeps its owner. If `receive` refuses the file,
      // nothing is assigned and the id can still be filled.
      Object.assign(announced, await receive(c));
      return c.json({});
    })
    .get(file, known, (c) => deliver(c, find(c)))
    .get(`${file}/:name`, known, (c) => deliver(c, find(c), c.req.param('name')))
    .get('/_matrix/client/v1/media/thumbnail/:server/:id', known, (c) => deliver(c, find(c)));
}
