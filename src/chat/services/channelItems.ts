import type { AppContext } from '../../app/context';
import { DAY, HOUR } from '../../base/calendar';
import { channelVoiceItems } from '../../calls/services/channelVoiceItems';
import { canOpenConfig } from '../../channels/canOpenConfig';
import { nudgeSentFeedback } from '../../notify/services/nudgeFeedback';
import type { ChatSession } from '../../session/ChatSession';
import type { NotifyLevel, RoomEntry } from '../../session/records';
import { OPERATOR } from '../../text/levels';
import { placeOf } from '../leftTexts';
import { type MenuItem, menuOf, menuSection } from '../menuItem';
import { modeItem } from './modeItem';
import { operChannelItems } from './operItems';
import { profileItem, standingItems } from './personItems';

/** The menu of a conversation; `onLeft` runs once the user has left it. */
export function channelItems(app: AppContext, room: RoomEntry, onLeft: () => void): MenuItem[] {
  const { session } = app;
  const { id, name, favorite } = room;
  const isChannel = room.kind === 'channel';
  const voices = isChannel ? channelVoiceItems(app, room) : [];
  return menuOf(
    voices.length > 0 && [...voices, 'sep'],
    room.kind === 'dm' && room.dmUserId && partnerItems(app, room, room.dmUserId),
    notifyItem(session, room),
    {
      label: favorite ? 'Tirar dos favoritos' : 'Favoritar',
      icon: 'star',
      onPress: () => session.setFavorite(id, !favorite),
    },
    isChannel && informationItems(app, room),
    {
      label: 'Limpar a conversa',
      icon: 'eraser',
      hint: '/clear',
      ask: {
        title: 'Limpar a conversa?',
        noField: true,
        text: 'As mensagens de até agora somem para você, em todos os seus aparelhos. As outras pessoas continuam vendo.',
        danger: true,
        confirm: 'Limpar',
        run: () => session.clear(id),
      },
    },
    isChannel && menuSection('Moderação', staffItems(app, room)),
    isChannel && operChannelItems(app, room),
    isChannel && [
      'sep',
      {
        label: 'Denunciar canal',
        icon: 'flag',
        danger: true,
        onPress: () => app.report({ kind: 'channel', roomId: id, name: `#${name}` }),
      },
    ],
    'sep',
    leaveItem(session, room, onLeft),
  );
}

const LOST = {
  dm: 'As mensagens de vocês somem para você e não voltam.',
  group: 'As mensagens somem para você, e você não consegue voltar por conta própria.',
};

function leaveItem(session: ChatSession, room: RoomEntry, onLeft: () => void): MenuItem {
  const { id, kind, dmUserId } = room;
  const leave = async () => {
    // Else another room with the same partner would take this one's place in the list.
    const others = [...session.dmMap()].flatMap(([other, partner]) =>
      partner === dmUserId && other !== id && session.room(other) ? other : [],
    );
    for (const roomId of [...others, id]) {
      // The partner's next message invites the user back in, where the history would show again.
      if (kind === 'dm') await session.clear(roomId);
      await session.leaveRoom(roomId);
    }
    onLeft();
  };
  if (kind === 'channel') return { label: 'Sair do canal', icon: 'out', hint: '/part', danger: true, onPress: leave };
  return {
    label: 'Sair da conversa',
    icon: 'out',
    danger: true,
    ask: {
      title: `Sair d${placeOf(room)}?`,
      text: LOST[kind],
      noField: true,
      danger: true,
      confirm: 'Sair',
      run: leave,
    },
  };
}

/** Actions on the other person of a direct conversation. */
function partnerItems(app: AppContext, { id, name }: RoomEntry, partner: string): MenuItem[] {
  const { session } = app;
  return menuOf(
    session.isFriend(partner) && nudgeItem(session, id),
    profileItem(app, partner),
    standingItems(app, id, partner, name),
    'sep',
  );
}

function nudgeItem(session: ChatSession, roomId: string): MenuItem {
  const check = session.nudgeCheck(roomId);
  const wait = !check.ok && check.waitMs ? `espere ${Math.ceil(check.waitMs / 1000)} s` : 'indisponível';
  return {
    label: 'Chamar atenção',
    icon: 'zap',
    hint: check.ok ? '/atencao' : wait,
    onPress: async () => {
      const { error } = await session.nudge(roomId);
      if (error) throw new Error(error);
      nudgeSentFeedback();
    },
  };
}

const NOTIFY_HINTS: Record<NotifyLevel, string> = { all: 'todas', mentions: 'só menções', mute: 'silenciado' };

const MUTES = [
  { label: 'Por 1 hora', ms: HOUR },
  { label: 'Por 8 horas', ms: 8 * HOUR },
  { label: 'Por 24 horas', ms: DAY },
  { label: 'Até eu reativar' },
];

function notifyItem(session: ChatSession, { id, notify }: RoomEntry): MenuItem {
  const set = (level: NotifyLevel, ms?: number) => () => session.setNotify(id, level, ms && Date.now() + ms);
  return {
    label: 'Notificações',
    icon: notify === 'mute' ? 'bellOff' : 'bell',
    hint: NOTIFY_HINTS[notify],
    sub: menuOf(
      { label: 'Todas as mensagens', icon: 'bell', checked: notify === 'all', onPress: set('all') },
      { label: 'Só quando me marcarem', icon: 'at', checked: notify === 'mentions', onPress: set('mentions') },
      { label: 'Silenciar', header: true },
      MUTES.map(({ label, ms }) => ({ label, icon: 'bellOff', onPress: set('mute', ms) })),
      notify === 'mute' && { label: 'Reativar agora', icon: 'bell', onPress: set('all') },
    ),
  };
}

const informationItems = (app: AppContext, { id, name }: RoomEntry): MenuItem[] =>
  menuOf(
    { label: 'Informações sobre o canal', icon: 'info', hint: '/info', onPress: () => app.session.showInfo(id) },
    { label: 'Convidar por link', icon: 'link', onPress: () => app.inviteLink(id) },
    {
      label: 'Convidar',
      icon: 'users',
      ask: {
        title: `Convidar para #${name}`,
        field: 'Apelido ou endereço',
        required: true,
        confirm: 'Convidar',
        run: (who) => app.session.invite(id, who),
      },
    },
  );

/** What the user's role allows to change in a channel. */
function staffItems(app: AppContext, room: RoomEntry): MenuItem[] {
  const { session } = app;
  const { id, name, topic } = room;
  const own = session.oper ? Number.POSITIVE_INFINITY : session.powerOf(id, session.userId);
  const mayEdit = session.canEditChannel(id);
  return menuOf(
    (!session.modeFlags(id).t || own >= OPERATOR) && {
      label: 'Mudar tópico',
      icon: 'edit',
      hint: '/topic',
      ask: {
        title: `Tópico de #${name}`,
        field: 'Tópico (vazio tira)',
        initial: topic,
        confirm: 'Salvar',
        run: (text) => session.setTopic(id, text),
      },
    },
    mayEdit && modeItem(session, room),
    own >= session.levels(id).ban && bannedItem(session, id),
    canOpenConfig(app, id) && {
      label: 'Configurações do canal',
      icon: 'gear',
      onPress: () => app.nav.push({ k: 'channelSettings', roomId: id }),
    },
    !room.registered && !room.system && session.powerOf(id, session.userId) >= OPERATOR && registerItem(app, room),
  );
}

const registerItem = ({ api }: AppContext, { id, name }: RoomEntry): MenuItem => ({
  label: 'Registrar canal',
  icon: 'shield',
  ask: {
    title: `Registrar #${name}`,
    noField: true,
    text: 'Você vira Founder (~), o canal ganha as configurações e fica guardado mesmo quando todos saem.',
    confirm: 'Registrar',
    run: () => api.registerChannel(id),
  },
});

function bannedItem(session: ChatSession, roomId: string): MenuItem {
  const banned = session.bannedUsers(roomId);
  return {
    label: 'Bloqueados',
    icon: 'block',
    hint: String(banned.length),
    sub: [
      { label: banned.length ? 'Toque para desbloquear' : 'Ninguém bloqueado', header: true },
      ...banned.map(({ id, name }) => ({
        label: name,
        icon: 'check' as const,
        hint: '/unban',
        onPress: () => session.unban(roomId, id),
      })),
    ],
  };
}
