import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import { isOfPowers } from '../../session/channel/modes';
import { hasArrived } from '../../session/rooms/arrival';
import type { ModeChange } from '../../text/modeTable';
import { normalizeChannel } from '../../text/nick';
import {
  type ChannelForm,
  contentsOff,
  creationListed,
  creationModes,
  forumCategoriesFrom,
  validCep,
} from '../creation';

const NOT_ARRIVED = 'o canal ainda não chegou a este aparelho';

/** Creates a channel, joins it and sets it up. Once it exists nothing throws: `problems` lists what was not applied. */
export async function createChannel(
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  form: ChannelForm,
): Promise<{ roomId: string; problems: string[] }> {
  const { room_id: roomId } = await api.createChannel({
    alias: normalizeChannel(form.name),
    topic: form.topic.trim(),
    entry_mode: form.entry === 'invite' ? 'invite' : 'open',
    min_age: form.minAge,
    listed: creationListed(form.listed, form.entry),
    ...(form.flags.m && { moderated: true }),
    ...(!form.flags.t && { open_topic: true }),
  });
  if (!roomId) throw new Error('o canal não ficou pronto; tente de novo');
  await session.joinRoomId(roomId).catch(() => {});

  const problems = new Set<string>();
  const step = (work: Promise<unknown>, before = '') =>
    work.catch((failure) => problems.add(before + refusalOf(failure, 'não deu certo')));
  // Until the room's state has come by sync, a write would overwrite what the server put there.
  const set = (write: () => Promise<void>, before?: string) =>
    step(hasArrived(session, roomId) ? write() : Promise.reject(new Error(NOT_ARRIVED)), before);

  const modes = creationModes(form);
  // Not every server has created the room with these modes.
  const isLacking = ({ sign, mode }: ModeChange) => session.modeFlags(roomId)[mode as 'm' | 't'] !== (sign === '+');
  // Those of the power levels take a founder once the channel exists. A refusal must not stop the others.
  for (const changes of [modes.filter((change) => !isOfPowers(change)), modes.filter(isOfPowers).filter(isLacking)]) {
    if (changes.length) await set(() => session.setModes(roomId, changes), 'modos: ');
  }
  for (const part of contentsOff(form.contents)) await set(() => session.setCommunity(roomId, part, { off: true }));
  const categories = form.contents.forum ? forumCategoriesFrom(form.categories) : [];
  if (categories.length) await set(() => session.setCommunity(roomId, 'forum', { categories }));
  const place = { cep: validCep(form.cep) ? form.cep : '', language: form.language };
  if (place.cep || place.language) await step(api.setChannelLocation(roomId, place), 'localidade: ');
  if (form.link) await step(api.vinculoIrcCriar(roomId, form.link), 'vínculo com a rede parceira: ');
  return { roomId, problems: [...problems] };
}
