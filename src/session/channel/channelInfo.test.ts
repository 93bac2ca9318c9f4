/*
 * Checks the lines that the services show inside a conversation: the greeting, a channel's
 * information and whois. Each test signs in its own ana and bia and makes a channel, so line
 * counts start from nothing. Product API answers are stubbed with productWith, holding just the
 * calls that the test needs.
 */
import { expect, it, vi } from 'vitest';
import { CHANNEL_EVENT } from '../eventTypes';
import { channelLabel } from '../rooms/roomState';
import { bodies, channel, nick, productWith, signInAll, until } from '../testing';

it('greets with the topic and the modes, once for each join', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const greetMe = vi.fn(async () => {});
  bia.product = productWith({ greetMe });
  const roomId = await channel(ana, []);
  // The surrounding spaces are deliberate: the greeting must show the topic untrimmed, hence the
  // two spaces after the colon below.
  await ana.setTopic(roomId, ' Gatos ');
  const label = channelLabel(ana.client.getRoom(roomId));
  for (const joins of [1, 2]) {
    await bia.joinRoomId(roomId);
    await until(() => bia.client.getRoom(roomId)?.getMyMembership() === 'join');
    // The session greets by itself after the join. Waiting for its modes line makes the explicit
    // greet below a second attempt, which must add nothing.
    await until(() => bodies(bia, roomId).some((body) => body.startsWith(`${label} define os modos +`)));
    await bia.greet(roomId);
    // Taking the whole list catches a repeated greeting, and also lines left over from the first
    // join in the second round.
    const [topic, by, ...others] = bodies(bia, roomId);
    expect(topic).toBe(`Tópico de ${label}:  Gatos `);
    expect(by).toMatch(`Tópico definido por ${nick(ana)} em `);
    expect(others).toEqual([`${label} define os modos +nst`, `entrou no ${label}.`]);
    expect(greetMe).toHaveBeenCalledTimes(joins);
    await bia.leaveRoom(roomId);
    await until(() => bia.client.getRoom(roomId)?.getMyMembership() === 'leave');
  }
});

it('tells about a channel', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia], [50]);
  await ana.writeState(roomId, CHANNEL_EVENT, { language: 'fr', registered: true });
  await until(() => bia.room(roomId)?.language);
  bia.product = productWith({ channelDiscovery: async () => ({ [roomId]: { peakOnline: 7 } }) });
  await bia.showInfo(roomId);
  expect(bodies(bia, roomId)).toEqual(
    expect.arrayContaining([
      `Fundador: ~${nick(ana)}`,
      'Língua oficial: Francês',
      'Entrada: aberta a todos',
      'Aparece em Descobrir: não',
      'Pessoas: 2 · 2 online',
      'Pico de pessoas online: 7',
      `Equipe: ~${nick(ana)}, @${nick(bia)}`,
      'Expira em 30 dias sem atividade (prazo: 30 dias)',
    ]),
  );
  const { room_id: group } = await bia.client.createRoom({ name: 'Turma' });
  await until(() => bia.room(group));
  await bia.showInfo(group);
  expect(bodies(bia, group).at(-1)).toBe('As informações só existem para canais.');
  // The group counts as asked although its answer was a refusal; a room nobody asked about gives
  // 0.
  expect([roomId, group, '!outra'].map((id) => bia.revealCount(id))).toEqual([1, 1, 0]);
});

it('tells about somebody', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia], [50]);
  await bia.setMyPresence('unavailable', 'almoço');
  await until(async () => (await ana.profile(bia.userId)).statusMsg);
  // Cuts the local lines at the last heading, so that an earlier whois doesn't mix into the
  // current answer.
  const answers = () => {
    const told = ana.local.get(roomId)!.map(({ body }) => body);
    return told.slice(told.lastIndexOf(`Informações de ${nick(bia)}`));
  };
  const channels = `Canais: @${channelLabel(ana.client.getRoom(roomId))}`;
  await ana.whois(roomId, nick(bia));
  // Drops the heading and the closing line and compares what lies between.
  expect(answers().slice(1, -1)).toEqual([`Host: ${ana.serverName()}`, 'Status: ausente: almoço', channels]);
  // The x in "xr" turns the host into "oculto". Ana is no oper yet, so the stubbed addresses must
  // not appear.
  ana.product = productWith({
    userInfo: async () => ({ modes: 'xr', ban_reason: 'spam' }),
    userIPs: async () => [{ ip: '10.0.0.1', lastSeen: Date.now() - 300_000 }],
  });
  await ana.whois(roomId, nick(bia));
  expect(answers().slice(1, -1)).toEqual([
    'Host: oculto',
    'Status: ausente: almoço',
    'Modos: +xr',
    channels,
    'Banido da rede: spam',
  ]);
  ana.oper = true;
  await ana.whois(roomId, nick(bia));
  // 300,000 ms are five minutes. The line shows up once oper is set.
  expect(answers().at(-2)).toBe('IP: 10.0.0.1 (visto há 5 min)');
  // The @ typed before the nick is missing from the reply.
  await ana.whois(roomId, '@Ninguém');
  expect(answers().at(-1)).toBe('Ninguém não existe.');
});
