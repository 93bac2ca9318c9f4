/*
 * Carries out kicks, bans, unbans and mode changes in a channel. Each person is looked up first,
 * and what can be refused from known membership and levels is answered with an error before the
 * session is asked to act. `mode` splits its line into questions, answered by printing lists, and
 * changes, sent on together.
 */
import { texts } from '../../base/json';
import { moderationRefusal } from '../../text/chatTexts';
import { parseModes } from '../../text/modes';
import { isUserId } from '../../text/modesState';
import { type ModeChange, modeDef } from '../../text/modeTable';
import { formatModes } from '../../text/modeTexts';
import type { ChatSession } from '../ChatSession';
import { memberNick } from '../rooms/names';
import { aliasOf } from '../rooms/roomState';
import type { Commands } from './commandTypes';

/**
 * Serves both commands: `kind` picks the membership check, the level required and, at the end, the
 * session method to call.
 */
const remove: Commands['kick'] & Commands['ban'] = async (session, roomId, { kind, who, reason }) => {
  const person = await session.findPerson(roomId, who);
  const { id, name, membership } = person;
  if (id === session.userId) return { error: `você não pode usar /${kind} em você mesmo` };
  if (kind === 'kick' && membership !== 'join') return { error: `${name} não está neste canal` };
  if (kind === 'ban' && membership === 'ban') return { error: `${name} já está bloqueado neste canal` };
  const [mine, theirs] = [session.userId, id].map((user) => session.levelIn(roomId, user)) as [number, number];
  const refusal = moderationRefusal(kind, mine, theirs, session.levels(roomId)[kind], name);
  // A network operator with a product connection goes ahead in spite of a refusal based on levels.
  // The checks above, on oneself and on membership, hold for them too.
  if (refusal && !(session.oper && session.product)) return { error: refusal };
  await session.ensureKnown(who, person);
  await session[kind](roomId, id, reason);
};

/** Lines with which a channel's operators keep its order. */
export const moderationCommands = {
  kick: remove,
  ban: remove,

  async unban(session, roomId, { who }) {
    const { id, name, membership } = await session.findPerson(roomId, who, 'ban');
    // An entry may be a pattern such as chato!*@*, which matches no banned member, so being on the
    // list is enough to allow the unban.
    const isListed = texts(session.modesState(roomId).bans).some((entry) => entry === who || entry === id);
    if (membership !== 'ban' && !isListed) return { error: `${name} não está bloqueado neste canal` };
    await session.liftBan(roomId, who);
  },

  async mode(session, roomId, { spec }) {
    const room = session.client.getRoom(roomId);
    if (!aliasOf(room)) return { error: 'modos só existem em canais' };
    // A failed load is ignored; the command goes on with the members already known.
    await room?.loadMembersIfNeeded().catch(() => {});
    if (!spec.trim()) {
      return session.say(roomId, `Modos de #${session.room(roomId)?.name}: ${await session.modes(roomId)}`);
    }
    const parsed = parseModes(spec);
    if (!parsed.ok) return { error: parsed.error };
    const changes = parsed.changes.filter((change) => !isQuestion(change));
    // Answered before the changes are applied, so a line that both asks and changes shows the
    // lists as they were.
    session.say(roomId, ...parsed.changes.filter(isQuestion).map(({ mode }) => listed(session, roomId, mode)));
    if (changes.length) await session.setModes(roomId, changes);
    // The summary is printed just when `s` is among the changes: "+sk segredo" gives "+s, +k",
    // with the password left out.
    if (changes.some(({ mode }) => mode === 's')) {
      session.say(roomId, `Modos aplicados: ${formatModes(parsed.changes.map(withoutPassword))}`);
    }
  },
} satisfies Partial<Commands>;

/** "/mode +b" without a name asks who is on the list. */
const isQuestion = ({ mode, arg }: ModeChange): boolean => !arg && modeDef(mode)?.kind === 'list';

const withoutPassword = (change: ModeChange): ModeChange =>
  change.mode === 'k' ? { ...change, arg: undefined } : change;

const LISTS = new Map([
  ['b', { label: 'Bloqueados', field: 'bans' }],
  ['e', { label: 'Exceções de bloqueio', field: 'excepts' }],
  ['I', { label: 'Exceções de convite', field: 'invex' }],
] as const);

function listed(session: ChatSession, roomId: string, mode: string): string {
  // The `!` relies on `LISTS` having an entry for every mode whose kind is `list`; a new one must
  // be added there too.
  const { label, field } = LISTS.get(mode as 'b')!;
  const banned = mode === 'b' ? session.bannedUsers(roomId).map(({ id }) => id) : [];
  // A banned user may also stand in the stored list; the set shows them once.
  const entries = new Set([...banned, ...texts(session.modesState(roomId)[field])]);
  const room = session.client.getRoom(roomId)!;
  const shown = [...entries].map((entry) => (isUserId(entry) ? memberNick(room, entry) : entry));
  return `${label} (+${mode}): ${shown.join(', ') || 'ninguém'}`;
}
