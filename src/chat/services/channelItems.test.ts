import { expect, it, vi } from 'vitest';
import { POWER_LEVELS } from '../../session/channel/powers';
import { channel, friendsTalk, group, said, signInAll, until } from '../../session/testing';
import type { MenuItem } from '../menuItem';
import { channelItems } from './channelItems';
import { appOf, choose, inside, shown } from './testing';

const menuOf = (session: Parameters<typeof appOf>[0], roomId: string) =>
  channelItems(appOf(session), session.room(roomId)!, () => {});

/** The rows that ask for confirmation before something irreversible. */
const asking = (items: MenuItem[]) => items.flatMap((item) => (item !== 'sep' && item.ask?.danger ? item.label : []));

it('leaves a channel at once, also one that only lets invited people back', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const room = await channel(ana, [bia]);
  await ana.setModes(room, [{ sign: '+', mode: 'i' }]);
  await until(() => bia.modeFlags(room).i);
  expect(asking(menuOf(bia, room))).toEqual(['Limpar a conversa']);
  const onLeft = vi.fn();
  await choose(channelItems(appOf(bia), bia.room(room)!, onLeft), ['Sair do canal']);
  expect(onLeft).toHaveBeenCalledOnce();
});

it('brings nothing back that was said before the user left a direct conversation', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const room = await friendsTalk(ana, bia);
  await bia.submit(room, 'antes');
  await until(() => said(ana, room).length);
  // Another client of hers made a second room for the two.
  const { room_id: double } = await bia.client.createRoom({ is_direct: true, invite: [ana.userId] });
  await ana.client.joinRoom(double);
  await until(() => ana.doubles().get(double) === room);
  await choose(menuOf(ana, double), ['Sair da conversa']);
  await until(() => !ana.rooms().length);
  await until(() => bia.partnerLeft(room));
  await bia.submit(room, 'depois');
  await until(() => ana.inviteKey() === room);
  await ana.acceptInvites();
  await until(() => said(ana, room).includes('depois'));
  expect([said(ana, room), said(bia, room)]).toEqual([['depois'], ['antes', 'depois']]);
});

it('offers in a channel what the role allows, and changes its modes', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const room = await channel(ana, [bia], [25]);
  expect(shown(menuOf(bia, room))).toEqual([
    'Entrar na chamada do canal (voz)',
    'Chamada de vídeo no canal',
    'Começar sessão de voz',
    '—',
    'Notificações (todas)',
    'Favoritar',
    'Informações sobre o canal (/info)',
    'Convidar por link',
    'Convidar',
    'Limpar a conversa (/clear)',
    '—',
    'Denunciar canal',
    '—',
    'Sair do canal (/part)',
  ]);
  expect(shown(menuOf(ana, room)).slice(10, -4)).toEqual([
    '—',
    'Moderação',
    'Mudar tópico (/topic)',
    'Modos do canal (/mode)',
    'Bloqueados (0)',
    'Configurações do canal',
  ]);
  expect(shown(inside(menuOf(ana, room), 'Bloqueados'))).toEqual(['Ninguém bloqueado']);

  const modes = () => shown(inside(menuOf(ana, room), 'Modos'));
  expect(modes()).toContain('[x] Vídeo nas chamadas (-V)');
  await choose(menuOf(ana, room), ['Modos', 'Vídeo']);
  await choose(menuOf(ana, room), ['Modos', 'Modo lento', '10 segundos']);
  await choose(menuOf(ana, room), ['Modos', 'Limite', '50 pessoas']);
  await choose(menuOf(ana, room), ['Modos', 'Pôr senha'], 'segredo');
  await until(() => modes().includes('Tirar a senha (-k)'));
  expect(modes()).toEqual(
    expect.arrayContaining(['Vídeo nas chamadas (+V)', 'Modo lento (10 s)', 'Limite de pessoas (50)']),
  );
  expect(shown(inside(menuOf(ana, room), 'Modos', 'Modo lento'))).toContain('[x] 10 segundos (+W 10)');
  await choose(menuOf(ana, room), ['Modos', 'Modo lento', 'Desligado']);
  await until(() => modes().includes('Modo lento (desligado)'));

  await ana.changeState(room, POWER_LEVELS, (levels) => ({ ...levels, state_default: 25 }));
  await until(() => bia.canEditChannel(room));
  expect(shown(inside(menuOf(bia, room), 'Modos'))[0]).toBe('Só convite (+i)');
});

it('silences a conversation, and says so', async () => {
  const [ana] = await signInAll('ana');
  const room = await group(ana);
  await until(() => ana.room(room));
  expect(shown(menuOf(ana, room))).toEqual([
    'Notificações (todas)',
    'Favoritar',
    'Limpar a conversa (/clear)',
    '—',
    'Sair da conversa',
  ]);
  expect(asking(menuOf(ana, room))).toEqual(['Limpar a conversa', 'Sair da conversa']);
  await choose(menuOf(ana, room), ['Notificações', 'Por 1 hora']);
  await until(() => shown(menuOf(ana, room))[0] === 'Notificações (silenciado)');
  await choose(menuOf(ana, room), ['Notificações', 'Reativar agora']);
  await until(() => shown(menuOf(ana, room))[0] === 'Notificações (todas)');
});

it('asks a friend for attention, once in a while', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const room = await friendsTalk(ana, bia);
  await until(() => ana.nudgeCheck(room).ok);
  expect(shown(menuOf(ana, room)).slice(0, 4)).toEqual([
    'Chamar atenção (/atencao)',
    'Ver perfil',
    'Seguir',
    'Desfazer amizade',
  ]);
  await choose(menuOf(ana, room), ['Chamar']);
  expect(shown(menuOf(ana, room))[0]).toMatch(/^Chamar atenção \(espere \d+ s\)$/);
  await expect(choose(menuOf(ana, room), ['Chamar'])).rejects.toThrow(/^espere /);
});
