/*
 * Checks the menu that personItems builds, against test sessions and a stubbed product API. One
 * test drives moderation through a channel with three users, pressing rows and waiting until a
 * freshly built menu shows the result, so its steps depend on their order. The other runs once for
 * each state of a friendship.
 */
import { expect, it, vi } from 'vitest';
import { primeSocial, socialOf } from '../../people/services/socialCache';
import { channel, signIn, signInAll, until } from '../../session/testing';
import { personItems } from './personItems';
import { appOf, choose, inside, shown } from './testing';

it('moderates people of a lower role, as far as the own role goes', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const room = await channel(ana, [bia, caio], [50, 0]);
  // A menu is a snapshot of the session, so each check and each press builds a new one.
  const menu = (of: typeof ana, who: typeof ana) => personItems(appOf(of), room, who.userId, 'x', () => {});
  // Cuts the joined labels at the separator and header of the section, which gives undefined when
  // there is no such section.
  const moderation = (of: typeof ana, who: typeof ana) => shown(menu(of, who)).join().split('—,Moderação,')[1];

  expect(shown(menu(ana, ana))).toEqual(['Ver meu perfil', 'Quem é (/whois)']);
  expect(moderation(caio, bia)).toBeUndefined();
  expect(moderation(bia, ana)).toBeUndefined();
  expect(moderation(bia, caio)).toBe(
    'Cargo no canal (sem cargo),Silenciar no canal,Tirar do canal (/kick),Bloquear no canal (/ban)',
  );
  expect(shown(inside(menu(bia, caio), 'Cargo'))).toEqual(['Meio-operador (% +h)', 'Voz (+ +v)', '—', '[x] Sem cargo']);

  await choose(menu(bia, caio), ['Cargo', 'Voz']);
  await until(() => moderation(bia, caio)?.startsWith('Cargo no canal (+ voz)'));
  expect(shown(inside(menu(bia, caio), 'Cargo')).at(-1)).toBe('Sem cargo (-v)');

  await choose(menu(bia, caio), ['Silenciar', 'Por 10 minutos']);
  await until(() => /Devolver a voz \(até /.test(moderation(bia, caio)!));
  await choose(menu(bia, caio), ['Devolver']);
  await until(() => moderation(bia, caio)?.startsWith('Cargo no canal (sem cargo),Silenciar'));

  await choose(menu(bia, caio), ['Bloquear no canal'], 'chega');
  await until(() => moderation(bia, caio) === 'Desbloquear no canal (/unban)');
  await choose(menu(bia, caio), ['Desbloquear no canal']);
  // Lifting the ban doesn't bring caio back into the channel, so the row for /kick stays away.
  await until(() => moderation(bia, caio) === 'Cargo no canal (sem cargo),Silenciar no canal,Bloquear no canal (/ban)');
});

it.each([
  ['none', ['Adicionar amigo'], 'requestFriend'],
  ['outgoing', ['Cancelar pedido de amizade'], 'removeFriend'],
  ['incoming', ['Aceitar amizade', 'Recusar pedido de amizade'], 'acceptFriend'],
  ['friends', ['Desfazer amizade'], 'removeFriend'],
])('offers the next step of a friendship: %s', async (friend, steps, operation) => {
  const change = vi.fn(async () => {});
  const app = appOf(await signIn(), { userSocial: async () => ({ friend, following: true }), [operation]: change });
  const menu = () => personItems(app, undefined, '@bia:x', 'bia', () => {});
  // Nothing is cached yet, so the menu shows no follow and no friendship, whatever userSocial
  // would answer.
  expect(shown(menu())).toEqual([
    'Ver perfil',
    'Conversar (só amigos)',
    'Seguir',
    'Adicionar amigo',
    'Bloquear perfil',
    'Denunciar',
  ]);

  primeSocial(app.api, '@bia:x');
  await until(() => socialOf(app.api, '@bia:x'));
  // Drops the two rows for profile and talk, and the two for blocking and reporting.
  expect(shown(menu()).slice(2, -2)).toEqual(['Deixar de seguir', ...steps]);
  expect(menu().find((item) => item !== 'sep' && item.label === steps[0])).not.toHaveProperty('ask.run');
  await choose(menu(), [steps[0]!]);
  expect(change).toHaveBeenCalledWith('@bia:x');
});
