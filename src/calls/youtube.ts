// Dormant, as the rest of a channel's TV is (see tv.ts).

import { parseUrl } from '../base/strings';

export interface TvSource {
  kind: 'video' | 'playlist' | 'live_channel';
  id: string;
}

/** What a link points to, or an error that says which link to use instead. */
export type YouTubeSource = TvSource | { error: string };

const DOMAIN = 'youtube.com';
const SHORT_DOMAIN = 'youtu.be';
const EMBED_DOMAIN = 'youtube-nocookie.com';
const WEB_ORIGIN = `https://www.${DOMAIN}`;
export const TV_EMBED_ORIGIN = `https://www.${EMBED_DOMAIN}`;

/**
 * Names are matched whole, so youtube.com.exemplo.com is refused although it begins with the right
 * domain. A new subdomain has to be listed to be accepted.
 */
const HOSTS = new Set([
  DOMAIN,
  ...['www', 'm', 'music'].map((name) => `${name}.${DOMAIN}`),
  SHORT_DOMAIN,
  EMBED_DOMAIN,
  `www.${EMBED_DOMAIN}`,
]);

/**
 * A map finds nothing for a kind such as 'constructor', where an object literal would return an
 * inherited member. The patterns are anchored and allow no slash, question mark or ampersand,
 * which is why the address builders below can insert a checked id without escaping it.
 */
const IDS = new Map<string, RegExp>([
  ['video', /^[\w-]{11}$/],
  ['playlist', /^(?:PL|UU|LL|FL|OL|RD)[\w-]{10,40}$/],
  ['live_channel', /^UC[\w-]{22}$/],
] satisfies [TvSource['kind'], RegExp][]);

/**
 * The gate for sources: it narrows the type, so code after it may rely on both kind and id. An
 * unknown kind gives false.
 */
const isSource = (source: { kind: string; id: string }): source is TvSource =>
  IDS.get(source.kind)?.test(source.id) ?? false;

export const isYouTubeChannelId = (text: string): boolean => isSource({ kind: 'live_channel', id: text });

/**
 * Checks the scheme and host first, then lets the path decide which part of the link holds the id.
 * Each branch ends in a source that passed isSource or in an error to show, so a caller has to
 * test for 'error' before using the result.
 */
export const parseYouTube = (link: string): YouTubeSource => {
  const typed = link.trim();
  if (!typed) return { error: 'cole o link da live, do vídeo ou do canal do YouTube' };
  // People often paste links without a scheme, which a URL parser would reject, so https is put in
  // front.
  const url = parseUrl(/^[a-z]+:\/\//i.test(typed) ? typed : `https://${typed}`);
  if (!url) return { error: 'esse link não parece do YouTube' };
  if (!HOSTS.has(url.hostname) || !/^https?:$/.test(url.protocol))
    return { error: 'por enquanto a TV aceita só links do YouTube' };

  // Empty segments are dropped, so doubled or trailing slashes do not shift the positions. The
  // defaults let the branches below compare plain texts.
  const [first = '', second = ''] = url.pathname.split('/').filter(Boolean);
  const query = (name: string) => url.searchParams.get(name) ?? '';
  const sourceOr = (kind: TvSource['kind'], id: string, error: string) =>
    isSource({ kind, id }) ? { kind, id } : { error };
  // The video wins when a link has both, and the playlist is tried when the video id is malformed.
  // With v=curto and a valid list, the result is the playlist.
  const videoOrList = (id: string) =>
    isSource({ kind: 'video', id })
      ? { kind: 'video' as const, id }
      : sourceOr('playlist', query('list'), 'não achei o vídeo nesse link do YouTube');

  if (url.hostname === SHORT_DOMAIN) return videoOrList(first);
  if (first === 'watch') return videoOrList(query('v'));
  // Both 'live_stream' and 'videoseries' are 11 characters long and would pass as video ids, so
  // they must be caught before videoOrList sees them. For 'videoseries' an empty id is passed on,
  // which forces the search to the list parameter.
  if (second && ['live', 'embed', 'shorts', 'v'].includes(first))
    return second === 'live_stream'
      ? sourceOr('live_channel', query('channel'), 'link de live do canal sem o id do canal (UC…)')
      : videoOrList(second === 'videoseries' ? '' : second);
  if (second && first === 'channel')
    return sourceOr('live_channel', second, 'id de canal inválido: o link do canal começa com /channel/UC…');
  // Without a list parameter the link falls through to the last line and its general error.
  if (first === 'playlist' && query('list')) return sourceOr('playlist', query('list'), 'id de playlist inválido');
  if (/^(?:@.*|c|user)$/.test(first))
    return {
      error: `link com @apelido não abre sem a API do YouTube: use o link da live (${DOMAIN}/live/…) ou o do canal com /channel/UC…`,
    };
  // Any other path can still carry a list parameter; failing that, the error says that no video
  // was found.
  return videoOrList('');
};

/** The embed URL of the player; empty for an invalid source. */
export const tvEmbedUrl = (
  source: { kind: string; id: string },
  { autoplay = false, mute = false }: { autoplay?: boolean; mute?: boolean } = {},
): string => {
  if (!isSource(source)) return '';
  const query = new URLSearchParams({ rel: '0', playsinline: '1', modestbranding: '1' });
  if (autoplay) query.set('autoplay', '1');
  if (mute) query.set('mute', '1');
  const { kind, id } = source;
  if (kind === 'video') return `${TV_EMBED_ORIGIN}/embed/${id}?${query}`;
  // Playlists and live channels have no id in the path: a fixed word stands there and the id goes
  // into the query.
  query.set(kind === 'playlist' ? 'list' : 'channel', id);
  return `${TV_EMBED_ORIGIN}/embed/${kind === 'playlist' ? 'videoseries' : 'live_stream'}?${query}`;
};

/**
 * Inserts the id unchecked, so the source must have been validated before, as parseTvState does.
 */
export const tvWatchUrl = ({ kind, id }: TvSource): string => {
  const paths = { video: `/watch?v=${id}`, playlist: `/playlist?list=${id}`, live_channel: `/channel/${id}/live` };
  return WEB_ORIGIN + paths[kind];
};

/** A link that asks the viewer to subscribe to the source's channel; empty when the channel is not known. */
export const tvSubscribeUrl = (state: TvSource & { channel_id?: string }): string => {
  // An unknown channel leaves an empty text, which fails the id check and gives an empty link.
  const id = state.channel_id || (state.kind === 'live_channel' ? state.id : '');
  return isYouTubeChannelId(id) ? `${WEB_ORIGIN}/channel/${id}?sub_confirmation=1` : '';
};
