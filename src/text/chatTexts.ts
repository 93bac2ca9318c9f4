import { withTurnsClosed } from '../base/strings';
import { modeDef, prefixMode } from './modeTable';

/** What the other person reads when somebody refuses a direct conversation. */
export const DM_REFUSED = 'não aceita conversar no momento';

/** Most people that a group starts with. */
export const MAX_GROUP = 50;
/** Most people in an encrypted channel. */
export const E2EE_CHANNEL_LIMIT = 50;

const inPlace = (place?: string): string => (place ? `no ${place}` : 'na conversa');
const ofPlace = (place?: string): string => (place ? `do ${place}` : 'da conversa');
/** A reason to stand within a sentence. Its bidi marks are closed, so that they don't turn what follows. */
export const because = (reason = ''): string => (reason.trim() ? ` (${withTurnsClosed(reason.trim())})` : '');

interface Membership {
  membership: string;
  prev?: string;
  /** The channel with its "#"; absent in other conversations. */
  place?: string;
  reason?: string;
}

/** The line of a membership change, told of the person whom it concerns. Null when it has none. */
export const membershipText = ({
  membership,
  prev,
  self,
  by,
  place,
  reason,
  prevName = '',
  name = '',
  dm,
}: Membership & {
  /** Whether the person made the change. */
  self: boolean;
  /** The nick of whoever made it. */
  by: string;
  prevName?: string;
  name?: string;
  dm?: boolean;
}): string | null => {
  switch (membership) {
    case 'join': {
      if (prev !== 'join') return `entrou ${inPlace(place)}.`;
      const [before, after] = [prevName.trim(), name.trim()];
      return before && after && before !== after ? `agora se chama ${after}.` : null;
    }
    case 'ban':
      return `foi bloqueado ${inPlace(place)} por ${by}${because(reason)}.`;
    case 'invite':
      return prev === 'invite' ? null : `foi convidado por ${by}.`;
    case 'leave':
      if (prev === 'ban') return `foi liberado ${inPlace(place)} por ${by}.`;
      if (prev === 'invite' && self) return dm ? `${DM_REFUSED}.` : 'recusou o convite.';
      if (prev !== 'join') return null;
      return self
        ? `saiu ${ofPlace(place)}${because(reason)}.`
        : `foi tirado ${ofPlace(place)} por ${by}${because(reason)}.`;
    default:
      return null;
  }
};

/** The same change told of the person who made it; `target` is the nick of the other one. */
export const moderationText = ({
  membership,
  prev,
  target,
  place,
  reason,
}: Membership & { target: string }): string | null => {
  if (membership === 'ban') return `bloqueou ${target} ${inPlace(place)}${because(reason)}.`;
  if (membership === 'invite') return prev === 'invite' ? null : `convidou ${target}.`;
  if (membership !== 'leave') return null;
  if (prev === 'ban') return `liberou ${target} ${inPlace(place)}.`;
  return prev === 'join' ? `tirou ${target} ${ofPlace(place)}${because(reason)}.` : null;
};

export const topicText = (topic: string): string =>
  topic.trim() ? `mudou o tópico para: ${topic.trim()}` : 'limpou o tópico';

export const roleName = (level: number): string =>
  modeDef(prefixMode(level))?.name ?? (level >= 1 ? `nível ${level}` : 'nenhum');

/** Why a moderation command can't be used on somebody, or null. */
export const moderationRefusal = (
  command: string,
  myLevel: number,
  targetLevel: number,
  neededLevel: number,
  targetName: string,
): string | null => {
  if (myLevel < neededLevel) {
    const needed = neededLevel < 1 ? `nível ${neededLevel}` : roleName(neededLevel);
    return `para usar /${command} neste canal é preciso ser ${needed} ou mais; seu cargo aqui: ${roleName(myLevel)}`;
  }
  return targetLevel >= myLevel
    ? `${targetName} tem cargo igual ou maior que o seu (${roleName(targetLevel)}), então você não pode usar /${command} nessa pessoa`
    : null;
};

/** Dormant: no screen greets by the time of day. */
export const greeting = (hour: number): string => {
  if (hour >= 5 && hour < 12) return 'Bom dia';
  return hour >= 12 && hour < 18 ? 'Boa tarde' : 'Boa noite';
};

export const typingText = (names: readonly string[]): string => {
  const [first, second, third] = names;
  switch (names.length) {
    case 0:
      return '';
    case 1:
      return `${first} está digitando…`;
    case 2:
      return `${first} e ${second} estão digitando…`;
    case 3:
      return `${first}, ${second} e ${third} estão digitando…`;
    default:
      return 'Alguém está digitando…';
  }
};

/** "você, gato, lontra, tucano +2" */
export const groupMembersText = (names: readonly string[]): string => {
  const others = names.length - 3;
  return ['você', ...names.slice(0, 3)].join(', ') + (others > 0 ? ` +${others}` : '');
};

/** Checks how many people besides the user are chosen for a group. */
export const groupError = (count: number): string | null => {
  if (count < 1) return 'Escolha pelo menos uma pessoa.';
  return count > MAX_GROUP ? `Um grupo tem até ${MAX_GROUP} pessoas. Para algo maior, crie um canal.` : null;
};

export const channelEncryptError = ({
  inviteOnly,
  members,
}: {
  inviteOnly: boolean;
  members: number;
}): string | null => {
  if (!inviteOnly) return 'Só canal privado (só convite, +i) pode ser cifrado.';
  return members > E2EE_CHANNEL_LIMIT
    ? `Canal cifrado aceita até ${E2EE_CHANNEL_LIMIT} pessoas; este tem ${members}.`
    : null;
};

interface Noun {
  article: 'um' | 'uma';
  noun: string;
}

/** The first row that fits an attachment names it. */
const NOUNS: readonly (Noun & { kind?: string; type?: RegExp; extension?: RegExp })[] = [
  { article: 'um', noun: 'áudio', kind: 'audio', type: /^audio\// },
  { article: 'uma', noun: 'imagem', kind: 'image', type: /^image\// },
  { article: 'um', noun: 'vídeo', type: /^video\//, extension: /^(mp4|mov|webm|mkv|avi)$/ },
  {
    article: 'uma',
    noun: 'planilha',
    type: /spreadsheet|^text\/csv$/,
    extension: /^(xlsx?|xlsm|csv|ods|tsv|numbers)$/,
  },
  { article: 'uma', noun: 'apresentação', type: /presentation/, extension: /^(pptx?|odp|key)$/ },
  {
    article: 'um',
    noun: 'documento',
    type: /^application\/pdf$|wordprocessing|^text\/plain$/,
    extension: /^(pdf|docx?|odt|rtf|txt|md|pages|epub)$/,
  },
  { article: 'um', noun: 'arquivo compactado', extension: /^(zip|rar|7z|tar|t?gz)$/ },
];

export const mediaNoun = (mimetype: string, fileName: string, kind: string): Noun => {
  const type = mimetype.toLowerCase();
  const extension = fileName.toLowerCase().split('.').at(-1)!;
  const found = NOUNS.find((row) => row.kind === kind || row.type?.test(type) || row.extension?.test(extension));
  return { article: found?.article ?? 'um', noun: found?.noun ?? 'arquivo' };
};
