/*
 * Turns the untyped JSON of a request into the content of a post. `readContent` settles the kind
 * and trims the body, then hands both to the entry of that kind in `KINDS`, which reads its own
 * fields and counts closing or expiry times from `now`. A broken rule throws a 400 on the spot, so
 * a caller gets either complete content or none.
 */
import { DAY, HOUR } from '../../../src/base/calendar';
import { isRecord, type Json, list, number, oneOf, record, shortText, text, texts } from '../../../src/base/json';
import { pollError } from '../../../src/social/feed';
import { ATTACH_MAX, type Attachment, type PostKind, type StoryOverlay } from '../../../src/social/posts';
import {
  cleanOverlays,
  liveError,
  NOTE_ACTIVITIES,
  NOTE_EXPIRY,
  noteError,
  STORY_BACKGROUNDS,
  storyError,
} from '../../../src/social/stories';
import { Refusal } from '../request';
import type { Content } from './store';

const BODY_MAX = 2000;
const POLL_HOURS_MAX = 7 * 24;
const STICKERS = ['mention', 'hashtag', 'music', 'poll', 'question', 'countdown', 'slider', 'gif', 'text'] as const;

/** Refuses the request with the error text of one of the app's own validators, if there is one. */
export function check(error: string | false): void {
  // Callers pass `broken && 'message'`, so their conditions describe the fault, and false means
  // that the rule holds.
  if (error) throw new Refusal(400, error);
}

function mxc(value: unknown): string {
  const address = text(value);
  // The pattern is anchored at both ends, so web addresses are refused, as is anything after the
  // media id, such as a query.
  check(!/^mxc:\/\/[\w.:[\]-]{1,120}\/[\w-]{1,120}$/.test(address) && 'a mídia precisa estar no servidor de conversas');
  return address;
}

/**
 * Takes an entry of `attachments` or the request itself, as both carry `media` and `media_type`.
 */
const attachment = (value: unknown): Attachment => ({
  media: mxc(record(value).media),
  media_type: shortText(record(value).media_type, 100),
});

function sticker(value: unknown): StoryOverlay {
  const { id, type, x, y, rot, scale, text: said, user, tag, at, emoji, media, w, h } = record(value);
  const short = (field: unknown, max: number) => shortText(field, max) || undefined;
  // An unknown type falls back to 'text'. Media is read for gifs alone, and there a malformed
  // address refuses the whole post.
  return {
    id: shortText(id, 64),
    type: oneOf(STICKERS, type, 'text'),
    x: number(x),
    y: number(y),
    rot: number(rot),
    scale: number(scale, 1),
    text: text(said),
    user: short(user, 255),
    tag: short(tag, 100),
    at: number(at) || undefined,
    emoji: short(emoji, 8),
    ...(type === 'gif' && { media: mxc(media), w: number(w, 1), h: number(h, 1) }),
  };
}

type Fields = Omit<Content, 'kind' | 'body'>;

const KINDS: Record<PostKind, (asked: Json, body: string, now: number) => Fields> = {
  status(asked, body, now) {
    const given = list(asked.attachments);
    // A filled `attachments` list wins; otherwise a single `media` on the request counts as a list
    // of one.
    const attachments = (given.length || !asked.media ? given : [asked]).map(attachment);
    check(attachments.length > ATTACH_MAX && `até ${ATTACH_MAX} mídias por publicação`);
    check(!body && !attachments.length && !asked.poll && !asked.repost_of && 'escreva algo ou escolha uma foto');
    // The first attachment is also copied to the top level of the post. Without any, `media` is
    // undefined and spreading it adds nothing.
    const media = attachments[0] && { ...attachments[0], attachments };
    if (!isRecord(asked.poll)) return { ...media };
    // Blank options go before `pollError` judges the list: [' sim ', '', 'não'] becomes ['sim',
    // 'não'].
    const options = texts(asked.poll.options).flatMap((option) => option.trim() || []);
    const hours = number(asked.poll.hours, 24);
    check(pollError(options) || ((hours < 1 || hours > POLL_HOURS_MAX) && 'a enquete dura de 1 hora a 7 dias'));
    return { ...media, poll: { options, closes: now + hours * HOUR } };
  },

  story(asked, body, now) {
    const { overlays: given, replies, bg: background } = record(asked.story);
    const media = asked.media ? attachment(asked) : undefined;
    const overlays = list(given).map(sticker);
    const bg = oneOf(STORY_BACKGROUNDS, background, undefined);
    check(storyError({ body, media: media?.media, story: { overlays, bg } }, now));
    // Two stickers with the id 'a' make a set of one, which is less than two.
    check(new Set(overlays.map(({ id }) => id)).size < overlays.length && 'figurinhas repetidas');
    const story = { overlays: cleanOverlays(overlays), replies: replies !== false, bg };
    return { ...media, story, expires: now + DAY };
  },

  note(asked, body, now) {
    const activity = NOTE_ACTIVITIES.find(({ id }) => id === record(asked.note).activity)?.id;
    const hours = number(asked.hours, 24);
    check(noteError(body, activity));
    check(!NOTE_EXPIRY.some((choice) => choice.hours === hours) && 'o status dura 1, 4, 8 ou 24 horas');
    const music = shortText(record(asked.note).music, 80) || undefined;
    return { note: { activity, music }, expires: now + hours * HOUR };
  },

  live(asked, body, now) {
    const { chat, requests, record: recorded, guests: named, cover } = record(asked.live_opts);
    // Repeated names collapse here, before `liveError` sees the guests.
    const guests = [...new Set(texts(named).map((guest) => shortText(guest, 255)))];
    const starts = asked.starts === undefined ? undefined : number(asked.starts);
    check(liveError({ body, guests, starts }, now));
    // Chat and requests are on unless switched off with false; recording takes an explicit true.
    const live_opts = {
      chat: chat !== false,
      requests: requests !== false,
      record: recorded === true,
      guests,
      cover: cover ? mxc(cover) : undefined,
    };
    // `ended` has to be false rather than missing, since the feed recognises an unfinished live by
    // `ended === false`.
    return { live_opts, starts, live: false, ended: false };
  },
};

/** Validates the content of a new post by the app's own rules. Unknown fields of the request are dropped. */
export function readContent(asked: Json, now: number): Content {
  const kind = oneOf(Object.keys(KINDS) as PostKind[], asked.kind, null);
  if (!kind) throw new Refusal(400, 'tipo de publicação desconhecido');
  const body = text(asked.body).trim();
  // Measured after trimming and in UTF-16 units, so an emoji takes two or more of the 2000.
  check(body.length > BODY_MAX && `o texto vai até ${BODY_MAX} letras`);
  return { kind, body, ...KINDS[kind](asked, body, now) };
}
