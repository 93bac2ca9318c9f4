/*
 * Builds the voice entries of a channel's menu from the call state and mode flags as they are when
 * it is called. A channel the user has left gives none, and one whose call is live gives a single
 * entry back to it. Otherwise `callButtons` decides on joining by voice or video, and a separate
 * check decides on opening a named session. Each of these three entries ends in `startCall`, the
 * last one with the typed name.
 */
import type { AppContext } from '../../app/context';
import { cut, squeeze } from '../../base/strings';
import { type MenuItem, menuOf } from '../../chat/menuItem';
import { validSessionName } from '../../community/features';
import type { RoomEntry } from '../../session/records';
import { isLiveIn } from '../callState';
import { callButtons } from '../texts';
import { phoneOf } from './Phone';

const SESSION_NAME_MAX = 40;

/** Menu items to join, reopen or start a channel's calls. */
export function channelVoiceItems(app: AppContext, { id, name, left }: RoomEntry): MenuItem[] {
  const { session } = app;
  const { callState, startCall, showCall } = phoneOf(app);
  if (left) return [];
  const state = callState();
  if (isLiveIn(state, id)) {
    return [{ label: 'Voltar para a chamada', icon: 'phone', text: state.session, onPress: showCall }];
  }
  const flags = session.modeFlags(id);
  const { voice, video } = callButtons(flags);
  // Needs both the community's voice setting and the user's own right; the flag `N` rules it out
  // whatever those say.
  const mayStart = session.community(id).voice.on && !flags.N && session.canStartVoice(id);
  return menuOf(
    voice && {
      label: 'Entrar na chamada do canal',
      icon: 'phone',
      hint: flags.V ? 'só voz (-V)' : 'voz',
      onPress: () => startCall(id, false),
    },
    video && {
      label: 'Chamada de vídeo no canal',
      icon: 'video',
      text: flags.C ? 'câmera obrigatória (+C)' : undefined,
      onPress: () => startCall(id, true),
    },
    mayStart && {
      label: 'Começar sessão de voz',
      icon: 'volume',
      ask: {
        title: `Sessão de voz em #${name}`,
        field: 'Nome da sessão (ex.: Sala de estudos)',
        text: 'Uma sala de voz com nome dentro do canal, aberta enquanto tiver alguém.',
        confirm: 'Começar sessão',
        required: true,
        run(typed) {
          // The trim comes last because the cut can leave a space at the end. Pipes are dropped,
          // not refused: "a|b" becomes "ab".
          const voiceName = cut(squeeze(typed.replaceAll('|', '')), SESSION_NAME_MAX).trim();
          if (!validSessionName(voiceName)) throw new Error('Nome inválido: use até 40 caracteres, sem |.');
          startCall(id, false, voiceName);
        },
      },
    },
  );
}
