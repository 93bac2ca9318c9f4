/*
 * Builds and edits the sticker list of a story, and labels its stickers. Adding and removing
 * return a new list and leave the given one untouched. Each addition passes the whole list through
 * `cleanOverlays`, so a sticker that fails there is missing from the result.
 */
import { shortText } from '../base/json';
import { finds } from '../base/strings';
import { hashtags } from './feed';
import type { StoryOverlay } from './posts';
import {
  cleanOverlays,
  countdownLabel,
  STICKER_TEXT_MAX,
  STORY_OVERLAYS_MAX,
  STORY_SLIDER_EMOJIS,
  STORY_UNIQUE_STICKERS,
  storyPollText,
} from './stories';

export const POLL_ANSWER_MAX = 24;

export type StickerType = StoryOverlay['type'];
export type StickerFields = Partial<StoryOverlay>;

/**
 * Counts on across all stories, so two stickers made in the same millisecond get different ids.
 */
let made = 0;

/** A sticker of which a story holds only one takes the place of the old one. A full story stays as it is. */
export function addStoryOverlay(list: StoryOverlay[], type: StickerType, fields: StickerFields): StoryOverlay[] {
  const isUnique = STORY_UNIQUE_STICKERS.some((unique) => unique === type);
  const others = isUnique ? list.filter((overlay) => overlay.type !== type) : list;
  // Checked without the sticker to be replaced, so a full story can still change its poll.
  if (others.length >= STORY_OVERLAYS_MAX) return [...list];
  const id = `m${Date.now().toString(36)}${(made++).toString(36)}`;
  // Steps down by 0.1 and wraps before 0.75: the third sticker lands at 0.5, the sixth at 0.35.
  const y = 0.3 + ((others.length * 0.1) % 0.45);
  // `fields` comes last and may override the place or even the id.
  return cleanOverlays([...others, { id, type, x: 0.5, y, rot: 0, scale: 1, text: '', ...fields }]);
}

export const removeStoryOverlay = (list: StoryOverlay[], id: string): StoryOverlay[] =>
  list.filter((overlay) => overlay.id !== id);

/**
 * Leading signs are reduced to one, so that the tag is found with or without them typed.
 */
export const cleanTag = (typed: string): string => hashtags(`#${typed.trim().replace(/^#+/, '')}`)[0] ?? '';

/**
 * `|| undefined` turns a blank answer into the default one.
 */
export const pollOverlay = (question: string, first: string, second: string): Pick<StoryOverlay, 'text'> => ({
  text: storyPollText(
    shortText(question, STICKER_TEXT_MAX),
    shortText(first, POLL_ANSWER_MAX) || undefined,
    shortText(second, POLL_ANSWER_MAX) || undefined,
  ),
});

export function overlayLabel({ type, text, tag, at = 0, emoji }: StoryOverlay, now = Date.now()): string {
  switch (type) {
    case 'mention':
      return `@${text.replace(/^@/, '')}`;
    case 'hashtag':
      return `#${(tag || text).replace(/^#/, '')}`;
    case 'music':
      return `♫ ${text}`;
    case 'gif':
      return text ? `GIF · ${text}` : 'GIF';
    case 'poll':
      return text.split('\n')[0]!;
    case 'question':
      return `? ${text}`;
    case 'countdown':
      return `⏳ ${text} · ${countdownLabel(at, now)}`;
    case 'slider':
      return `${emoji || STORY_SLIDER_EMOJIS[0]} ${text || 'Controle'}`;
    default:
      return text;
  }
}

/** Whom the search of the mention tool shows. */
export function peopleToMention<Person extends { id: string; name: string }>(people: Person[], typed: string) {
  return people.filter(({ id, name }) => finds(typed, name, id)).slice(0, 12);
}
