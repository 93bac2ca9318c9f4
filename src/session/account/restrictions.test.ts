/*
 * Checks what a session refuses to send or open, against a real test product API and against small
 * fakes. The first test follows a sanction from the staff into the session and out again, the
 * second tries several ways of sending a link, and the third goes through the states of a
 * friendship. The servers are started once and shared.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { impose } from '../../../server/product/safety/sanctions';
import { person, productApi, servers, type TestServers } from '../../../server/testing';
import { HOUR } from '../../base/calendar';
import { channel, friendships, productWith, signIn, signInAll, until } from '../testing';

let running: TestServers;
beforeAll(async () => {
  running = await servers();
});
// The arrow function reads `running` only at the end; when this line runs, it is still unset.
afterAll(() => running.stop());

it('learns what the staff has taken from the account, also from an API that comes late', async () => {
  const account = await person(running, 'ana');
  const sanction = impose(running.product, running.product.account(account.userId), 'sem_links', 'golpe');
  const ana = await signIn(account);
  // The sanction exists already, but without a product API the session can't know of it and lets
  // links pass.
  expect(ana.textCheck('exemplo.com')).toEqual({ ok: true });
  // Setting the API is enough to have the restrictions fetched; no refresh is called here.
  ana.product = productApi(running, account);
  await until(() => !ana.textCheck('exemplo.com').ok);
  expect(ana.getRestrictions()).toEqual({ media: false, links: true, reason: 'golpe' });

  // An API that can't be reached makes the refresh return false, and the restriction known before
  // stays in force.
  ana.product = productApi({ api: 'http://localhost:1' }, account);
  expect(await ana.refreshRestrictions()).toBe(false);
  expect(ana.textCheck('exemplo.com').ok).toBe(false);
  // The device's clock is ahead.
  ana.clockAhead = -HOUR;
  // By the device's own clock this restriction ends right now. With the hour of `clockAhead` taken
  // into account it still has time to run, so links stay blocked.
  ana.product = productWith({ myRestrictions: async () => ({ links: true, until: Date.now() }) });
  await ana.refreshRestrictions();
  expect(ana.textCheck('exemplo.com').ok).toBe(false);
  ana.product = productApi(running, account);
  // Moves the end of the sanction into the past at the server, so the next refresh clears it.
  sanction.until = Date.now() - 1;
  await ana.refreshRestrictions();
  expect(ana.getRestrictions()).toBeNull();
});

it('lets no blocked link out through a topic, a reply, a poll or an event', async () => {
  const ana = await signIn('ana');
  const roomId = await channel(ana, []);
  ana.setRestrictions({ media: false, links: true });
  // A topic without a link still goes out under the restriction, and gives the reply below
  // something to answer.
  const post = await ana.forumPost(roomId, 'Sem endereço', '');
  const link = 'https://exemplo.com';
  // Functions, so that each attempt starts only when its turn comes. The link hides in a different
  // place each time: Markdown in a body, a plain reply, one answer of a poll, and the event's own
  // link field.
  for (const send of [
    () => ana.forumPost(roomId, 'Veja', `[aqui](${link})`),
    () => ana.forumReply(roomId, post, link),
    () => ana.sendPoll(roomId, { question: 'Qual?', answers: ['este', link], multiple: false, anonymous: false }),
    () =>
      ana.createChannelEvent(roomId, { title: 'Já', description: '', starts: Date.now() + HOUR, mode: 'online', link }),
  ])
    await expect(send()).rejects.toThrow('envio de links bloqueado pela equipe');
});

it('opens private conversations with friends and the services only', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const answers: Record<string, string | undefined> = {};
  for (const state of ['none', 'incoming', 'outgoing', 'friends']) {
    // Puts bia in exactly one state per round, so each answer comes from that state alone.
    await ana.refreshFriends(friendships({ [state]: [bia] }));
    const check = ana.dmCheck(bia.userId);
    answers[state] = check.ok ? undefined : check.reason;
  }
  expect(answers).toEqual({
    none: 'envie um pedido de amizade primeiro',
    incoming: 'aceite o pedido de amizade desta pessoa para conversar em privado',
    outgoing: 'pedido de amizade enviado; aguarde a pessoa aceitar para conversar em privado',
    friends: undefined,
  });
  // A service needs no friendship, while one's own account is refused whatever the friends are.
  expect(ana.dmCheck('NickServ')).toEqual({ ok: true });
  expect(ana.dmCheck(ana.userId)).toEqual({ ok: false, reason: 'você não pode abrir conversa privada consigo mesmo' });
});
