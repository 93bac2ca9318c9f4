/*
 * Pins the rules for stories, notes, lives, live chat lines and stored drafts at their exact
 * limits. Most cases are tables of input and expected text, where an empty string means that
 * nothing is wrong. `sticker` and `many` build the stickers, and a fixed `NOW` is handed to the
 * checks that depend on the time, so that their results do not move with the clock.
 */
import { expect, test } from 'vitest';
import { liveChatDecode, liveChatEncode } from '../calls/liveChat';
import type { StoryOverlay } from './posts';
import { clearDraft, loadDraft, saveDraft } from './storedDraft';
import {
  bgColor,
  cleanOverlays,
  countdownLabel,
  liveError,
  noteError,
  noteText,
  STORY_BACKGROUNDS,
  storyAnswerError,
  storyError,
  storyMentions,
  storyPollOptions,
} from './stories';
import { addStoryOverlay, cleanTag, overlayLabel, peopleToMention, pollOverlay } from './storyOverlays';

const [MINUTE, HOUR, DAY] = [60_000, 3_600_000, 86_400_000];
const NOW = 1_800_000_000_000;

/**
 * The id is the type, so stickers of one type share an id here. `more` is spread last and
 * overrides any default.
 */
const sticker = (type: StoryOverlay['type'], more: Partial<StoryOverlay> = {}): StoryOverlay => ({
  ...{ id: type, type, x: 0.5, y: 0.5, rot: 0, scale: 1, text: 'oi' },
  ...more,
});
const many = (count: number, type: StoryOverlay['type'] = 'music') =>
  Array.from({ length: count }, () => sticker(type));

// The rows also pin the order of the checks. 31 polls fail by the total before the rule of one
// poll, two polls are told before a blank question, and a doubled question before a doubled
// slider. The last row passes at both limits: 1 + 29 stickers, ending in exactly 365 days.
test.each<[StoryOverlay[], string]>([
  [[], 'o story precisa de foto, vídeo ou texto'],
  [many(31, 'poll'), 'até 30 itens no story'],
  [[sticker('question', { text: ' ' }), ...many(2, 'poll')], 'uma enquete por story'],
  [[...many(2, 'slider'), ...many(2, 'question')], 'uma figurinha de pergunta por story'],
  [[sticker('question', { text: ' ' })], 'escreva a pergunta da caixa de perguntas'],
  [[sticker('countdown', { text: '' })], 'dê um título para a contagem regressiva'],
  [[sticker('countdown', { at: NOW })], 'a contagem regressiva precisa terminar no futuro'],
  [[sticker('countdown', { at: NOW + 365 * DAY + 1 })], 'a contagem regressiva vai até 1 ano à frente'],
  [[sticker('countdown', { at: NOW + 365 * DAY }), ...many(29)], ''],
])('a story is judged by its stickers, %#', (overlays, error) => {
  // The blank body shows that spaces do not count as content, so the first row fails.
  expect(storyError({ body: ' ', story: { overlays } }, NOW)).toBe(error);
});

// An emoji counts as one letter though it takes two UTF-16 units: 60 of them pass and 61 do not.
// An unknown activity adds no emoji. The limits of 5 minutes and 30 days are themselves allowed,
// while a start of 0 is a time in the past, not a missing one.
test.each([
  [noteError(' '), 'escreva o status ou escolha uma atividade'],
  [noteError('', 'jogando'), ''],
  [noteError('😀'.repeat(60)), ''],
  [noteError('😀'.repeat(61)), 'status: até 60 letras'],
  [noteText({ body: '', note: { activity: 'comendo' } }), '🍕'],
  [noteText({ body: 'oi', note: { activity: 'voando', music: 'Asa branca' } }), 'oi ♫ Asa branca'],
  [storyAnswerError('a'.repeat(201)), 'resposta: até 200 letras'],
  [liveError({ body: ' ', guests: [] }), 'dê um título para a live'],
  [liveError({ body: '😀'.repeat(120), guests: [], starts: NOW + 5 * MINUTE }, NOW), ''],
  [liveError({ body: 'a', guests: [], starts: NOW + 30 * DAY }, NOW), ''],
  [liveError({ body: 'a', guests: [], starts: 0 }, NOW), 'agende de 5 minutos a 30 dias à frente'],
  [liveError({ body: 'a', guests: [1, 2, 3, 4] }), 'até 3 convidados na tela'],
  [bgColor(STORY_BACKGROUNDS[1]), '#ce1750'],
  [bgColor('red'), '#111111'],
])('notes, answers, lives and backgrounds, %#', (found, wanted) => expect(found).toBe(wanted));

// Anything under a minute reads as one minute. Once there are days, the minutes are dropped, even
// when there are no hours to show.
test.each([
  [0, 'acabou'],
  [59_000, '1 min'],
  [2 * HOUR, '2 h'],
  [2 * HOUR + MINUTE, '2 h 1 min'],
  [DAY + 30 * MINUTE, '1 d'],
  [DAY + 2 * HOUR + 5 * MINUTE, '1 d 2 h'],
])('%i ms before its end a countdown reads %s', (left, label) => expect(countdownLabel(NOW + left, NOW)).toBe(label));

test('cleaning brings stickers onto the screen and drops GIFs from elsewhere', () => {
  const cleaned = cleanOverlays([
    sticker('mention', { x: -3, y: 9, rot: Number.NaN, scale: 10, media: 'mxc://a/b', text: 'a'.repeat(99) }),
    sticker('gif', { media: 'https://example.org/a.gif' }),
    sticker('gif', { media: 'mxc://a/b', w: 5000 }),
    sticker('slider', { emoji: '🔥😂😮' }),
  ]);
  // NaN ends at the lower bound, -180, and so does the missing height of the GIF, at 1. The
  // mention loses its `media`, which only a GIF keeps.
  expect(cleaned).toEqual([
    sticker('mention', { x: 0, y: 1, rot: -180, scale: 3, text: 'a'.repeat(80) }),
    sticker('gif', { media: 'mxc://a/b', w: 4096, h: 1 }),
    sticker('slider', { emoji: '🔥😂' }),
  ]);
  expect(cleanOverlays(many(31))).toHaveLength(30);
});

test('a poll with a long question keeps both answers', () => {
  // Each input is one letter over its limit, and the second answer also starts with a space that
  // must go.
  const [q, a] = ['q'.repeat(80), 'a'.repeat(24)];
  expect(pollOverlay(`${q}q`, `${a}a`, ` ${a}a`).text).toBe(`${q}\n${a}\n${a}`);
  // The sticker has 80 letters in all, so the question shrinks to make room for the answers. The
  // blank second answer becomes 'Não'.
  const overlays = addStoryOverlay([], 'poll', pollOverlay('q'.repeat(80), 'Primeira', ' '));
  expect(overlays[0]!.text).toHaveLength(80);
  expect(storyPollOptions({ overlays })).toEqual(['Primeira', 'Não']);
});

test('a full story takes no further sticker, but still changes its poll', () => {
  // 30 stickers, the most a story holds.
  const full = [sticker('poll'), ...many(29)];
  expect(addStoryOverlay(full, 'hashtag', { text: 'mais' })).toEqual(full);
  // The old poll is taken out first, which leaves 29, and the new one goes to the end.
  const changed = addStoryOverlay(full, 'poll', pollOverlay('Nova?', '', ''));
  expect(changed.map((overlay) => overlayLabel(overlay))).toEqual([...Array(29).fill('♫ oi'), 'Nova?']);
});

test('new stickers spread over the story, and each person is marked once', () => {
  const users = ['@a:x', '@b:x', '@a:x', '@c:x', '@c:x', '@c:x'];
  const overlays = users.reduce<StoryOverlay[]>((list, user) => addStoryOverlay(list, 'mention', { user }), []);
  // The sixth sticker wraps round: 5 × 0.1 is 0.5, which leaves 0.05 over 0.45, so it sits at
  // 0.35.
  expect(overlays.map(({ y }) => y.toFixed(2))).toEqual(['0.30', '0.40', '0.50', '0.60', '0.70', '0.35']);
  // All six are made within moments, so the ids may not rest on the clock alone.
  expect(new Set(overlays.map(({ id }) => id)).size).toBe(6);
  expect(storyMentions({ overlays })).toEqual(['@a:x', '@b:x', '@c:x']);
});

// The tag ends at the space and is lowercased. One letter is too short and 51 are too many.
test.each([
  [' ##Ação boa', 'ação'],
  ['a', ''],
  ['a'.repeat(51), ''],
])('the tag of "%s" is "%s"', (typed, tag) => expect(cleanTag(typed)).toBe(tag));

test('the mention tool finds twelve people by name or id', () => {
  const people = Array.from({ length: 14 }, (_, n) => ({ id: `@lia${n}:x`, name: n ? 'Outra' : 'Zé' }));
  expect(peopleToMention(people, ' @LIA')).toHaveLength(12);
  expect(peopleToMention(people, '@zé')).toEqual([people[0]]);
});

test('a line of a live chat arrives cut to size, and nonsense does not arrive', () => {
  const sent = { id: '1', name: 'n'.repeat(70), text: 'ã'.repeat(600), at: 7 };
  // `from` is not in the encoded line; it is the id given to the decoder.
  expect(liveChatDecode('@a:x', liveChatEncode(sent))).toEqual({
    ...{ id: '1', from: '@a:x', at: 7 },
    ...{ name: 'n'.repeat(64), text: 'ã'.repeat(500) },
  });
  const decode = (json: string) => liveChatDecode('@a:x', new TextEncoder().encode(json), NOW);
  // A missing name falls back to the sender's id, and a time that is no number to `now`.
  expect(decode('{"id":"1","text":"oi","at":"logo"}')).toMatchObject({ name: '@a:x', at: NOW });
  for (const json of ['{"id":1,"text":"oi"}', '{"id":"1","text":" "}', 'null', '{']) expect(decode(json)).toBeNull();
});

test('a stored draft lasts a week', () => {
  const texts = new Map<string, string>();
  // The map's methods are bound because they would otherwise run with `store` as `this` and throw.
  const store = {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: texts.set.bind(texts),
    removeItem: texts.delete.bind(texts),
  };
  saveDraft(store, { body: 'oi' }, NOW);
  expect(loadDraft(store, NOW + 7 * DAY - 1)).toEqual({ body: 'oi', saved: NOW });
  // At exactly seven days the draft has expired; a millisecond earlier it still loads.
  expect(loadDraft(store, NOW + 7 * DAY)).toBeNull();
  clearDraft(store);
  expect(loadDraft(store, NOW)).toBeNull();
});
