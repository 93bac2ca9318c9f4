import type { ChatSession } from '../../session/ChatSession';
import { dropUnsent, keepUnsent, useUnsent } from './unsentVoice';
import { useVoiceRecorder, type VoiceRecording } from './useVoiceRecorder';

/** Runs something, and tells the user while it runs and when it fails; gives whether it went well. */
type Run = (work: () => Promise<unknown>, otherwise: string, note?: string) => Promise<boolean>;

/** Records voice messages for a room and sends them. One that does not go out waits in `unsent`. */
export function useVoiceSend(session: ChatSession, roomId: string, run: Run) {
  const { start, stop, recording, ms, levels } = useVoiceRecorder();
  const unsent = useUnsent(session, roomId);

  const send = async (voice: VoiceRecording) => {
    drop(voice);
    const sending = () => session.sendVoice(roomId, voice.blob, voice.ms, voice.waveform);
    const sent = await run(sending, 'Não deu para enviar o áudio.', 'Enviando mensagem de voz…');
    if (!sent) keepUnsent(session, roomId, voice);
  };
  const drop = (voice: VoiceRecording) => dropUnsent(session, roomId, voice);

  const finish = (wanted: boolean) =>
    run(async () => {
      const voice = await stop(wanted);
      if (voice) send(voice);
    }, 'Não deu para enviar o áudio.');

  return {
    onMic: () => run(start, 'Não deu para gravar.'),
    /** While a recording runs. */
    live: recording ? { ms, levels, onCancel: () => finish(false), onSend: () => finish(true) } : null,
    unsent,
    send,
    drop,
  };
}
