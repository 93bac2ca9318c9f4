import { refusalOf } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { nickValido } from '../../irc/codec';
import { dependsOnChannel, parseInput } from '../../text/commands';
import type { ParsedInput } from '../../text/commandTable';
import { BUILTIN_COMMANDS } from '../../text/commandWords';
import { nickOf } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { ehSalaExterna, idSalaExterna, REFUSED } from '../rooms/externalRooms';
import { memberNick, roomNameOf } from '../rooms/names';
import { channelLabel } from '../rooms/roomState';
import { aliasCommands } from './aliasCommands';
import type { Commands, SubmitResult } from './commandTypes';
import { messageCommands } from './messageCommands';
import { moderationCommands } from './moderationCommands';
import { ownCommands } from './ownCommands';
import { roomCommands } from './roomCommands';
import { staffCommands } from './staffCommands';

const COMMANDS: Commands = {
  ...messageCommands,
  ...roomCommands,
  ...ownCommands,
  ...aliasCommands,
  ...moderationCommands,
  ...staffCommands,
  error: (_session, _roomId, { message }) => ({ error: message }),
};

export const submitState = () => ({
  /** When the user last marked a clip in each room, for the cooldown. */
  lastClip: new Map<string, number>(),
});

export const submit = members({
  /**
   * Runs a line from the composer, be it a message or a slash command. A message becomes a reply to `answered`. A
   * refusal comes back as `error`, or is thrown with its text.
   */
  async submit(roomId: string, text: string, answered?: string): Promise<SubmitResult> {
    if (ehSalaExterna(roomId)) return submitExternal(this, roomId, text, answered);
    const result = await this.submitCommand(roomId, text, answered).catch((error) => {
      throw new Error(withNicks(this, roomId, refusalOf(error, 'o servidor recusou')), { cause: error });
    });
    return result.error ? { ...result, error: withNicks(this, roomId, result.error) } : result;
  },

  /** Whether a line from the composer is a command that leads into a room. */
  opensRoom(roomId: string, text: string): boolean {
    const isExternal = ehSalaExterna(roomId);
    if (isExternal && TO_PERSON.test(text)) return true;
    const aliases = isExternal ? undefined : this.aliasesFor(roomId);
    return ['join', 'helpChannel', 'msg'].includes(parseInput(text, aliases, 0, contextIn(this, roomId)).kind);
  },

  async submitCommand(roomId: string, text: string, answered?: string): Promise<SubmitResult> {
    const context = contextIn(this, roomId);
    const aliases = this.aliasesFor(roomId);
    const input = parseInput(text, aliases, 0, context);
    if (!isHarmless(input) && dependsOnChannel(text, aliases, this.aliasesFor(roomId, false), context)) {
      return { error: 'um alias do canal só pode mandar mensagem; este daria um comando em seu nome' };
    }
    const word = /^\s*\/([\w-]+)/.exec(text)?.[1]?.toLowerCase() ?? '';
    if (input.kind !== 'error' && !BUILTIN_COMMANDS.has(word)) ignore(this.bumpAlias(word));
    return (await COMMANDS[input.kind](this, roomId, input as never, answered)) ?? {};
  },
});

/** What aliases may name. */
function contextIn(session: ChatSession, roomId: string) {
  const room = session.client.getRoom(roomId);
  return { nick: session.myName(), chan: channelLabel(room) || (room ? roomNameOf(room) : '') };
}

/**
 * Whether a line only sends or shows a text. An alias of the channel may do no more than that: its author could
 * otherwise run commands in the name of whoever types it.
 */
const isHarmless = (input: ParsedInput): boolean =>
  ['text', 'emote', 'info', 'whois', 'error'].includes(input.kind) || (input.kind === 'topic' && !input.topic);

/** In a partner network this opens the talk with that person, also without a text. */
const TO_PERSON = /^\s*\/(?:msg|query|q) +(\S+)/i;

/** Rooms of partner networks read their own commands; only "/join" leads to a channel of the homeserver. */
async function submitExternal(
  session: ChatSession,
  roomId: string,
  text: string,
  answered?: string,
): Promise<SubmitResult> {
  const rooms = session.externas;
  if (!rooms) return { error: REFUSED };
  const input = parseInput(text);
  if (input.kind === 'join') {
    return session.joinChannel(input.channel, input.key).then(
      (openRoom) => ({ openRoom }),
      (error) => ({ error: refusalOf(error, 'não deu para entrar') }),
    );
  }
  if (answered) return { error: REFUSED };
  const error = (await rooms.refusal?.(text)) || rooms.submit(roomId, text);
  if (error) return { error };
  const [, nick = ''] = TO_PERSON.exec(text) ?? [];
  if (!nickValido(nick)) return {};
  const openRoom = await session.openDm(idSalaExterna(roomId.split(':')[1]!, nick));
  return openRoom === roomId ? {} : { openRoom };
}

/** The text with people's nicks in place of their user ids. */
function withNicks(session: ChatSession, roomId: string, text: string): string {
  const room = session.client.getRoom(roomId);
  return text.replace(/@[\w.=\-/+]+:[a-z\d.-]+(?::\d+)?/gi, (id) => (room ? memberNick(room, id) : nickOf(id)));
}
