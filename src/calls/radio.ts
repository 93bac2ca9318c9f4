// Dormant: a channel's radio. No screen shows or sets it yet; only the timeline tells of changes.

import { record, shortText, text } from '../base/json';
import { counted, letters, squeeze } from '../base/strings';

/** Room state: the audio stream of a channel. An empty content switches the radio off. */
export interface RadioState {
  /** The Icecast mount, "/name". */
  mount: string;
  /**
   * Not empty in a state built by the functions below: both put the default name in place of a
   * blank one.
   */
  name: string;
  /** Who is on the air. */
  dj?: string;
}

export const RADIO_EVENT = 'net.brevantis.radio';
/**
 * Holds for the radio's name and for the presenter's. The error texts of the form spell the number
 * out, so they must change with it.
 */
export const RADIO_NAME_MAX = 60;
export const RADIO_REQUEST_MAX = 120;
export const RADIO_PENDING_PER_PERSON = 3;
export const RADIO_HEARTBEAT_MS = 30_000;

const DEFAULT_NAME = 'Rádio do canal';

/**
 * Takes one slash and then 1 to 63 ASCII letters, digits, underscores, dots or hyphens. The
 * pattern alone would let "/a..b" through, hence the second test.
 */
export const isRadioMount = (mount: string): boolean => /^\/[\w.-]{1,63}$/.test(mount) && !mount.includes('..');

/**
 * Takes content of any shape. Without a valid mount the answer is null, which `radioChangeText`
 * reads as a radio that is off, so `{}` and a malformed mount count alike.
 */
export const parseRadioState = (content: unknown): RadioState | null => {
  const stored = record(content);
  const mount = text(stored.mount);
  if (!isRadioMount(mount)) return null;
  const dj = shortText(stored.dj, RADIO_NAME_MAX);
  // Spreading an empty string adds nothing, so `dj` is left out when there is no presenter. Two
  // states without one then both give undefined and compare as equal.
  return { mount, name: shortText(stored.name, RADIO_NAME_MAX) || DEFAULT_NAME, ...(dj && { dj }) };
};

/**
 * Where the parser gives null, this says what to correct. The checks run in the order mount, name,
 * presenter, and the first that fails is the one reported.
 */
export const radioSourceFrom = (form: {
  mount: string;
  name?: string;
  dj?: string;
}): RadioState | { error: string } => {
  const typed = form.mount.trim();
  if (!typed) return { error: 'diga o mount da rádio no Icecast, ex.: /canal.mp3' };
  // A forgotten slash is added before the check, so "canal.mp3" becomes "/canal.mp3".
  const mount = typed.startsWith('/') ? typed : `/${typed}`;
  if (!isRadioMount(mount)) return { error: 'mount inválido: use só letras, números, - _ . (ex.: /canal.mp3)' };
  const name = form.name?.trim() ?? '';
  if (name.length > RADIO_NAME_MAX) return { error: 'nome da rádio: até 60 letras' };
  const dj = form.dj?.trim() ?? '';
  if (dj.length > RADIO_NAME_MAX) return { error: 'nome de quem está no ar: até 60 letras' };
  return { mount, name: name || DEFAULT_NAME, ...(dj && { dj }) };
};

/**
 * Squeezes before it measures, so stray spaces and line breaks neither count towards the limit nor
 * reach the title.
 */
export const radioRequestCheck = (typed: string): { title: string } | { error: string } => {
  const title = squeeze(typed);
  if (!title) return { error: 'diga a música, ex.: Artista - Música' };
  return letters(title) > RADIO_REQUEST_MAX ? { error: 'pedido: até 120 letras' } : { title };
};

/**
 * Stops at 0 even if somebody has more requests pending than the limit allows.
 */
export const radioRequestsLeft = (pending: { user: string }[], userId: string): number =>
  Math.max(0, RADIO_PENDING_PER_PERSON - pending.filter((request) => request.user === userId).length);

/**
 * Blank parts are dropped before the join, so the dash appears only between two real parts: a
 * blank artist with "Música " gives "Música".
 */
export const radioNowText = (now?: { title: string; artist: string } | null): string =>
  now
    ? [now.artist, now.title]
        .map((part) => part.trim())
        .filter(Boolean)
        .join(' — ')
    : '';

export const radioListenersText = (count: number): string => counted(count, 'ouvinte');

export const radioPlayedText = (title: string, requester: string): string =>
  `♪ tocou: ${title} (pedida por ${requester})`;

/** What the timeline says of a change of the radio, null when it says nothing. */
export const radioChangeText = (previous: unknown, next: unknown): string | null => {
  const before = parseRadioState(previous);
  const after = parseRadioState(next);
  // With no radio before either, `before` is null and so is the answer: nothing changed.
  if (!after) return before && 'desligou a rádio do canal.';
  if (!before) return `ligou a rádio do canal: ${after.name}. Abra a aba TV para ouvir.`;
  // Tested ahead of the presenter, so a single change gives a single line. Going from "/r" with
  // Ana to "/s" with Bia tells of the new radio and not of Bia.
  if (before.mount !== after.mount || before.name !== after.name) return `trocou a rádio do canal: ${after.name}.`;
  if (before.dj === after.dj) return null;
  return after.dj ? `${after.dj} entrou no ar na rádio.` : 'a rádio ficou sem apresentador.';
};
