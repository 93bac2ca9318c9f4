/*
 * Sends staff commands through a real `ProductApi` whose fetch function is replaced by a fake that
 * records requests and gives the same reply to all of them. The tests compare those requests and
 * the text told to the user. The table runs while ana is no global operator; the last test gives
 * her that role, so it has to stay last.
 */
import { beforeAll, expect, it } from 'vitest';
import { ProductApi } from '../../api/ProductApi';
import type { ChatSession } from '../ChatSession';
import { channel, signIn } from '../testing';

let ana: ChatSession;
let room: string;
/** Requests that the commands sent to the product API, without those that the session sends by itself. */
let asked: string[] = [];
const bans = [
  { id: 7, cidr: '10.0.0.0/8', active: false },
  { id: 8, cidr: '10.1.2.3/32', active: true, banned_by: '@zed:x', reason: 'spam' },
];

beforeAll(async () => {
  ana = await signIn('ana');
  room = await channel(ana, []);
  ana.product = new ProductApi(
    'https://api.test',
    () => 'token',
    async (address, init) => {
      const path = decodeURIComponent(String(address).slice('https://api.test'.length));
      if (/oper|modes|users/.test(path)) asked.push(`${init?.method} ${path} ${init?.body ?? ''}`.trim());
      // One object serves every endpoint, each caller picking its own fields. It has no `until`,
      // which is why a ban asked for 2h is reported as "sem prazo".
      return Response.json({ modes: 'rx', bans, cidr: '10.1.2.3/32', disconnected: 2 });
    },
  );
});

const OPERATOR_ONLY = 'só operador global bloqueia por IP';

// Each row holds the typed line, the requests expected and the text told. "{me}" is filled in
// inside the test, since ana isn't signed in yet when the table is built.
it.each([
  ['/umode', ['GET /v1/users/{me}'], 'Seus modos: +rx'],
  ['/umode +x', ['PUT /v1/me/modes {"change":"+x"}'], 'Seus modos agora: +rx'],
  ['/umode @zed:x +B', ['PUT /v1/oper/users/@zed:x/modes {"change":"+B"}'], 'Modos de zed agora: +rx'],
  ['/sajoin zed:x #festa', ['POST /v1/oper/sajoin {"user":"@zed:x","room":"#festa"}'], 'Feito: /sajoin zed #festa'],
  [
    '/sapart zed:x #festa chega  disso',
    ['POST /v1/oper/sapart {"user":"@zed:x","room":"#festa","reason":"chega disso"}'],
    'Feito: /sapart zed #festa chega  disso',
  ],
  ['/gban zed:x', [], 'uso: /gban pessoa motivo'],
  ['/ungban zed:x', ['DELETE /v1/oper/users/@zed:x/ban'], 'Feito: /ungban zed'],
  ['/gline 10.1.2.3 spam', [], OPERATOR_ONLY],
  ['/glines', [], OPERATOR_ONLY],
])('%s asks %j and tells "%s"', async (line, requests, told) => {
  asked = [];
  const { error } = await ana.submit(room, line);
  expect(asked).toEqual(requests.map((request) => request.replace('{me}', ana.userId)));
  // A refusal comes back as `error`; a success shows as the last line of the timeline.
  expect(error ?? ana.timeline(room).at(-1)?.body).toBe(told);
});

it('hides whoever makes themselves invisible', async () => {
  // The `i` comes after a minus group, so the sign nearest before it has to count. The following
  // '+R' names neither `i` nor `H` and must leave the presence alone.
  await ana.submit(room, '/umode +x-R+i');
  expect(ana.myPresence()).toBe('offline');
  await ana.submit(room, '/umode +R');
  expect(ana.myPresence()).toBe('offline');
  await ana.submit(room, '/umode -i');
  expect(ana.myPresence()).toBe('online');
});

it('bans addresses for global operators', async () => {
  Object.assign(ana, { oper: true });
  const told = async (line: string) => {
    const before = ana.timeline(room).length;
    const { error } = await ana.submit(room, line);
    return (
      error ??
      ana
        .timeline(room)
        .slice(before)
        .map(({ body }) => body)
    );
  };
  asked = [];
  expect(await told('/gline 10.1.2.3 2h spam')).toEqual([
    'Bloqueio por IP: 10.1.2.3/32 (sem prazo): spam · 2 contas caíram',
  ]);
  expect(await told('/ungline 10.1.2.3')).toEqual(['Bloqueio por IP tirado: 10.1.2.3/32']);
  expect(await told('/ungline 10.0.0.0/8')).toBe('nenhum bloqueio ativo para 10.0.0.0/8');
  expect(await told('/glines')).toEqual([
    'Bloqueios por IP ativos:',
    '10.1.2.3/32 · sem prazo · por zed: spam',
    'Fim da lista.',
  ]);
  expect(asked.filter((request) => !request.startsWith('GET'))).toEqual([
    'POST /v1/oper/ip-bans {"target":"10.1.2.3","reason":"spam","duration":"2h"}',
    'DELETE /v1/oper/ip-bans/8',
  ]);
});
