/*
 * Turns one draft, filled in for every mode, into the post of each mode, and checks the rules
 * around it: audience, media limits, text length and error messages. Cases spread a few fields
 * over a base draft and compare what the functions of `./draft` return. Those functions build new
 * drafts rather than change the one they get, so the tests can share `FULL`.
 */
import { expect, test } from 'vitest';
import { CRIAR_MODOS, modoVizinho } from './createModes';
import {
  audienceOf,
  type ComposeMedia,
  type Draft,
  draftError,
  excessOf,
  newDraft,
  newPost,
  nothingToPublish,
  uploadsOf,
  withItem,
  withModo,
} from './draft';
import { STORY_BACKGROUNDS } from './stories';

const item = (id: string): ComposeMedia => ({ id, orig: { blob: new Blob() }, blob: new Blob(), uri: id, image: true });
/**
 * Mode "status" without `video` gives `modo` "post", so a case that names no mode tests a post.
 */
const draft = (fields: Partial<Draft>): Draft => ({ ...newDraft({ mode: 'status' }), ...fields });
const ids = ({ media }: Draft) => media.map(({ id }) => id).join('');
const file = (id: string) => ({ media: `mxc://x/${id}`, media_type: 'image/png' });

/** A fixture in which something was chosen for every mode. */
const FULL = draft({
  text: ' oi ',
  channel: '!c',
  media: [...'abcd'].map(item),
  poll: [' sim ', '', 'não'],
  activity: 'jogando',
  hours: 4,
  cover: item('capa'),
  starts: 99,
});
const LIVE = { chat: true, requests: true, record: false, guests: [] };
const POLL = { options: ['sim', 'não'], hours: 24 };

// The expected polls lack the fixture's blank option and the spaces around " sim ". A video keeps
// only the first of the four items, since its limit is 1.
test.each<[Partial<Draft>, object]>([
  [{ modo: 'post' }, { kind: 'status', room_id: '!c', attachments: [...'abcd'].map(file), poll: POLL }],
  [
    { modo: 'video', poll: undefined, channel: undefined },
    { kind: 'status', audience: 'friends', attachments: [file('a')] },
  ],
  [{ modo: 'story' }, { kind: 'story', room_id: '!c', ...file('a'), story: { overlays: [], replies: true } }],
  [
    { modo: 'story', media: [] },
    { kind: 'story', room_id: '!c', story: { overlays: [], replies: true, bg: STORY_BACKGROUNDS[0] } },
  ],
  [{ modo: 'note' }, { kind: 'note', audience: 'friends', note: { activity: 'jogando' }, hours: 4 }],
  [{ modo: 'live' }, { kind: 'live', room_id: '!c', live_opts: { ...LIVE, cover: 'mxc://x/capa' } }],
  [
    { modo: 'live', scheduled: true, cover: undefined },
    { kind: 'live', room_id: '!c', live_opts: LIVE, starts: 99 },
  ],
])('only what belongs to the mode is published: %o', (fields, post) => {
  const made = { ...FULL, ...fields };
  // Stands in for the upload: `newPost` expects the results in the order that `uploadsOf` gave.
  const uploaded = uploadsOf(made).map(({ id }) => file(id));
  expect(newPost(made, 'friends', uploaded)).toEqual({ body: 'oi', ...post });
});

// An audience chosen in the draft wins over the account's default, and "friends" is the fallback.
// A video is published as a status, so it takes that default; a note ignores the defaults.
test('nothing is public unless the account or its owner says so', () => {
  const open = { status: 'public', story: 'public' } as const;
  expect(audienceOf(draft({}))).toBe('friends');
  expect(audienceOf(draft({ modo: 'video' }), open)).toBe('public');
  expect(audienceOf(draft({ modo: 'note' }), open)).toBe('friends');
  expect(audienceOf(draft({ audience: 'close_friends' }), open)).toBe('close_friends');
});

test('a further photo takes the last place, and only stories and lives keep the media of another mode', () => {
  expect(ids(withItem(FULL, item('e')))).toBe('abce');
  expect(ids(withItem({ ...FULL, media: [item('a')] }, item('e')))).toBe('ae');
  // A story holds one item, so the new one replaces all four that the mode change had kept.
  expect(ids(withItem(withModo(FULL, 'story'), item('e')))).toBe('e');
  expect(CRIAR_MODOS.map(({ k }) => ids(withModo(FULL, k)))).toEqual(['', 'abcd', '', '', 'abcd']);
  // Choosing the current mode again still goes back to the start and empties a post's media.
  expect(withModo({ ...FULL, stage: 'compor' }, 'post').stage).toBe('captura');
  // An unknown mode has index -1, so one step to the right lands on 0, the first mode.
  expect([modoVizinho('live', 1), modoVizinho('post', -1), modoVizinho('?', 1)]).toEqual(['live', 'post', 'post']);
});

test('the length of a text is that of its UTF-16 units', () => {
  // The cake takes two UTF-16 units, so 1001 of them make 2002: 2 over a post's 2000 and 1702 over
  // a story's 300.
  const text = '🍰'.repeat(1001);
  expect(excessOf(draft({ text }))).toBe('Longo demais: 2 letras a mais.');
  expect(excessOf(draft({ text, modo: 'story' }))).toBe('Longo demais: 1702 letras a mais.');
});

// Being empty and being wrong are separate answers. A video's text doesn't replace its media, nor
// a live's media its title. A poll with blank options counts as content, yet fails its own check.
// A scheduled live without a time is checked as if it started at 0, which is long past.
test.each<[Partial<Draft>, boolean, string]>([
  [{ modo: 'video', text: 'oi' }, true, ''],
  [{ modo: 'live', media: [item('a')] }, true, 'dê um título para a live'],
  [{ modo: 'live', text: 'oi', scheduled: true }, false, 'agende de 5 minutos a 30 dias à frente'],
  [{ modo: 'note', activity: 'comendo' }, false, ''],
  [{ poll: ['', ''] }, false, 'a enquete precisa de pelo menos 2 opções'],
  [{ modo: 'story', poll: ['', ''] }, false, ''],
])('%o: nothing to publish %s, "%s"', (fields, isEmpty, error) => {
  expect([nothingToPublish(draft(fields)), draftError(draft(fields))]).toEqual([isEmpty, error]);
});
