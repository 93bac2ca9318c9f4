import type { NewPost } from '../api/posts';
import { tooLong, units } from '../base/strings';
import type { EditedPhoto, PhotoEdit } from '../media/photoEdit';
import type { PickedMedia } from '../media/services/pickMedia';
import { CHANNEL_AUDIENCES, type ChannelSocialSettings } from './channelSocial';
import { type CriarModo, limiteSelecao, modoDeRota, modoUsaCamera, modoUsaGaleria, tipoDoModo } from './createModes';
import { pollError } from './feed';
import { type Attachment, POST_AUDIENCES, type PostAudience, type PostKind, type StoryOverlay } from './posts';
import { liveError, noteError, STORY_BACKGROUNDS, storyError } from './stories';

export const POLL_HOURS = 24;

/** In UTF-16 units. A status and a live's title are limited by their fields. */
const TEXT_MAX: Partial<Record<CriarModo, number>> = { post: 2000, video: 2000, story: 300 };

/** A photo, a video or a GIF that waits to be published. */
export interface ComposeMedia {
  id: string;
  /** The original file. Editing is non-destructive: every edit starts from it. */
  orig: PickedMedia;
  blob: PickedMedia['blob'];
  uri: string;
  /** A photo that can be edited. */
  image: boolean;
  edit?: PhotoEdit;
}

/** How the publish screen opens. */
export interface Opening {
  mode: PostKind;
  video?: boolean;
  then?: 'photo' | 'gif';
  body?: string;
}

/** All that somebody typed and chose, in whichever mode; only what belongs to `modo` is published. */
export interface Draft {
  modo: CriarModo;
  /** "captura" is the mode's own start, its gallery or its camera; "camera" was opened from the gallery. */
  stage: 'captura' | 'camera' | 'compor';
  text: string;
  /** The room to publish as. */
  channel?: string;
  audience?: PostAudience;
  media: ComposeMedia[];
  /** The id of the photo in the editor. */
  editing?: string;
  poll?: string[];
  activity?: string;
  hours: number;
  overlays: StoryOverlay[];
  bg: string;
  live: { chat: boolean; requests: boolean; record: boolean };
  cover?: ComposeMedia;
  scheduled: boolean;
  starts: number | null;
}

export const newDraft = ({ mode, video, then, body = '' }: Opening): Draft => ({
  modo: modoDeRota(mode, video),
  stage: then || mode === 'note' ? 'compor' : 'captura',
  text: body,
  media: [],
  hours: 24,
  overlays: [],
  bg: STORY_BACKGROUNDS[0],
  live: { chat: true, requests: true, record: false },
  scheduled: false,
  starts: null,
});

/** The current mode, chosen again, leads back to its gallery or camera. */
export const withModo = (draft: Draft, modo: CriarModo): Draft => ({
  ...draft,
  modo,
  stage: modo === 'note' ? 'compor' : 'captura',
  media: modoUsaCamera(modo) ? draft.media : [],
});

/** Appends the item; in a full list it replaces the last one. */
export const withItem = (draft: Draft, item: ComposeMedia): Draft => ({
  ...draft,
  media: [...draft.media.slice(0, limiteSelecao(draft.modo) - 1), item],
  editing: item.image ? item.id : draft.editing,
});

/** Replaces all items; a single photo opens in the editor. */
export const withItems = (draft: Draft, media: ComposeMedia[]): Draft => ({
  ...draft,
  media,
  stage: 'compor',
  editing: media.length === 1 && media[0]!.image ? media[0]!.id : undefined,
});

export const withEdit = (draft: Draft, { blob, uri }: EditedPhoto, edit: PhotoEdit): Draft => ({
  ...draft,
  media: draft.media.map((item) => (item.id === draft.editing ? { ...item, blob, uri, edit } : item)),
  editing: undefined,
});

export const isFilm = ({ blob }: ComposeMedia): boolean => blob.type.startsWith('video/');

/** The addresses of the local files that the draft still needs; any other can be freed. */
export const addressesOf = ({ media, cover }: Draft): string[] =>
  [...media, ...(cover ? [cover] : [])].flatMap(({ uri, orig }) => [uri, orig.uri ?? uri]);

/** A status is always the person's own. */
export const channelOf = ({ modo, channel }: Draft): string | undefined => (modo === 'note' ? undefined : channel);

/** Private by default: until the account's `defaults` are known, a post is for friends. */
export const audienceOf = (draft: Draft, defaults: Partial<Record<PostKind, PostAudience>> = {}): PostAudience =>
  draft.audience ?? (draft.modo === 'note' ? undefined : defaults[tipoDoModo(draft.modo)]) ?? 'friends';

/** Who will see it, in words; for a post as a `channel`, its settings say. */
export function audienceLabel(modo: CriarModo, audience: PostAudience, channel?: ChannelSocialSettings): string {
  const kind = tipoDoModo(modo);
  if (!channel || kind === 'note') return POST_AUDIENCES.find(({ id }) => id === audience)?.label ?? '';
  return CHANNEL_AUDIENCES.find(({ id }) => id === channel.privacy[kind])?.label ?? 'Público';
}

export function nothingToPublish({ modo, text, media, poll, activity, overlays }: Draft): boolean {
  if (modo === 'video') return !media.length;
  if (text.trim()) return false;
  if (modo === 'live') return true;
  if (modo === 'note') return !activity;
  return !media.length && !poll && !(modo === 'story' && overlays.length);
}

export const isBlank = (draft: Draft): boolean => !draft.text.trim() && nothingToPublish(draft);

const storyOf = ({ overlays, media, bg }: Draft) => ({ overlays, replies: true, ...(!media.length && { bg }) });

/** Says by how much the text is too long for its mode. */
export const excessOf = ({ modo, text }: Draft): string =>
  tooLong(text, TEXT_MAX[modo] ?? Number.POSITIVE_INFINITY, units);

export function draftError(draft: Draft, now = Date.now()): string {
  const { modo, text: body, poll, scheduled, starts } = draft;
  if (modo === 'note') return noteError(body, draft.activity);
  if (modo === 'live') return liveError({ body, guests: [], starts: scheduled ? (starts ?? 0) : undefined }, now);
  if (modo === 'story') return storyError({ body, media: draft.media[0], story: storyOf(draft) }, now);
  return poll ? pollError(poll) : '';
}

/** What is uploaded before the post is created, in this order. */
export function uploadsOf({ modo, media, cover }: Draft): ComposeMedia[] {
  if (modo === 'live') return cover ? [cover] : [];
  return modo === 'note' ? [] : media.slice(0, limiteSelecao(modo));
}

/** `uploaded` holds the results for `uploadsOf`, in the same order. */
export function newPost(draft: Draft, audience: PostAudience, uploaded: Attachment[]): NewPost {
  const { modo, poll, activity, scheduled, starts } = draft;
  const [first] = uploaded;
  const roomId = channelOf(draft);
  const post = { kind: tipoDoModo(modo), body: draft.text.trim(), ...(roomId ? { room_id: roomId } : { audience }) };
  if (modoUsaGaleria(modo)) {
    const options = poll?.map((option) => option.trim()).filter(Boolean);
    return {
      ...post,
      ...(first && { attachments: uploaded }),
      ...(options && { poll: { options, hours: POLL_HOURS } }),
    };
  }
  if (modo === 'story') return { ...post, ...first, story: storyOf(draft) };
  if (modo === 'note') return { ...post, note: activity ? { activity } : {}, hours: draft.hours };
  return {
    ...post,
    live_opts: { ...draft.live, guests: [], ...(first && { cover: first.media }) },
    ...(scheduled && starts && { starts }),
  };
}
