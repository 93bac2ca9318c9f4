/*
 * Checks the whole way of a TV source: from a typed link to a kind and id, on to the player's
 * address, the stored room state, and the texts about both. Valid ids of the three kinds are
 * shared by all the cases, and most expectations are built from them. Time is passed in as a fixed
 * moment, so limits such as two hours after a start can be tested to the millisecond. Errors are
 * compared as the Portuguese sentences that a person would read.
 */
import { expect, it } from 'vitest';
import {
  parseTvState,
  slowBadge,
  type TvForm,
  type TvState,
  tvAgoText,
  tvChangeText,
  tvHasReminder,
  tvNextBadge,
  tvNextShown,
  tvReminderAt,
  tvReminderText,
  tvSourceFrom,
} from './tv';
import { parseYouTube, tvEmbedUrl, tvSubscribeUrl } from './youtube';

/**
 * The three ids just satisfy the patterns of their kinds: 11 characters for a video, a known
 * prefix with 10 to 40 more for a playlist, and UC with 22 more for a channel. Changing a length
 * here turns the valid links below into errors.
 */
const VIDEO = 'abcDEF_-123';
const PLAYLIST = `PL${'x'.repeat(16)}`;
const CHANNEL = `UC${'y'.repeat(22)}`;
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/**
 * Noon on 3 March 2026, a Tuesday, since months count from 0. It is local time, as the badges read
 * local hours, so the cases hold in any time zone.
 */
const NOW = new Date(2026, 2, 3, 12).getTime();

const video = { kind: 'video', id: VIDEO };
const playlist = { kind: 'playlist', id: PLAYLIST };
const channel = { kind: 'live_channel', id: CHANNEL };

// A pattern as the second value stands for an expected error, an object for the exact source. The
// row with 'curto' shows the fallback: five characters are no video id, so the list of the same
// link is taken. The host with youtube.com at its front must fail, because hosts are compared
// whole.
it.each([
  [`youtu.be/${VIDEO}?t=9`, video],
  [`https://www.youtube.com/watch?v=${VIDEO}&list=${PLAYLIST}`, video],
  [`HTTPS://M.YouTube.com/watch?v=curto&list=${PLAYLIST}`, playlist],
  [`youtube.com/live/${VIDEO}`, video],
  [`https://www.youtube-nocookie.com/embed/videoseries?list=${PLAYLIST}`, playlist],
  [`youtube.com/embed/live_stream?channel=${CHANNEL}`, channel],
  [`youtube.com/channel/${CHANNEL}/live`, channel],
  [`youtube.com/playlist?list=${PLAYLIST}`, playlist],
  ['youtube.com/embed/videoseries', /não achei o vídeo/],
  ['youtube.com/playlist?list=PLx', /id de playlist inválido/],
  ['youtube.com/channel/abc', /id de canal inválido/],
  ['youtube.com/embed/live_stream', /sem o id do canal/],
  ['youtube.com/@canal/live', /^link com @apelido não abre .*\(youtube\.com\/live\/…\)/],
  ['youtube.com', /não achei o vídeo/],
  [`youtube.com.exemplo.com/watch?v=${VIDEO}`, /só links do YouTube/],
  [`ftp://youtube.com/watch?v=${VIDEO}`, /só links do YouTube/],
  ['https://', /não parece do YouTube/],
  ['  ', /^cole o link/],
])('reads the link %s', (link, source) => {
  expect(parseYouTube(link)).toEqual(source instanceof RegExp ? { error: expect.stringMatching(source) } : source);
});

it('builds the address of the player only from valid ids', () => {
  expect(tvEmbedUrl(video, { mute: true, autoplay: true })).toBe(
    `https://www.youtube-nocookie.com/embed/${VIDEO}?rel=0&playsinline=1&modestbranding=1&autoplay=1&mute=1`,
  );
  // The pattern ends right after the id, so the channel has to be the last parameter.
  expect(tvEmbedUrl(channel)).toMatch(new RegExp(`/embed/live_stream\\?.*&channel=${CHANNEL}$`));
  expect(tvEmbedUrl({ kind: 'video', id: '../../evil' })).toBe('');
  // An inherited property name must not pass as a kind.
  expect(tvEmbedUrl({ kind: 'constructor', id: VIDEO })).toBe('');
});

const state = (fields: Partial<TvState> = {}): TvState => {
  return { provider: 'youtube', kind: 'video', id: VIDEO, url: `youtu.be/${VIDEO}`, ...fields };
};

it('cuts stored texts and finds the channel to subscribe to', () => {
  // Everything here needs mending: the title is too long, the url is missing, and the start of the
  // next live is a text instead of a number. The url is then rebuilt from the source, and the next
  // live is dropped without rejecting the rest.
  const stored = { provider: 'youtube', ...channel, title: ` ${'t'.repeat(150)}`, next: { title: 'x', at: '9' } };
  const parsed = parseTvState(stored)!;
  expect(parsed.title).toHaveLength(120);
  expect(parsed).toMatchObject({ url: `https://www.youtube.com/channel/${CHANNEL}/live`, channel_id: CHANNEL });
  expect(parsed.next).toBeUndefined();
  expect(tvSubscribeUrl(parsed)).toBe(`https://www.youtube.com/channel/${CHANNEL}?sub_confirmation=1`);
  expect(tvSubscribeUrl(state())).toBe('');
});

const next = { title: 'Final', at: NOW + HOUR };

// A text as the third value is the expected error, an object the fields expected besides the
// video. The two rows around one minute mark the tolerance: 30 seconds late is accepted, one
// minute and a millisecond is not. 367 days is just past the limit of 366.
it.each<[string, Partial<TvForm>, string | Partial<TvState>]>([
  [
    'a whole form',
    { title: ' Jogo ', channelUrl: `youtube.com/channel/${CHANNEL}`, next },
    { title: 'Jogo', channel_id: CHANNEL, next },
  ],
  [
    'a channel link that names no channel',
    { channelUrl: 'youtube.com/@canal' },
    'link do canal do YouTube: use o endereço com /channel/UC…',
  ],
  ['a long title', { title: 'a'.repeat(121) }, 'título: até 120 letras'],
  ['a next live without a title', { next: { title: ' ', at: NOW } }, 'dê um título para a próxima live'],
  ['a next live half a minute ago', { next: { title: 'x', at: NOW - MINUTE / 2 } }, {}],
  ['a next live in the past', { next: { title: 'x', at: NOW - MINUTE - 1 } }, 'o horário da próxima live já passou'],
  [
    'a next live too far away',
    { next: { title: 'x', at: NOW + 367 * 24 * HOUR } },
    'a próxima live pode ser marcada até um ano para frente',
  ],
])('checks %s', (_, form, result) => {
  // The form is spread last, so a row could bring its own url.
  const built = tvSourceFrom({ url: `youtu.be/${VIDEO}`, ...form }, NOW);
  if (typeof result === 'string') expect(built).toEqual({ error: result });
  else expect(built).toMatchObject({ ...video, ...result });
});

it('announces the next live until two hours after its start, and reminds ten minutes before', () => {
  // Builds a state whose next live began the given time ago. Exactly two hours already counts as
  // over.
  const startedAgo = (ms: number) => tvNextShown(state({ next: { title: 'x', at: NOW - ms } }), NOW);
  expect(startedAgo(2 * HOUR - 1)).not.toBeNull();
  expect(startedAgo(2 * HOUR)).toBeNull();
  const reminder = (ms: number) => tvReminderAt({ title: 'x', at: NOW + ms }, NOW);
  // A live that starts now gets no reminder. For one in 3 minutes the moment ten minutes before
  // has passed, so the reminder comes 5 seconds from now; for one in 120 minutes it comes after
  // 110.
  expect([reminder(0), reminder(3 * MINUTE), reminder(2 * HOUR)]).toEqual([null, NOW + 5000, NOW + 110 * MINUTE]);
});

// Saturday is 4 days ahead and goes by its weekday. The 10th is 7 days ahead, again a Tuesday, so
// a weekday would be ambiguous and the date is used. A day that has passed shows its date as well.
it.each([
  [new Date(2026, 2, 3, 20, 30), { day: 'HOJE', time: '20h30' }],
  [new Date(2026, 2, 4, 9, 5), { day: 'AMANHÃ', time: '9h05' }],
  [new Date(2026, 2, 7, 20), { day: 'SÁB', time: '20h' }],
  [new Date(2026, 2, 10, 0), { day: '10/03', time: '0h' }],
  [new Date(2026, 2, 2, 20), { day: '02/03', time: '20h' }],
])('marks the live of %s', (at, badge) => {
  expect(tvNextBadge(at.getTime(), NOW)).toEqual(badge);
});

it('says how long ago something was', () => {
  // The days sit at the edges of each unit, and parts are rounded down: 13 days are 1 week, 59
  // days 1 month, 364 days 12 months and 800 days 2 years.
  const texts = [0, 1, 6, 13, 29, 59, 364, 365, 800].map((days) => tvAgoText(NOW - days * 24 * HOUR, NOW));
  expect(texts).toEqual([
    'hoje',
    'ontem',
    'há 6 dias',
    'há 1 semana',
    'há 4 semanas',
    'há 1 mês',
    'há 12 meses',
    'há 1 ano',
    'há 2 anos',
  ]);
});

// Contents go in as unknown, the way room state arrives. In the row 'still off' the new content
// has a provider but no source, so it counts as off on both sides and nothing is told.
it.each<[string, unknown, unknown, string | null]>([
  ['on', {}, state({ title: 'Jogo' }), 'ligou a TV do canal: Jogo. Abra a aba TV para assistir.'],
  ['off', state(), {}, 'desligou a TV do canal.'],
  ['still off', {}, { provider: 'youtube' }, null],
  ['another video', state(), state({ id: '00000000000' }), 'trocou o que passa na TV do canal.'],
  ['a next live', state(), state({ next }), 'marcou a próxima live: Final.'],
  ['no next live any more', state({ next }), state(), null],
  ['only the channel name', state(), state({ channel_name: 'Canal' }), null],
])('tells the timeline: %s', (_, before, after, text) => {
  expect(tvChangeText(before, after)).toBe(text);
});

it('finds a reminder of the next live only in its own channel', () => {
  // The cast lets the start time be left out, since the reminder's text uses the title alone.
  const next = { title: 'Sarau' } as never;
  const reminders = [{ room_id: '!a', text: tvReminderText(next, '#tv') }];
  expect(['!a', '!b'].map((room) => tvHasReminder(reminders, room, next, '#tv'))).toEqual([true, false]);
});

it('shows the slow mode only while it is on', () =>
  expect([0, 5].map(slowBadge)).toEqual(['', 'modo lento: 5 s entre mensagens']));
