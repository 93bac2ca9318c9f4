import { expect, it, vi } from 'vitest';
import { channelKeyProof } from '../../text/digest';
import { MODES_EVENT } from '../../text/modesState';
import {
  channel,
  flood,
  intercept,
  numbered,
  productWith,
  said,
  say,
  signIn,
  signInAll,
  syncAnew,
  until,
} from '../testing';
import { HELP_CHANNEL } from './joining';

it('enters a channel by its name, with a password that never leaves the device', async () => {
  const [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  const id = await channel(bia, []);
  // The alias comes with the sync, and the name that the other user joins by is read from the same
  // entry.
  await until(() => bia.room(id)!.alias);
  const { name } = bia.room(id)!;
  expect(await ana.channelTaken(name)).toBe(true);
  expect(await ana.channelTaken(`${name}-x`)).toBe(false);
  // The channel keeps a proof made from the room id and the password, not the password, so the
  // same word gives each room its own proof.
  await bia.writeState(id, MODES_EVENT, { key: channelKeyProof(id, 'segredo') });

  const fetched = vi.spyOn(globalThis, 'fetch');
  if (!process.env.HOMESERVER) {
    await expect(ana.joinChannel(name, 'errada')).rejects.toThrow('senha do canal errada ou faltando');
  }
  // Spaces, the "#" and capitals around the name must not matter.
  expect(await ana.joinChannel(` #${name.toUpperCase()} `, 'segredo')).toBe(id);
  const sent = fetched.mock.calls.map(([, init]) => String(init?.body)).join();
  fetched.mockRestore();
  expect(sent).toContain(channelKeyProof(id, 'segredo'));
  // The closing quote matches the password as the end of a JSON string, which is how it would look
  // if it were sent as a value.
  expect(sent).not.toContain('segredo"');

  await until(() => ana.room(id));
  expect(ana.commonChannels(bia.userId)).toEqual([name]);
  await expect(ana.joinChannel('ab')).rejects.toThrow('nome de canal inválido');
});

it('makes a channel that nobody has, where the product API is there', async () => {
  const ana = await signIn('ana');
  const name = `novo-${Date.now().toString(36)}`;
  // Without the product API an unknown name stays an error and no channel is made.
  await expect(ana.joinChannel(name)).rejects.toMatchObject({ httpStatus: 404 });
  const createChannel = vi.fn(async ({ alias }: { alias: string }) =>
    ana.client.createRoom({ room_alias_name: alias, preset: 'public_chat' as never }),
  );
  ana.product = productWith({ createChannel, greetMe: async () => ({}) });
  const id = await ana.joinChannel(name);
  await until(() => ana.room(id)?.name === name);
  // The second join finds the channel that the first one made, so `createChannel` has run only
  // once.
  expect(await ana.joinChannel(name)).toBe(id);
  expect(createChannel).toHaveBeenCalledOnce();
});

it('knows how things stand in a channel that the user comes back to', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const id = await channel(ana, [bia, caio]);
  const topic = () => bia.room(id)!.topic;
  const leave = async () => {
    await bia.leaveRoom(id);
    await until(() => bia.client.getRoom(id)!.getMyMembership() === 'leave');
  };
  await ana.setTopic(id, 'antigo');
  // Puts 45 messages between the two topics, so that the old one lies far back in the history when
  // the user returns.
  await flood(ana, id, numbered('conversa', 45));
  await ana.setTopic(id, 'novo');
  await until(() => topic() === 'novo');
  await leave();
  await bia.joinRoomId(id);
  // Read without waiting: the topic has to be right as soon as `joinRoomId` is done.
  expect(topic()).toBe('novo');

  await leave();
  // Caio goes while Bia is away, behind another 45 messages, so she has to learn of it on her
  // return; Ana and Bia make 2.
  await caio.leaveRoom(id);
  await flood(ana, id, numbered('mais', 45));
  await bia.joinRoomId(id);
  await until(() => bia.members(id).length === 2);
  expect(bia.room(id)!.joined).toBe(2);

  // Some homeservers tell after a gap in the sync how many people there are, and who came only when they speak.
  const isTold = (event: { state_key?: string }) => event?.state_key !== caio.userId;
  // Used as a JSON reviver: it drops Caio's membership events from every array of a sync answer,
  // but leaves the counts and his messages.
  const hide = (_: string, value: unknown) => (Array.isArray(value) ? value.filter(isTold) : value);
  let hasGap = true;
  intercept(bia, async (address, send) => {
    const answer = await send();
    return hasGap && address.includes('/sync') ? Response.json(JSON.parse(await answer.text(), hide)) : answer;
  });
  await syncAnew(bia);
  await caio.joinRoomId(id);
  await say(ana, id, 'oi, Caio');
  await until(() => said(bia, id).at(-1) === 'oi, Caio');
  // The count comes from the server and includes Caio, while the member list can't name him yet: 3
  // against 2.
  expect([bia.room(id)!.joined, bia.members(id).length]).toEqual([3, 2]);
  // From here on sync answers pass unchanged, so Caio's own message brings him into the list.
  hasGap = false;
  await say(caio, id, 'oi');
  await until(() => bia.members(id).length === 3);
  expect(bia.room(id)!.joined).toBe(3);
});

it('lists the public channels, without counting the services', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const id = await channel(bia, [ana]);
  await until(() => bia.room(id)!.alias);
  const { name, alias } = bia.room(id)!;
  await bia.client.setRoomDirectoryVisibility(id, 'public' as never);
  expect(await ana.publicChannels(name)).toEqual([
    { roomId: id, alias, name, topic: '', members: 2, avatar: undefined, joinRule: 'public' },
  ]);
  // An accent in the search text must not hide the channel.
  expect(await ana.publicChannels(name.replace('a', 'á'))).toHaveLength(1);
  expect(await ana.channelByName(name.toUpperCase())).toBe(id);
  // For a room that the session doesn't know, the number passed in is the answer.
  expect(ana.peopleIn('!other:srv', 7)).toBe(7);
});

it('lists the public ones of the own channels', async () => {
  const ana = await signIn('ana');
  const [open, closed] = [await channel(ana, []), await channel(ana, [])];
  const own = () => ana.ownChannels().map(({ roomId }) => roomId);
  // Both must be listed first, or the later check could pass before the closed one had ever shown
  // up.
  await until(() => own().length === 2);
  await ana.client.sendStateEvent(closed, 'm.room.join_rules' as never, { join_rule: 'invite' } as never);
  await until(() => own().join() === open);
});

it('takes "/msg #name" for the channel itself only where it is linked under that name', async () => {
  const ana = await signIn('ana');
  const id = await channel(ana, []);
  ana.product = productWith({ vinculoIrc: async () => ({ vinculos: [{ canal: '#Gatos' }] }) });
  // Linked as '#Gatos': capitals and outer spaces are ignored, but the "#" is required, as the
  // last case shows.
  expect(await ana.msgParaCanalHibrido(id, ' #gatos ')).toBe(true);
  expect(await ana.msgParaCanalHibrido(id, '#outro')).toBe(false);
  expect(await ana.msgParaCanalHibrido(id, 'gatos')).toBe(false);
});

// The help channel's alias is fixed, so the first check holds only on a server where nobody has
// made it yet.
it.skipIf(process.env.HOMESERVER)('leads to the help channel once there is one', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  await expect(ana.joinHelpChannel()).rejects.toThrow('o canal de ajuda ainda não existe neste servidor (');
  const made = await bia.client.createRoom({ preset: 'public_chat' as never, room_alias_name: HELP_CHANNEL });
  expect(await ana.joinHelpChannel()).toBe(made.room_id);
  await until(() => ana.room(made.room_id));
  // Watched only from here, once Ana is in: asking again must give the id without another join.
  const join = vi.spyOn(ana, 'joinRoomId');
  expect(await ana.joinHelpChannel()).toBe(made.room_id);
  expect(join).not.toHaveBeenCalled();
});
