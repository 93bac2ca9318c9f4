import { typedNumber } from '../base/numbers';
import { cut, slugOf, tooLong, units } from '../base/strings';
import type { LinkPick } from '../irc/channelLinks';
import type { ModeChange } from '../text/modeTable';
import { normalizeChannel } from '../text/nick';
import { MIN_AGE_CHOICES } from './settings';

/** The mode flags of a new channel. `V` is inverted: it means calls without video, which as a mode is written -V. */
export type CreationFlags = Record<'m' | 't' | 'c' | 'M' | 'C' | 'V' | 'N', boolean>;

/** What a channel has beside its chat. */
export type CreationContents = Record<'events' | 'forum' | 'voice', boolean>;

/** Who enters: everybody, those with the password, or invited people. */
export type EntryMode = 'open' | 'key' | 'invite';

export const DEFAULT_CREATION_FLAGS: CreationFlags = {
  m: false,
  t: true,
  c: false,
  M: false,
  C: false,
  V: false,
  N: true,
};

export const DEFAULT_CREATION_CONTENTS: CreationContents = { events: true, forum: true, voice: false };

export interface ChannelKind {
  id: string;
  label: string;
  text: string;
  /** Only the flags that the kind decides. */
  flags: Partial<CreationFlags>;
  contents: CreationContents;
}

const TEXT_KIND: ChannelKind = {
  id: 'texto',
  label: 'Texto',
  text: 'Conversa aberta, com eventos e fórum (chamadas e voz desligadas)',
  flags: { m: false, N: true },
  contents: DEFAULT_CREATION_CONTENTS,
};

export const CHANNEL_KINDS: readonly ChannelKind[] = [
  TEXT_KIND,
  {
    id: 'voz',
    label: 'Voz',
    text: 'Sessões de voz e chamadas em destaque',
    flags: { m: false, N: false },
    contents: { events: true, forum: false, voice: true },
  },
  {
    id: 'anuncios',
    label: 'Anúncios',
    text: 'Só a equipe fala (+m); todo mundo lê',
    flags: { m: true, t: true, N: true },
    contents: { events: true, forum: false, voice: false },
  },
  {
    id: 'forum',
    label: 'Fórum',
    text: 'Tópicos organizados que não se perdem no chat',
    flags: { m: false, N: true },
    contents: { events: true, forum: true, voice: false },
  },
];

const AGE_HINTS = new Map([
  [13, 'Idade mínima da plataforma'],
  [18, 'Só maiores de idade'],
]);

export const CHANNEL_AGES = MIN_AGE_CHOICES.map((age) => ({ ...age, hint: AGE_HINTS.get(age.v) ?? '' }));

/** Flags that the kind doesn't set keep the user's choice; the contents are reset to the kind's defaults. */
export const applyChannelKind = (
  kindId: string,
  flags: CreationFlags,
): { flags: CreationFlags; contents: CreationContents } => {
  const kind = CHANNEL_KINDS.find(({ id }) => id === kindId) ?? TEXT_KIND;
  return { flags: { ...flags, ...kind.flags }, contents: { ...kind.contents } };
};

/** Mutually exclusive flags: what each one switches off when it is switched on. */
const EXCLUDES: Partial<Record<keyof CreationFlags, Partial<CreationFlags>>> = {
  C: { V: false },
  V: { C: false },
  N: { C: false, V: false },
};

/** Without calls (`N`) the flags about their video are locked. */
export const toggleCreationFlag = (flags: CreationFlags, letter: keyof CreationFlags): CreationFlags => {
  if (flags.N && (letter === 'C' || letter === 'V')) return flags;
  return { ...flags, [letter]: !flags[letter], ...(!flags[letter] && EXCLUDES[letter]) };
};

export const creationListed = (listed: boolean, entry: EntryMode): boolean => listed && entry !== 'invite';

/** The 8 digits of a Brazilian postal code, as far as they are typed. */
export const cepDigits = (typed: string): string => typed.replace(/[^0-9]/g, '').slice(0, 8);

export const formatCep = (typed: string): string => cepDigits(typed).replace(/^(\d{5})(\d)/, '$1-$2');

export const validCep = (typed: string): boolean => cepDigits(typed).length === 8 && /^[\d\s.-]*$/.test(typed);

/** All that is typed and chosen for a new channel. */
export interface ChannelForm {
  name: string;
  topic: string;
  kind: string;
  entry: EntryMode;
  key: string;
  minAge: number;
  listed: boolean;
  limit: string;
  flags: CreationFlags;
  contents: CreationContents;
  categories: string;
  cep: string;
  language: string;
  link?: LinkPick;
}

export const blankChannelForm = (): ChannelForm => ({
  name: '',
  topic: '',
  kind: TEXT_KIND.id,
  entry: 'open',
  key: '',
  minAge: 13,
  listed: true,
  limit: '',
  flags: DEFAULT_CREATION_FLAGS,
  contents: TEXT_KIND.contents,
  categories: '',
  cep: '',
  language: '',
});

export const TOPIC_MAX = 300;

export const topicExcess = (topic: string): string => tooLong(topic, TOPIC_MAX, units);

/** The form's first validation error. */
export const newChannelError = (form: Pick<ChannelForm, 'name' | 'entry' | 'key' | 'cep'>): string | null => {
  if (!normalizeChannel(form.name)) return 'Nome: 3 a 40 letras minúsculas, números ou hífen.';
  if (form.entry === 'key' && !form.key.trim()) return 'Diga a senha do canal.';
  return form.cep && !validCep(form.cep) ? 'CEP: 8 números.' : null;
};

/** The modes to set once the channel exists. */
export const creationModes = ({
  flags,
  limit,
  entry,
  key,
}: {
  flags: CreationFlags;
  limit: string;
  entry: EntryMode;
  key: string;
}): ModeChange[] => {
  const people = Math.floor(typedNumber(limit));
  const changes: [when: boolean, sign: ModeChange['sign'], mode: string, arg?: string][] = [
    [flags.m, '+', 'm'],
    [!flags.t, '-', 't'],
    [flags.c, '+', 'c'],
    [flags.M, '+', 'M'],
    [flags.N, '+', 'N'],
    [flags.C && !flags.N, '+', 'C'],
    [flags.V && !flags.N, '-', 'V'],
    [people > 0 && people < Infinity, '+', 'l', String(people)],
    [entry === 'key' && key !== '', '+', 'k', key],
  ];
  return changes.filter(([when]) => when).map(([, sign, mode, arg]) => (arg ? { sign, mode, arg } : { sign, mode }));
};

export const contentsOff = (contents: CreationContents): (keyof CreationContents)[] =>
  (['forum', 'events', 'voice'] as const).filter((part) => !contents[part]);

const CATEGORIES_MAX = 12;
const CATEGORY_NAME_MAX = 24;

/** Forum categories from a comma-separated text, deduplicated by id, which is the name's slug. */
export const forumCategoriesFrom = (typed: string): { id: string; name: string }[] => {
  const names = new Map<string, string>();
  for (const piece of typed.split(',')) {
    const name = cut(piece.trim(), CATEGORY_NAME_MAX);
    const id = slugOf(name);
    if (id && !names.has(id)) names.set(id, name);
  }
  return [...names].slice(0, CATEGORIES_MAX).map(([id, name]) => ({ id, name }));
};
