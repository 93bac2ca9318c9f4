/*
 * Tests how people from bridged networks are recognized in message contents, named, and listed
 * beside the members of a channel. `bridged` builds the content of a message, and `external` turns
 * one into a user that the later tests reuse. The labels made from members and external users are
 * then applied to member lists and lines. `link` supplies a channel with three links, from which
 * single tests override fields.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { damaged, misfit } from '../community/damaged.testing';
import type { ChatLine, MemberEntry } from '../session/records';
import {
  alvoEhOCanalHibrido,
  CHAVE_EXTERNO,
  type ChannelLink,
  chaveVisual,
  type ExternalUser,
  estadoVinculo,
  externoDoEvento,
  externoPorId,
  externosComAutores,
  externosDoVinculo,
  idExterno,
  linhasComRotulos,
  membrosComExternos,
  podeAdicionarVinculo,
  rotulosDoCanal,
  slugRede,
} from './channelLinks';

const bridged = (rede: unknown, nick: unknown, name?: unknown) => ({
  [CHAVE_EXTERNO]: { rede, nick, rede_nome: name },
});
/**
 * The network serves as its own display name. Both arguments must be valid, since
 * `externoDoEvento` gives null otherwise.
 */
const external = (network: string, nick: string): ExternalUser => externoDoEvento(bridged(network, nick, network))!;
const member = (id: string, name: string) => ({ id, name }) as MemberEntry;

it('names the author of a bridged message', () => {
  const author = externoDoEvento(bridged('Rede Águia!', '@Nuvem', ' Rede/Sul\n '))!;
  // The network becomes a slug without accent or `!`, and the nick loses its `@` and capitals. The
  // display name loses its slash, the sign that labels put between nick and network.
  expect(author).toMatchObject({ rede: 'rede-aguia', redeNome: 'RedeSul', nick: 'nuvem' });
  expect(author.vhost).toMatch(/^nuvem@rede-aguia\../);
  expect(idExterno(author)).toBe('irc:rede-aguia:nuvem');
  // Nothing is left of this name once cleaned, so the slug stands in for it.
  expect(externoDoEvento(bridged('x', 'ana', ' / '))?.redeNome).toBe('x');
});

it.each([
  ['no author', {}],
  ['a network without letters', bridged('!!!', 'ana')],
  ['a nick that is none', bridged('x', '1ana')],
  ['a nick of 31 characters', bridged('x', 'a'.repeat(31))],
  ['a nick that is a number', bridged('x', 5)],
])('finds nobody in a message with %s', (_, content) => {
  expect(externoDoEvento(content)).toBeNull();
});

it('reads any content as a whole author or none', async () => {
  const sample = bridged('Rede Sul', '@Ana', 'Rede Sul');
  await fc.assert(
    fc.property(damaged(sample), (content) => {
      const author = externoDoEvento(content);
      // Finding nobody is a fair result for damaged content. An author that is found must have the
      // same shape as the one from the undamaged sample.
      if (author) expect(misfit(author, externoDoEvento(sample))).toBe('');
    }),
  );
});

// Only an external user gets the network added, and only when the nick appears more than once.
// Members keep their names, even two that look alike.
it.each<[string, MemberEntry[], ExternalUser[], string[]]>([
  [
    'a member and an external user',
    [member('@n:vorla', 'Nuvem')],
    [external('Rede Sul', 'nuvem')],
    ['Nuvem', 'nuvem/Rede Sul'],
  ],
  [
    'users of two networks',
    [],
    [external('Rede A', 'nuvem'), external('Rede B', 'nuvem')],
    ['nuvem/Rede A', 'nuvem/Rede B'],
  ],
  ['two members', [member('@a:vorla', 'Nuvem'), member('@b:vorla', 'nuvem')], [], ['Nuvem', 'nuvem']],
  ['people with different nicks', [member('@a:vorla', 'Ana')], [external('Rede A', 'bia')], ['Ana', 'bia']],
])('tells %s apart', (_, members, externals, labels) => {
  // A map gives its values in the order of insertion, so this also fixes that members come before
  // external users.
  expect([...rotulosDoCanal(members, externals).values()]).toEqual(labels);
});

it('compares nicks as people see them', () => {
  // Lowercasing alone would leave `ß` unequal to `ss`.
  expect(chaveVisual('Straße')).toBe(chaveVisual('STRASSE'));
  expect(chaveVisual('ａｎａ')).toBe(chaveVisual('Ana'));
  // JavaScript lowercases a final `Σ` to `ς`, so plain lowercasing would not give the `σ` of the
  // other text.
  expect(chaveVisual('ΟΔΟΣ')).toBe(chaveVisual('οδοσ'));
  expect(['  São Paulo IRC ', '¡!'].map((name) => slugRede(name))).toEqual(['sao-paulo-irc', '']);
});

/**
 * The first link is inactive, and the third has no slug, so its network has to be recognized by
 * its name.
 */
const link = (fields: Partial<ChannelLink> = {}): ChannelLink => ({
  vinculos: [
    { id: '1', canal: '#off', rede: { id: 'o', nome: 'Rede Off', slug: 'off' }, ativo: false, estado: 'parado' },
    { id: '2', canal: '#sul', rede: { id: 's', nome: 'Rede Sul', slug: 'sul' }, ativo: true, estado: 'CONECTADO' },
    { id: '3', canal: '#norte', rede: { id: 'n', nome: 'Norte' }, ativo: true, estado: 'x' },
  ],
  modo: 'hub_only',
  limite: 0,
  externos: [],
  ...fields,
});

it('lists who the active links bring, each once', () => {
  // Five entries leave two people: `off` is not active, `d e` is no nick, and the two entries for
  // `bia` give one user under `sul`.
  const people = [
    { rede: 'NORTE', nick: 'ana' },
    { rede: '', nick: 'bia' },
    { rede: 'sul', nick: '@Bia' },
    { rede: 'off', nick: 'caio' },
    { rede: 'sul', nick: 'd e' },
  ];
  const listed = externosDoVinculo(link({ externos: people }));
  expect(listed.map(idExterno)).toEqual(['irc:norte:ana', 'irc:sul:bia']);

  const lines = ['bia', 'eva'].map((nick) => ({ externo: external('sul', nick) }) as ChatLine);
  // `bia` is listed already, so of the two authors only `eva` is added, at the end.
  expect(externosComAutores(listed, lines).map(({ nick }) => nick)).toEqual(['ana', 'bia', 'eva']);
  expect(externoPorId('irc:norte:ana', listed)).toBe(listed[0]);
});

it('knows the room for more links and the state of one', () => {
  // The limit of 0 in `link` means no limit. With a limit of 3 the channel is full, so its
  // inactive link counts as well.
  expect(podeAdicionarVinculo(link())).toBe(true);
  expect(podeAdicionarVinculo(link({ limite: 3 }))).toBe(false);
  expect(podeAdicionarVinculo(null)).toBe(false);
  expect(estadoVinculo('CONECTADO')).toEqual({ texto: 'Conectado', ok: true });
  // Every plain object inherits `constructor`, so a careless lookup by state would find something
  // for it.
  expect(estadoVinculo('constructor')).toEqual({ texto: 'Estado desconhecido', ok: false });
});

it('puts the labels on members and lines, and keeps what it need not change', () => {
  const native = member('@n:vorla', 'Nuvem');
  const user = external('Rede Sul', 'nuvem');
  const members = membrosComExternos([native], [user]);
  // `toBe` demands the same object, not an equal copy: an entry that needs no new label is passed
  // through.
  expect(members[0]).toBe(native);
  expect(members[1]).toMatchObject({ id: idExterno(user), name: 'nuvem/Rede Sul', externo: user });
  // The external user is already among the members and is passed again, yet must not be counted as
  // a third person.
  expect(rotulosDoCanal(members, [user]).size).toBe(2);

  const own = { sender: native.id, senderName: 'Nuvem' } as ChatLine;
  const foreign = { sender: idExterno(user), senderName: 'nuvem', externo: user } as ChatLine;
  const labels = rotulosDoCanal([native], [user]);
  const lines = linhasComRotulos([own, foreign], labels);
  expect(lines[0]).toBe(own);
  expect(lines[1]!.senderName).toBe('nuvem/Rede Sul');
  const plain = [own];
  // With no line to change, even the array itself comes back, so comparing by identity shows that
  // nothing changed.
  expect(linhasComRotulos(plain, labels)).toBe(plain);
});

it.each([
  [' #SALA ', true],
  ['&outra', true],
  ['#', false],
  ['sala', false],
  ['#nada', false],
])('takes /msg %j for the channel itself: %j', (target, itself) => {
  // Spaces and case don't count, and names from both lists match. A bare `#` is refused although
  // the second list holds one.
  expect(alvoEhOCanalHibrido(target, ['#sala'], ['&Outra', '#'])).toBe(itself);
});
