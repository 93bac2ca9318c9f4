/*
 * Runs alias, colour and saved-message operations against two signed-in sessions that share one
 * channel, created by ana. Account data and channel state stay from one test to the next, so a
 * later test meets the aliases and modes left by earlier ones. Where one account's change has to
 * reach the other, `until` polls for it before the check.
 */
import { beforeAll, expect, it } from 'vitest';
import type { ChatSession } from '../ChatSession';
import { ALIASES_EVENT } from '../eventTypes';
import { channel, said, signIn, until } from '../testing';

let ana: ChatSession;
let bia: ChatSession;
let room: string;

beforeAll(async () => {
  [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  room = await channel(ana, [bia]);
});

it('loses none of several quick changes of the aliases', async () => {
  // Older versions of the app saved aliases of this name.
  await ana.changeAccountData(ALIASES_EVENT, () => ({ list: { evento: { text: 'festa!' } } }));
  await ana.saveAlias('um', { text: ' 1 ' });
  // These calls start together, so each write must build on the result of the one before it. If
  // two bumps began from the same content, `uses` would end at 1 instead of 2. The refusal of
  // 'três' is swallowed here so that it doesn't end the whole batch.
  await Promise.all([
    ana.saveAlias('/Dois', { text: '2' }),
    ana.bumpAlias('um'),
    ana.removeAlias('hua'),
    ana.bumpAlias('um'),
    ana.saveAlias('três', { text: '3' }).catch(() => {}),
  ]);
  // '/Dois' is stored under the key 'dois'. 'hua' was never in the own list: removing a default
  // alias just adds its name to the hidden ones.
  expect([...ana.aliasDefs().keys()]).toEqual(['evento', 'um', 'dois']);
  expect(ana.aliasDefs().get('um')).toMatchObject({ text: '1', uses: 2 });
  expect(ana.hiddenDefaults()).toEqual(['hua']);
  for (const name of ['join', 'Enquete'])
    await expect(ana.saveAlias(name, { text: 'x' })).rejects.toThrow(/^\/(join|enquete) já é um comando do app/);
});

it('puts the own aliases before those of the channel, and these before the default ones', async () => {
  await Promise.all([
    ana.saveChannelAlias(room, 'rs', 'canal'),
    ana.saveChannelAlias(room, '/HAHA', 'canal'),
    ana.saveAlias('haha', { text: 'meu' }),
    ana.saveAlias('kkk', { text: 'só lá', channels: ['!outra:x'] }),
  ]);
  const aliases = ana.aliasesFor(room);
  // 'kkk' gives undefined although a default alias has that name: an own alias hides the default
  // one even in rooms where the own one doesn't work.
  expect(['rs', 'haha', 'kkk'].map((name) => aliases.get(name))).toEqual(['canal', 'meu', undefined]);
  expect(ana.aliasesFor('!outra:x').get('kkk')).toBe('só lá');
  await until(() => bia.channelAliases(room).size === 2);
  await expect(bia.removeChannelAlias(room, 'rs')).rejects.toThrow('só operadores do canal apagam aliases do canal');
  await ana.removeChannelAlias(room, 'rs');
  await until(() => bia.channelAliases(room).size === 1);
});

it('writes in the colours of the user, where the channel takes any', async () => {
  await bia.setWriteColor(4, 1);
  // Leaving out the background keeps the stored one, so colour 3 still comes with background 1, as
  // '03,01'. Passing null, as below, removes it.
  await Promise.all([bia.setWriteColor(5), bia.setWriteColor(3)]);
  expect(bia.colored(room, 'oi')).toBe('\x0303,01oi\x0f');
  expect(bia.colored(room, '\x0307oi')).toBe('\x0307oi');
  const saving = bia.setWriteColor(3, null);
  // Checked before `saving` is awaited: the new choice has to count at once, without waiting for
  // the server.
  expect(bia.colored(room, 'oi')).toBe('\x0303oi\x0f');
  await saving;

  await ana.submit(room, '/mode +c');
  await until(() => bia.modeFlags(room).c);
  // bia still has a colour set, yet plain text must pass in a +c channel: it goes out uncoloured
  // instead of being refused.
  expect(await bia.submit(room, 'sem cor')).toEqual({});
  await until(() => ana.timeline(room).some(({ body }) => body === 'sem cor'));
  await bia.submit(room, '/kkk');
  // The default alias loses its colours but keeps the bold code \x02, which +c doesn't concern.
  await until(() => ana.timeline(room).some(({ body }) => body === '\x02KKKKKKKKKK\x0f'));
  expect(await bia.submit(room, '\x0304cor')).toEqual({
    error: expect.stringContaining('não aceita mensagens com cor'),
  });
});

it('keeps messages at hand, without the text of encrypted ones', async () => {
  await ana.submit(room, 'guarde');
  const line = await until(() => ana.timeline(room).find(({ body, pending }) => body === 'guarde' && !pending));
  const secret = { ...line, id: '$outra', encryptedRoom: true } as const;
  expect(await Promise.all([ana.toggleSaveMessage(room, line), ana.toggleSaveMessage(room, secret)])).toEqual([
    true,
    true,
  ]);
  expect(ana.savedMessages()).toMatchObject([
    { eventId: '$outra', body: '' },
    { eventId: line.id, body: 'guarde' },
  ]);
  expect(await ana.toggleSaveMessage(room, line)).toBe(false);
  expect(ana.isMessageSaved(room, line.id)).toBe(false);
});

it('tries an alias out for the user alone', async () => {
  await ana.saveChannelAlias(room, 'oi', 'olá, $1');
  await until(() => ana.channelAliases(room).has('oi'));
  expect([ana.testChannelAlias(room, '/oi', 'bia'), ana.testChannelAlias(room, 'nenhum')]).toEqual(['olá, bia', null]);
  expect(said(ana, room).join()).not.toContain('olá');
});
