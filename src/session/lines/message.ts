/*
 * Makes the line of a room message, be it text, picture, file or voice, and the notice for one
 * that can't be decrypted. `message` first settles what must not show or has a fixed text, then
 * tries an attachment, then a message sent in the name of somebody else, and last ordinary
 * writing. `attachment` and `fromMachine` return null to hand over to the next step, while null
 * from `message` means no line.
 */
import { isRecord, type Json, number, record, text, texts } from '../../base/json';
import { parseApproval } from '../../channels/approval';
import { idExterno, nomeExibicao, SELO_REDE_PARCEIRA } from '../../irc/channelLinks';
import { CLIP_FIELD, clipBody } from '../../text/clips';
import { messageBody } from '../../text/conversation';
import { stripFormat } from '../../text/format';
import { mentions } from '../../text/names';
import { localpart } from '../../text/nick';
import { QUESTION_FIELD, questionBody } from '../../text/questions';
import { FORWARDED } from '../eventTypes';
import { bridgedAuthor, isServiceAccount } from '../people/accounts';
import type { ChatLine, EncryptedFile, LineKind, LineMedia } from '../records';
import type { LineEvent } from './lineEvent';
import type { LineRoom, LineRule, Shown } from './lineRoom';
import { PRIVATE_TO } from './privateReplies';

/** The field of a bot's copy of a message that it removed. */
export const CENSORED = 'net.brevantis.censored';
/** The field in which a service account names the integration that it writes for. */
export const WEBHOOK = 'net.brevantis.webhook';

const LOCKED_TEXT = {
  opening: '🔒 Abrindo mensagem cifrada…',
  keyless: '🔒 Mensagem cifrada que este aparelho não consegue abrir (a chave não chegou).',
  older: '🔒 Mensagem cifrada de antes deste aparelho entrar na conta: ele não tem a chave.',
};

export const lockedMessage = (why: keyof typeof LOCKED_TEXT): Shown => ({
  kind: 'notice',
  body: LOCKED_TEXT[why],
  undecryptable: true,
});

/** Whether somebody else's message mentions the user: in `m.mentions`, or by the nick or the account in its text. */
export function mentionsUser(
  { me, nick, isAppBot }: Pick<LineRoom, 'me' | 'nick' | 'isAppBot'>,
  sender: string,
  { body, 'm.mentions': intended }: Json,
): boolean {
  if (sender === me) return false;
  if (texts(record(intended).user_ids).includes(me)) return true;
  // A quiz lists the nicks of its players, and calls nobody.
  if (isAppBot(sender) && isRecord(intended)) return false;
  // Format codes are stripped before the search, since one in the middle of a nick would hide it.
  return mentions(stripFormat(text(body)), localpart(me), nick(me));
}

export const message: LineRule = (event, room) => {
  const { content, sender } = event;
  // A redaction strips the content, so this has to come before the checks that read it.
  if (event.redacted) return { kind: 'notice', body: 'mensagem apagada', removed: true };
  if (record(content['m.relates_to']).rel_type === 'm.replace') return null;
  // Only an app bot can narrow its readers; from others the field is ignored and the message shows
  // as usual.
  const readers = room.isAppBot(sender) ? content[PRIVATE_TO] : undefined;
  const isPrivate = Array.isArray(readers);
  if (isPrivate && !readers.includes(room.me)) return null;
  if (content.msgtype === 'm.key.verification.request') {
    return { kind: 'notice', body: '🔑 pediu para conferir os emojis' };
  }
  // Tried ahead of the texts, so that a private picture stays a picture, while private text
  // becomes a notice without mention or marks.
  const media = attachment(content, room);
  if (media) return media;
  return isPrivate ? { kind: 'notice', body: text(content.body) } : (fromMachine(event, room) ?? written(event, room));
};

/** A sticker of another client shows as a picture. */
export const sticker: LineRule = (event, room) =>
  message({ ...event, content: { ...event.content, msgtype: 'm.image' } }, room);

const KINDS = new Map<unknown, LineKind>([
  ['m.emote', 'emote'],
  ['m.notice', 'notice'],
]);

const plain = (content: Json): Shown => ({ kind: KINDS.get(content.msgtype) ?? 'text', body: messageBody(content) });

function written({ content, sender }: LineEvent, room: LineRoom): Shown {
  const shown = plain(content);
  // Only ordinary text can be a question or a clip. The marks are spread last below, because their
  // body replaces the one in `shown`.
  const marks = shown.kind === 'text' ? liveMarks(content, shown.body) : {};
  const integration = isServiceAccount(sender, room.me) && text(record(content[WEBHOOK]).name);
  return {
    ...shown,
    mention: mentionsUser(room, sender, content),
    ...forwarding(content, room),
    ...(integration && { senderName: integration, bot: 'integração' }),
    ...marks,
  };
}

/** What somebody marked for the channel's live programme. */
const liveMarks = (content: Json, body: string): Partial<ChatLine> => ({
  ...(QUESTION_FIELD in content && { question: true, body: questionBody(body) }),
  ...(CLIP_FIELD in content && { clip: true, body: clipBody(body) }),
});

/** Messages that bots and the bridge send in the name of others, or with a request of their own. */
function fromMachine({ content, sender }: LineEvent, room: LineRoom): Shown | null {
  const shown = plain(content);
  if (room.isBot(sender)) {
    // A bot's copy stands under the name of the person whom it gives as author; without one, the
    // message is tried as an approval next.
    const censored = record(content[CENSORED]);
    const author = text(censored.sender);
    if (author) {
      return { ...shown, sender: author, senderName: room.nick(author, text(censored.sender_name)), censored: true };
    }
    const approval = parseApproval(content);
    if (approval) return { ...shown, approval, bot: 'agente' };
  }
  // The line gets the outside author's id as its sender, while `mentionsUser` is still given the
  // account that sent the event. Without such an author, null passes the message on to `written`.
  const externo = bridgedAuthor(sender, content, room.me);
  if (!externo) return null;
  return {
    ...shown,
    sender: idExterno(externo),
    senderName: nomeExibicao(externo),
    mention: mentionsUser(room, sender, content),
    externo,
    bot: SELO_REDE_PARCEIRA,
  };
}

/**
 * A place named in the content wins over looking the room up by its id, and an author without an
 * id keeps the name given, which may be empty.
 */
function forwarding(content: Json, room: LineRoom): Partial<ChatLine> {
  const source = content[FORWARDED];
  if (!isRecord(source)) return {};
  const [sender, name] = [text(source.sender), text(source.sender_name)];
  return {
    forwarded: true,
    forwardedFrom: {
      place: text(source.place) || room.place(text(source.room_id)),
      author: sender ? room.nick(sender, name) : name,
    },
  };
}

function attachment(content: Json, room: LineRoom): Shown | null {
  // An encrypted upload has its url inside `file`, next to what is needed to decrypt it, so `file`
  // travels on in the media. A `file` without a url counts as absent.
  const file =
    isRecord(content.file) && text(content.file.url) ? (content.file as unknown as EncryptedFile) : undefined;
  const url = text(content.url) || file?.url;
  if (!url) return null;
  const source = { url, ...(file && { file }) };
  const body = messageBody(content);
  // Name and body stand in for each other: if the body is 'foto.jpg' and there is no filename,
  // both are 'foto.jpg'.
  const name = text(content.filename) || body;
  switch (content.msgtype) {
    case 'm.image':
    case 'm.file':
    case 'm.video':
      return {
        kind: content.msgtype === 'm.image' ? 'image' : 'file',
        body: body || name,
        media: { ...source, ...fileInfo(content), name },
        ...forwarding(content, room),
      };
    case 'm.audio':
      return {
        kind: 'audio',
        body: 'mensagem de voz',
        media: { ...source, ...voiceInfo(content) },
        ...forwarding(content, room),
      };
    default:
      return null;
  }
}

/** An amount; anything else counts as not given. */
const amount = (value: unknown): number | undefined => (number(value, -1) < 0 ? undefined : (value as number));

function fileInfo({ info }: Json): Omit<LineMedia, 'url'> {
  const { mimetype, size, w, h } = record(info);
  return {
    duration: 0,
    mimetype: text(mimetype) || 'application/octet-stream',
    size: amount(size),
    w: amount(w),
    h: amount(h),
  };
}

/**
 * Unlike a file's size, a missing duration becomes 0. The waveform stays undefined if it isn't a
 * list, and heights in it that are no numbers become 0 too.
 */
function voiceInfo(content: Json): Omit<LineMedia, 'url'> {
  const { mimetype, duration } = record(content.info);
  const { waveform } = record(content['org.matrix.msc1767.audio']);
  return {
    duration: amount(duration) ?? 0,
    mimetype: text(mimetype) || 'audio/webm',
    waveform: Array.isArray(waveform) ? waveform.map((height) => number(height)) : undefined,
  };
}
