/*
 * Builds the extra menu rows for global operators, on a person and on a channel. Each exported
 * function first checks `session.oper` and gives no rows without it; the helpers below rely on
 * that check. Rows read the state of the session or room when the menu is built, and a press sends
 * one change through the product API. Some then refresh local state, because the change has to
 * show without waiting for a reload.
 */
import type { AppContext } from '../../app/context';
import { counted } from '../../base/strings';
import { SUSPEND_CHOICES } from '../../channels/settings';
import { primeSocial, socialOf } from '../../people/services/socialCache';
import type { RoomEntry } from '../../session/records';
import { setVerifiedLocal } from '../../social/services/useVerified';
import { nickError } from '../../text/nick';
import { type MenuItem, menuOf } from '../menuItem';

// The menu rows of global operators (staff); for everybody else these functions return none. Dormant: nothing sets
// `session.oper` yet.

const operMenu = (rows: MenuItem[]): MenuItem[] => ['sep', { label: 'Operador global', icon: 'shield', sub: rows }];

export function verifyItems({ session, api }: AppContext, userId: string): MenuItem[] {
  // Without the flag, or while the person's social data isn't cached, there is no row: its label
  // and its action both depend on the present state.
  const social = session.oper && socialOf(api, userId);
  return menuOf(
    social && {
      label: social.verified ? 'Tirar o selo de verificado' : 'Marcar como verificado',
      icon: 'shield',
      onPress: async () => {
        // The server goes first: if it refuses, the rejection skips the next two steps and the
        // local badge stays as it was.
        await api.setVerified(userId, !social.verified);
        setVerifiedLocal(api, userId, !social.verified);
        primeSocial(api, userId);
      },
    },
  );
}

/**
 * The keys are the user mode letters that are sent, with a sign in front, by the media rows.
 */
const MEDIA_MODES = { m: 'Sem microfone', c: 'Sem câmera', v: 'Sem mensagens de voz', n: 'Sem chamadas' };

/** `modes` are the person's user modes, once they have loaded. */
export function operPersonItems(
  { session, api }: AppContext,
  roomId: string | undefined,
  userId: string,
  name: string,
  modes?: string,
): MenuItem[] {
  if (!session.oper) return [];
  // The one value decides the label, the hint and the change that is sent, so the three can't
  // disagree.
  const hiding = session.isInvisible(userId) ? '-H' : '+H';
  // `held` is a string of mode letters. With "rc", the camera row is checked and sends `-c`, while
  // the microphone row is unchecked and sends `+m`. An empty string means that no modes are held,
  // unlike `undefined`, which means they haven't loaded.
  const mediaRows = (held: string) =>
    Object.entries(MEDIA_MODES).map(([letter, label]) => {
      const checked = held.includes(letter);
      const change = (checked ? '-' : '+') + letter;
      return { label, checked, hint: change, onPress: () => api.setUserModes(userId, change) };
    });
  return operMenu(
    menuOf(
      {
        label: 'Mudar apelido',
        icon: 'edit',
        ask: {
          title: `Apelido de ${name}`,
          text: 'Troca o apelido que todo mundo vê. O nome da conta (usado para entrar) continua o mesmo.',
          field: 'Novo apelido (de 2 a 20 caracteres, sem espaço)',
          initial: name,
          required: true,
          confirm: 'Mudar apelido',
          run: async (nick) => {
            const error = nickError(nick);
            // Thrown before any request, so a nick that fails the check never reaches the API; the
            // message is the text from `nickError`.
            if (error) throw new Error(error);
            await api.setNick(userId, nick);
          },
        },
      },
      {
        label: 'Mudar vhost',
        icon: 'edit',
        ask: {
          title: `vhost de ${name}`,
          field: 'Host do /whois (vazio volta ao padrão)',
          confirm: 'Salvar',
          // The field isn't required, so an empty host is passed on as typed.
          run: (host) => api.setVhost(userId, host),
        },
      },
      {
        label: 'Restringir mídia',
        icon: 'micOff',
        hint: modes === undefined ? 'carregando' : undefined,
        sub: modes === undefined ? [{ label: 'Carregando…', header: true }] : mediaRows(modes),
      },
      {
        label: hiding === '-H' ? 'Tirar invisível' : 'Tornar invisível',
        icon: 'eye',
        hint: hiding,
        onPress: async () => {
          await api.setUserModes(userId, hiding);
          // The list is fetched after the mode change has been accepted, so that it can include
          // this person. It then goes to the session, from which the next menu reads who is
          // invisible.
          session.setHidden(await api.hiddenUsers());
        },
      },
      {
        label: 'Fazer entrar em um canal',
        icon: 'door',
        ask: {
          title: `Fazer ${name} entrar`,
          field: 'Canal (ex.: #ajuda)',
          required: true,
          confirm: 'Fazer entrar',
          run: (channel) => api.saJoin(userId, channel),
        },
      },
      roomId && {
        label: 'Fazer sair deste canal',
        icon: 'out',
        ask: {
          title: `Fazer ${name} sair`,
          field: 'Motivo (opcional)',
          danger: true,
          confirm: 'Fazer sair',
          // This row exists only when the menu was opened with a room, so `roomId` is set here.
          run: (reason) => api.saPart(userId, roomId, reason),
        },
      },
      {
        label: 'Banir da rede',
        icon: 'block',
        danger: true,
        ask: {
          title: `Banir ${name} da rede`,
          text: 'A pessoa sai de todos os canais com a mensagem de saída, é desconectada e não entra em mais nenhum canal. Ela ainda consegue entrar no app (para, no futuro, pedir ajuda).',
          field: 'Motivo (aparece na saída)',
          danger: true,
          required: true,
          confirm: 'Banir da rede',
          run: (reason) => api.networkBan(userId, reason),
        },
      },
    ),
  );
}

/**
 * The lock, founder and expiry rows are there for any channel. Unregistering is offered only for a
 * registered channel that doesn't belong to the system, and the last rows depend on whether the
 * channel is blocked.
 */
export function operChannelItems(app: AppContext, room: RoomEntry): MenuItem[] {
  const { session, api } = app;
  const { id, name } = room;
  if (!session.oper) return [];
  return operMenu(
    menuOf(
      {
        label: 'Renomear canal',
        icon: 'edit',
        ask: {
          title: `Renomear #${name}`,
          field: 'Novo nome (sem #)',
          initial: name,
          required: true,
          confirm: 'Renomear',
          // Drops one leading "#", so "#novo" and "novo" both send "novo".
          run: (typed) => api.renameChannel(id, typed.replace(/^#/, '')),
        },
      },
      lockItem(app, room),
      founderItem(app, room),
      expiryItem(app, room),
      room.registered &&
        !room.system && {
          label: 'Desregistrar canal',
          icon: 'block',
          danger: true,
          ask: {
            title: `Desregistrar #${name}`,
            text: 'O canal perde o registro: o Founder (~) cai para operador (@) e o canal é apagado, com todo o histórico, quando ficar vazio. Dá para registrar de novo depois.',
            field: 'Motivo (fica na auditoria)',
            danger: true,
            confirm: 'Desregistrar',
            run: (reason) => api.unregisterChannel(id, reason),
          },
        },
      blockItems(app, room),
    ),
  );
}

/**
 * The keys are the names under which a room's `locked` record keeps these modes, so they must
 * match it exactly.
 */
const LOCKS = {
  no_colors: 'Sem cores',
  no_voice_msgs: 'Sem mensagens de voz',
  video_only: 'Câmera obrigatória',
  no_video: 'Sem vídeo',
  invite_only: 'Só convite',
};

function lockItem({ api }: AppContext, { id, locked }: RoomEntry): MenuItem {
  // Keeps only entries that are exactly `true`: `{ no_video: true, invite_only: 1 }` becomes `{
  // no_video: true }`. It goes through the room's own keys, not those of LOCKS, so a lock without
  // a row here is kept when another one changes.
  const held = Object.fromEntries(Object.keys(locked).flatMap((mode) => (locked[mode] === true ? [[mode, true]] : [])));
  return {
    label: 'Fixar modos',
    icon: 'shield',
    sub: Object.entries(LOCKS).map(([mode, label]) => ({
      label,
      checked: mode in held,
      // Sends the whole set and not just the change. With `no_video` held, pressing "Sem cores"
      // sends both as `true`; pressing "Sem vídeo" sends `no_video: false`.
      onPress: () => api.lockModes(id, { ...held, [mode]: !held[mode] }),
    })),
  };
}

const founderItem = ({ session: { networkName }, api }: AppContext, { id, name }: RoomEntry): MenuItem => ({
  label: 'Mudar fundador',
  icon: 'shield',
  sub: [
    {
      label: 'Uma pessoa',
      icon: 'user',
      ask: {
        title: `Fundador de #${name}`,
        text: 'A pessoa não precisa estar no canal: vira Founder (~) e o canal fica registrado no nome dela. O fundador anterior passa a admin (&). Em canal antigo, quem criou a sala continua dono pelo protocolo do Matrix.',
        field: 'Apelido ou endereço (ex.: ana ou @ana:servidor)',
        required: true,
        confirm: 'Mudar fundador',
        // Strips a role symbol that was typed before a nick, but not the "@" of a user id.
        run: (who) => api.setFounder(id, who.replace(/^(?:[~&%+]|@(?![^@]*:))/, '')),
      },
    },
    {
      label: `O sistema (${networkName})`,
      icon: 'shield',
      ask: {
        title: `#${name} para o sistema`,
        noField: true,
        text: `O canal fica com o sistema (${networkName}): ninguém é Founder (~), e o fundador anterior passa a admin (&).`,
        confirm: 'Passar para o sistema',
        // The third argument chooses the system, so no person is named.
        run: () => api.setFounder(id, '', true),
      },
    },
  ],
});

/**
 * The default term in days. Choosing it sends no number, unlike the other terms.
 */
const USUAL_EXPIRY = 30;

/**
 * `null` stands for a channel that never expires.
 */
const EXPIRIES: [days: number | null, label: string][] = [
  [USUAL_EXPIRY, '30 dias (padrão)'],
  [60, '60 dias'],
  [90, '90 dias'],
  [180, '6 meses'],
  [365, '1 ano'],
  [null, 'Nunca expira'],
];

function expiryItem({ session, api }: AppContext, { id }: RoomEntry): MenuItem {
  // `null` and `undefined` differ here: `null` gives the hint "nunca" and checks the last row,
  // while `undefined` is counted as 0 days and checks none.
  const { expireDays } = session.expiryInfo(id);
  return {
    label: 'Prazo do registro',
    icon: 'clock',
    hint: expireDays === null ? 'nunca' : counted(expireDays ?? 0, 'dia'),
    sub: EXPIRIES.map(([days, label]) => ({
      label,
      checked: days === expireDays,
      // 30 becomes `undefined`, 60 is sent as 60, and `null` passes through as never.
      onPress: () => api.setExpiry(id, days === USUAL_EXPIRY ? undefined : days),
    })),
  };
}

/**
 * A blocked channel has a single row, which lifts the block; otherwise there is one row to suspend
 * it for a time and one to block it without an end.
 */
function blockItems({ api }: AppContext, { id, name, block }: RoomEntry): MenuItem[] {
  // Suspension and block share one record. Only the label tells them apart, by whether there is an
  // `until`, and both are lifted by the same call.
  if (block)
    return [
      {
        label: block.until ? 'Tirar a suspensão' : 'Desbloquear canal',
        icon: 'check',
        onPress: () => api.unblockChannel(id),
      },
    ];
  // Common to both questions: a reason must be typed, and the action is marked as dangerous.
  const grave = { danger: true, required: true };
  return [
    {
      label: 'Suspender canal',
      icon: 'clock',
      danger: true,
      sub: menuOf(
        { label: 'Por quanto tempo', header: true },
        SUSPEND_CHOICES.map(({ label, minutes }) => ({
          label,
          icon: 'clock',
          ask: {
            ...grave,
            title: `Suspender #${name} por ${label}`,
            text: `Como bloquear, mas com prazo: depois de ${label} o canal volta a aceitar gente sozinho.`,
            field: 'Motivo',
            confirm: 'Suspender',
            // `minutes` is what makes this a suspension: the choice of 6 hours passes 360.
            run: (reason) => api.blockChannel(id, reason, minutes),
          },
        })),
      ),
    },
    {
      label: 'Bloquear canal',
      icon: 'block',
      danger: true,
      ask: {
        ...grave,
        title: `Bloquear #${name}`,
        text: 'Todo mundo sai do canal com o motivo, e quem tentar entrar é recusado até alguém da equipe desbloquear.',
        field: 'Motivo (obrigatório)',
        confirm: 'Bloquear canal',
        // Without minutes the block has no end and lasts until somebody lifts it.
        run: (reason) => api.blockChannel(id, reason),
      },
    },
  ];
}
