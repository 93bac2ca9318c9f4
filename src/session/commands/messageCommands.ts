/*
 * Turns typed lines into messages. The channel commands first gather the possible refusals in an
 * `||` chain, where the first non-empty text wins and nothing is sent; otherwise they build the
 * content, add the reply data and hand it to `sendLine`. `msg` instead finds or opens a private
 * talk and tells the composer which room to show.
 */
import { ignore } from '../../base/ignore';
import { CLIP_COOLDOWN_MS, clipContent } from '../../text/clips';
import { questionContent } from '../../text/questions';
import type { ChatSession } from '../ChatSession';
import { heldBack, replyTo, sendLine, sentId } from '../messages/messageActions';
import { aliasOf } from '../rooms/roomState';
import type { Commands } from './commandTypes';

const write: Commands['text'] & Commands['emote'] = (session, roomId, { kind, body }, answered) => {
  // `colorBlocked` judges the body as typed, before `colored` adds the user's own colours.
  const error = heldBack(session, roomId) || session.colorBlocked(roomId, body);
  if (error) return { error };
  const msgtype = kind === 'emote' ? 'm.emote' : 'm.text';
  if (answered) return session.reply(roomId, answered, body, msgtype);
  void sendLine(session, roomId, { msgtype, body: session.colored(roomId, body) });
};

/** Lines that send a message. They don't wait for the server: the local echo in the timeline shows how it goes. */
export const messageCommands = {
  text: write,
  emote: write,

  async question(session, roomId, { body }, answered) {
    const error = outsideChannel(session, roomId, '/pergunta') || heldBack(session, roomId);
    if (error) return { error };
    const content = { ...questionContent(body), ...(await answering(session, roomId, answered)) };
    void sendLine(session, roomId, content, 'Sua pergunta não foi enviada');
  },

  async clip(session, roomId, { title, seconds }, answered) {
    const now = Date.now();
    // A room without an earlier clip counts as time 0, so its first clip is never too soon.
    const isSoon = now - (session.lastClip.get(roomId) ?? 0) < CLIP_COOLDOWN_MS;
    const error =
      outsideChannel(session, roomId, '/clip') ||
      (isSoon && 'você acabou de marcar um clipe: espere uns segundos') ||
      heldBack(session, roomId);
    if (error) return { error };
    // Noted before the `await` below, so a second /clip typed while the reply is being looked up
    // already meets the cooldown. The cooldown runs on the local clock, while the mark itself
    // carries server time.
    session.lastClip.set(roomId, now);
    const mark = clipContent(title, seconds, session.serverNow(now));
    const content = { ...mark, ...(await answering(session, roomId, answered)) };
    void sendLine(session, roomId, content, 'Seu clipe não foi marcado');
  },

  async msg(session, roomId, { to, body }) {
    const here = await session.msgParaCanalHibrido(roomId, to);
    const talk = here ? roomId : await session.openDm(to);
    // In an open conversation with that person it stays there, though the list may show a duplicate.
    const target = session.doubles().get(roomId) === talk ? (session.successor(roomId) ?? roomId) : talk;
    ignore(session.client.sendMessage(target, { msgtype: 'm.text', body } as never));
    return here ? {} : { openRoom: target };
  },
} satisfies Partial<Commands>;

/**
 * Without `answered` this gives a falsy value, which adds no fields when spread into the content.
 */
const answering = async (session: ChatSession, roomId: string, answered?: string) =>
  answered && replyTo(await sentId(session, roomId, answered));

/**
 * Gives an empty string when the room has an alias, which lets the next check in an `||` chain
 * decide.
 */
const outsideChannel = (session: ChatSession, roomId: string, command: string): string =>
  aliasOf(session.client.getRoom(roomId)) ? '' : `${command} vale só em canal`;
