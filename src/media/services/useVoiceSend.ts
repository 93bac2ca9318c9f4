import { useEffect } from 'react';
import type { Outbox, Parcel } from '../../chat/services/outbox';
import { refuseMedia } from '../../session/account/restrictions';
import type { ChatSession } from '../../session/ChatSession';
import { silenced } from '../../session/messages/messageActions';
import { useVisitState } from '../../ui/useKept';
import { fmtDur } from '../sizes';
import { useVoiceRecorder, type VoiceRecording } from './useVoiceRecorder';

const VOICE_FAILED = 'Não deu para enviar o áudio.';

/** Records voice messages for a room and hands them to its outbox. */
export function useVoiceSend(session: ChatSession, roomId: string, outbox: Outbox) {
  const parcelOf = ({ blob, ms, waveform }: VoiceRecording): Parcel => ({
    send: () => session.sendVoice(roomId, blob, ms, waveform),
    note: 'Enviando mensagem de voz…',
    otherwise: VOICE_FAILED,
    unsent: { icon: 'mic', text: `Áudio não enviado · ${fmtDur(ms)}`, drop: 'Descartar a gravação' },
  });
  /** Keeps the room on the screen until the outbox has the recording, and does so itself. */
  const [, hold] = useVisitState('recording', false);
  const { start, stop, recording, ms, levels, halted } = useVoiceRecorder((voice) => {
    if (voice) outbox.keep(parcelOf(voice));
    hold(false);
  });
  useEffect(() => {
    if (recording) hold(true);
  }, [recording, hold]);

  /** Refuses before anything is recorded, not after. */
  const begin = async () => {
    refuseMedia(session);
    const refusal = silenced(session, roomId) || session.voiceBlocked(roomId);
    if (refusal) throw new Error(refusal);
    await start();
  };
  const finish = async (wanted: boolean) => {
    await outbox.run(async () => {
      const voice = await stop(wanted);
      if (voice) outbox.send(parcelOf(voice));
    }, VOICE_FAILED);
    hold(false);
  };

  return {
    onMic: () => outbox.run(begin, 'Não deu para gravar.'),
    /** While a recording runs. */
    live: recording ? { ms, levels, halted, onCancel: () => finish(false), onSend: () => finish(true) } : null,
  };
}
