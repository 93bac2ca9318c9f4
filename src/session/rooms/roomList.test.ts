/*
 * Signs several users in to a test server and checks which rooms a user's list holds, what an
 * entry says and when it is made again. One session acts while another watches through its own
 * sync, so effects that cross between them are awaited with `until` before they are checked.
 */
import { expect, it } from 'vitest';
import { person } from '../../../server/testing';
import { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT } from '../eventTypes';
import { PRIVATE_TO } from '../lines/privateReplies';
import { channel, follow, say, signIn, testServer, until } from '../testing';

it('tells of a channel what its state, its people and its last message say', async () => {
  const [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  const id = await channel(bia, [ana]);
  await bia.client.sendStateEvent(id, 'm.room.topic' as never, { topic: 'gatos' } as never);
  // `writeState` replaces the record whole, while `setLiveChannel` changes one field of what it
  // reads, so `extra` shows whether unknown fields survive that.
  await bia.writeState(id, CHANNEL_EVENT, { min_age: 16, language: 'pt-BR', extra: 1 });
  await bia.setLiveChannel(id, true);
  await say(bia, id, `oi ${ana.userId}`);
  await ana.setFavorite(id, true);
  await until(() => ana.room(id)?.lastBody && ana.room(id)?.favorite);

  const alias = ana.client.getRoom(id)!.getCanonicalAlias()!;
  expect(ana.room(id)).toMatchObject({
    kind: 'channel',
    name: alias.slice(1).split(':')[0],
    alias,
    topic: 'gatos',
    lastBody: `oi @${ana.myName()}`,
    lastSender: bia.myName(),
    lastSenderId: bia.userId,
    joined: 2,
    encrypted: false,
    registered: true,
    minAge: 16,
    language: 'pt-BR',
    live: true,
  });
  expect(ana.client.getRoom(id)!.currentState.getStateEvents(CHANNEL_EVENT, '')!.getContent().extra).toBe(1);
  await until(() => ana.room(id)!.unread === 1);

  await ana.setFavorite(id, false);
  await until(() => !ana.room(id)!.favorite);
});

it('makes one entry again for one new message, and none for typing or presence', async () => {
  const account = await person(testServer(), 'ana');
  const [first, bia] = await Promise.all([signIn(account), signIn('bia')]);
  const ids: string[] = [];
  for (let i = 0; i < 12; i += 1) ids.push(await channel(bia, [first]));
  const device = await ChatSession.login(account.baseUrl, account.userId, account.password);
  const ana = await signIn(device);
  const made = new Set<string>();
  const { summarize } = ana;
  // `entryReader` looks `summarize` up on the session at each call, so replacing it here catches
  // the rooms whose entries are made.
  ana.summarize = (room, partner) => {
    made.add(room.roomId);
    return summarize.call(ana, room, partner);
  };
  ana.emit();
  const before = ana.rooms();
  expect(made.size).toBe(12);

  made.clear();
  await say(bia, ids[3]!, 'oi');
  await until(() => ana.rooms()[0]!.unread);
  const after = ana.rooms();
  expect(after[0]).toMatchObject({ id: ids[3], lastBody: 'oi' });
  // Compared by identity: the entries of the other 11 rooms must be the same objects as before,
  // not equal copies.
  for (const entry of after.slice(1)) expect(before).toContain(entry);
  expect([...made]).toEqual([ids[3]]);

  made.clear();
  await bia.client.sendTyping(ids[3]!, true, 5000);
  await bia.setMyPresence('busy');
  // Both signs must have reached ana first, else the checks below would hold only because nothing
  // had come yet.
  await until(() => ana.presenceOf(bia.userId) === 'busy' && ana.client.getRoom(ids[3])!.getMember(bia.userId)!.typing);
  expect(ana.rooms()).toBe(after);
  expect(made.size).toBe(0);
});

it('leaves out what an app wrote to others', async () => {
  const [ana, app] = await Promise.all([signIn('ana'), signIn('app')]);
  const id = await channel(app, [ana]);
  await say(app, id, 'para todos');
  await say(app, id, 'só para ela', { [PRIVATE_TO]: ['@zed:srv'] });
  await until(() => ana.room(id)?.lastBody === 'só para ela');
  // Until the sender counts as an app, its line to somebody else shows like any other. From here
  // on the summary falls back to the line before it.
  ana.setAppBots([app.userId]);
  expect(ana.room(id)!.lastBody).toBe('para todos');
  await say(app, id, 'só para você', { [PRIVATE_TO]: [ana.userId] });
  await until(() => ana.room(id)!.lastBody === 'só para você');
});

it('keeps a channel that the user was taken out of, until the user closes it or returns', async () => {
  const [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  const id = await channel(bia, [ana]);
  const left = () => ana.room(id)?.left;
  await bia.client.kick(id, ana.userId, ' flood ');
  await until(left);
  expect(left()).toMatchObject({ by: bia.myName(), banned: false, reason: 'flood', canReturn: true });

  await ana.returnTo(id);
  // `left()` is also undefined for a room that is not listed, so the entry itself is checked too.
  await until(() => ana.room(id) && !left());
  await bia.client.ban(id, ana.userId);
  await until(left);
  expect(left()).toMatchObject({ banned: true, canReturn: false });
  await expect(ana.returnTo(id)).rejects.toThrow();
  await bia.client.unban(id, ana.userId);
  await until(() => left()?.unbanned);

  const closing = ana.closeLeft(id);
  // Checked before the await: `closeLeft` notes the room as dismissed before its first pause, so
  // it vanishes at once.
  expect(ana.room(id)).toBeUndefined();
  await closing;
  await bia.client.invite(id, ana.userId);
  await follow(ana, id);
  // The room was dismissed above, so this removal shows only if coming back has undone that.
  await bia.client.kick(id, ana.userId);
  await until(left);
  await ana.returnTo(id);
  await until(() => ana.room(id) && !left());
  await ana.leaveRoom(id);
  await ana.leaveRoom(id); // A retry after a lost response, or somebody's kick a moment before.
  expect(ana.room(id)).toBeUndefined();

  const unknown = await channel(bia, []);
  await bia.client.ban(unknown, ana.userId);
  // Ana was never in, so `leftInfo` finds no earlier membership and the room stays unlisted.
  // Waiting for the ban proves that the sync has brought it.
  await until(() => ana.client.getRoom(unknown)?.getMyMembership() === 'ban');
  expect(ana.room(unknown)).toBeUndefined();
});
