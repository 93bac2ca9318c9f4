/*
 * Checks the operator rows from the menu down to the request they cause. Two real test sessions
 * share a channel, while the product API is a stub that records each request in `asked` and
 * answers with an empty object. The table walks through menus by their labels and compares the
 * recorded text. The session flag `oper` is switched on by the tests and stays on, so the first
 * test has to read its rows before that.
 */
import { beforeAll, expect, it } from 'vitest';
import { ProductApi } from '../../api/ProductApi';
import type { AppContext } from '../../app/context';
import { primeSocial } from '../../people/services/socialCache';
import type { ChatSession } from '../../session/ChatSession';
import { channel, signInAll, until } from '../../session/testing';
import { channelItems } from './channelItems';
import { personItems } from './personItems';
import { appOf, choose, inside, shown } from './testing';

let [ana, oper] = [] as unknown as [ChatSession, ChatSession];
let room: string;
let app: AppContext;
/**
 * Holds one entry per request: the last part of the address, then the body. The table test empties
 * it before each row.
 */
let asked: string[] = [];

beforeAll(async () => {
  [ana, oper] = (await signInAll('ana', 'oper')) as [ChatSession, ChatSession];
  room = await channel(ana, [oper]);
  const api = new ProductApi(
    '',
    () => '',
    async (address, init) => {
      // Ids differ on each run, so the first occurrence of each is replaced by a fixed word. A
      // request to make ana leave reads `sapart {"user":"ana","room":"sala","reason":"x"}`.
      asked.push(
        `${String(address).split('/').at(-1)} ${init?.body ?? ''}`.replace(ana.userId, 'ana').replace(room, 'sala'),
      );
      // The stub writes the state event as the real API would, since the app waits for it to come by sync.
      const { type, content } = JSON.parse(String(init?.body ?? '{}'));
      // Only bodies with a `type` are state events. They are sent through ana's client, as she
      // made the channel, and the answer waits until the event is written.
      if (type) await ana.client.sendStateEvent(room, type, content);
      return Response.json({});
    },
  );
  // The session and the app context get the same stub, so requests made through either are
  // recorded.
  oper.product = api;
  app = { ...appOf(oper, {}, { openRoom() {} }), api };
  // The verified row is built from cached social data and is missing without it, so the setup
  // waits for the cache to call back.
  await new Promise<void>((resolve) => primeSocial(api, ana.userId, resolve));
  await until(() => !!oper.room(room));
});

const person = (modes?: string) => personItems(app, room, ana.userId, 'ana', () => {}, modes);
/**
 * `more` overrides fields of the real room entry, which lets a case pretend that the channel is
 * registered, locked or suspended.
 */
const ofChannel = (more = {}) => channelItems(app, { ...oper.room(room)!, ...more }, () => {});
const OPER = 'Operador global';

it('shows nothing of it without the flag, and all moderation at any level with it', () => {
  // Cuts each label at its first " (", so that hints don't matter to the comparison.
  const labels = () => shown([...person(), ...ofChannel()]).map((row) => row.replace(/ \(.*/, ''));
  const without = labels();
  oper.oper = true;
  // Only rows that the flag has added are compared, and further new rows are allowed.
  expect(labels().filter((label) => !without.includes(label))).toEqual(
    expect.arrayContaining([
      'Marcar como verificado',
      OPER,
      'Mudar tópico',
      'Modos do canal',
      'Bloqueados',
      'Configurações do canal',
    ]),
  );
  expect(shown(inside(ofChannel(), 'Modos do canal'))[0]).toMatch(/^Moderado/);
  // No user modes are passed here, so the submenu holds nothing but its loading row.
  expect(shown(inside(person(), OPER, 'Restringir mídia'))).toEqual(['Carregando…']);
});

// Each case gives the menu, the labels to follow, the text typed and a part of the expected
// request. Menus are functions because they must be built after the setup, with the flag on. In
// the lock case `invite_only: 1` is dropped since only `true` counts as locked.
it.each<[() => ReturnType<typeof person>, string[], string, string]>([
  [person, ['Marcar como verificado'], '', 'verified {"verified":true,"note":""}'],
  [person, ['Tirar do canal'], 'x', 'sapart {"user":"ana","room":"sala","reason":"x"}'],
  [person, ['Bloquear no canal'], 'x', 'state {"type":"net.brevantis.modes","content":{"bans":["ana"]}}'],
  [ofChannel, ['Mudar tópico'], 'x', 'state {"type":"m.room.topic","content":{"topic":"x"}}'],
  [ofChannel, ['Modos do canal', 'Moderado'], '', '"events_default":10'],
  [person, [OPER, 'Mudar apelido'], 'aninha', 'nick {"nick":"aninha"}'],
  [person, [OPER, 'Mudar vhost'], '', 'vhost {"vhost":""}'],
  [() => person('rc'), [OPER, 'Restringir mídia', 'Sem câmera'], '', 'modes {"change":"-c"}'],
  [person, [OPER, 'Tornar invisível'], '', 'modes {"change":"+H"}'],
  [person, [OPER, 'Fazer entrar'], '#ajuda', 'sajoin {"user":"ana","room":"#ajuda"}'],
  [person, [OPER, 'Fazer sair'], 'x', 'sapart {"user":"ana","room":"sala","reason":"x"}'],
  [person, [OPER, 'Banir da rede'], 'x', 'ban {"reason":"x"}'],
  [ofChannel, [OPER, 'Renomear'], '#novo', 'rename {"alias":"novo"}'],
  [
    () => ofChannel({ locked: { no_video: true, invite_only: 1 } }),
    [OPER, 'Fixar', 'Sem cores'],
    '',
    'lock {"locked":{"no_video":true,"no_colors":true}}',
  ],
  [ofChannel, [OPER, 'Mudar fundador', 'Uma pessoa'], '@rui', 'founder {"user":"rui"}'],
  [ofChannel, [OPER, 'Mudar fundador', 'Uma pessoa'], '@rui:x', 'founder {"user":"@rui:x"}'],
  [ofChannel, [OPER, 'Mudar fundador', 'O sistema'], '', 'founder {"system":true}'],
  [ofChannel, [OPER, 'Prazo', '30 dias'], '', 'expiry {}'],
  [ofChannel, [OPER, 'Prazo', 'Nunca'], '', 'expiry {"never":true}'],
  [() => ofChannel({ registered: true }), [OPER, 'Desregistrar'], 'x', 'unregister {"reason":"x"}'],
  [ofChannel, [OPER, 'Suspender', '6 horas'], 'x', 'block {"reason":"x","minutes":360}'],
  [ofChannel, [OPER, 'Bloquear canal'], 'x', 'block {"reason":"x","minutes":0}'],
  [() => ofChannel({ block: { until: 1 } }), [OPER, 'Tirar a suspensão'], '', 'block {"remove":true}'],
])('%#: sends what its row says', async (menu, way, typed, request) => {
  // Set again so that a case also works when it is run alone.
  oper.oper = true;
  asked = [];
  await choose(menu(), way, typed);
  expect(asked.join('\n')).toContain(request);
});

it('offers every role, and lifts bans, whatever the own level', async () => {
  ana.oper = true;
  const roles = inside(
    personItems({ ...app, session: ana }, room, oper.userId, 'oper', () => {}),
    'Cargo no canal',
  );
  expect(shown(roles)[0]).toMatch(/^Admin/);
  const [zed] = await signInAll('zed');
  const banned = zed.userId;
  await ana.ban(room, banned);
  await until(() => oper.bannedUsers(room).length > 0);
  oper.oper = true;
  expect(shown(personItems(app, room, banned, 'zed', () => {}))).toContain('Desbloquear no canal (/unban)');
});
