import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import { isOfPowers } from '../../session/channel/modes';
import { hasArrived } from '../../session/rooms/arrival';
import type { ModeChange } from '../../text/modes';
import { normalizeChannel } from '../../text/nick';
import {
  type ChannelForm,
  contentsOff,
  creationListed,
  creationModes,
  forumCategoriesFrom,
  validCep,
} from '../creation';

const NOT_ARRIVED = 'tudo, porque o canal ainda não chegou a este aparelho';
const STAYS_CLOSED = ' (sem a senha, só entra quem for convidado)';

/**
 * Creates a channel, joins it and sets it up. Once the user has joined, nothing throws: `problems` lists what was not
 * applied. Before that a retry with the same form is idempotent: it goes on with the same channel.
 */
export async function createChannel(
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  form: ChannelForm,
): Promise<{ roomId: string; problems: string[] }> {
  const { room_id: roomId } = await api.createChannel({
    alias: normalizeChannel(form.name),
    topic: form.topic.trim(),
    // A channel with a password begins invite-only, and opens once the password is set.
    entry_mode: form.entry === 'open' ? 'open' : 'invite',
    min_age: form.minAge,
    listed: creationListed(form.listed, form.entry),
    ...(form.flags.m && { moderated: true }),
    ...(!form.flags.t && { open_topic: true }),
  });
  if (!roomId) throw new Error('o canal não ficou pronto; tente de novo');
  const enter = () => session.joinRoomId(roomId);
  // One retry: perhaps only the answer was lost.
  await enter().catch(enter);

  const hasPassword = form.entry === 'key';
  // Until the room's state has come by sync, a write would overwrite what the server put there.
  if (!hasArrived(session, roomId)) return { roomId, problems: [NOT_ARRIVED + (hasPassword ? STAYS_CLOSED : '')] };
  const problems = new Set<string>();
  const step = (work: Promise<unknown>, before = '', after = '') =>
    work.catch((failure) => problems.add(before + refusalOf(failure, 'não deu certo') + after));

  const modes = creationModes(form);
  if (hasPassword) modes.push({ sign: '-', mode: 'i' });
  // Not every server has created the room with these modes.
  const isLacking = ({ sign, mode }: ModeChange) => session.modeFlags(roomId)[mode as 'm' | 't'] !== (sign === '+');
  // Those of the power levels take a founder once the channel exists. A refusal must not stop the others.
  for (const changes of [modes.filter((change) => !isOfPowers(change)), modes.filter(isOfPowers).filter(isLacking)]) {
    const closed = changes.some(({ mode }) => mode === 'k') ? STAYS_CLOSED : '';
    if (changes.length) await step(session.setModes(roomId, changes), 'modos: ', closed);
  }
  for (const part of contentsOff(form.contents)) await step(session.setCommunity(roomId, part, { off: true }));
  const categories = form.contents.forum ? forumCategoriesFrom(form.categories) : [];
  if (categories.length) await step(session.setCommunity(roomId, 'forum', { categories }));
  const place = { cep: validCep(form.cep) ? form.cep : '', language: form.language };
  if (place.cep || place.language) await step(api.setChannelLocation(roomId, place), 'localidade: ');
  if (form.link) await step(api.vinculoIrcCriar(roomId, form.link), 'vínculo com a rede parceira: ');
  return { roomId, problems: [...problems] };
}
