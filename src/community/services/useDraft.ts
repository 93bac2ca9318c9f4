import type { ChatSession } from '../../session/ChatSession';
import { useRefusal } from '../../ui/useAction';
import { useKept, useTyped } from '../../ui/useKept';
import { useAnexos } from './useAnexos';

const IDLE = { sending: false, error: '' };

/**
 * The draft of a topic or a reply. Its fields, attachments and sending state outlive the screen, so that coming back
 * neither loses it nor sends it twice.
 */
export function useDraft<Fields extends object>(session: ChatSession, roomId: string, place: string, blank: Fields) {
  const [fields, setFields] = useTyped(session, `forum ${place}`, blank);
  const [{ sending, error }, setProgress] = useKept(session, `forum sending ${place}`, IDLE);
  const anexos = useAnexos(session, roomId, place);
  const refusal = useRefusal();
  return {
    fields,
    anexos,
    sending,
    error,
    setFields,
    change: (some: Partial<Fields>) => setFields((before) => ({ ...before, ...some })),
    async send(work: () => Promise<void>, otherwise: string) {
      if (anexos.subindo) return;
      let isBusy = false;
      // Reads the stored state, not the rendered one: two taps can come before the next render.
      setProgress((progress) => {
        isBusy = progress.sending;
        return isBusy ? progress : { sending: true, error: '' };
      });
      if (isBusy) return;
      await work().then(
        () => setProgress(IDLE),
        (failure) => setProgress({ sending: false, error: refusal(failure, otherwise) }),
      );
    },
    drop() {
      setFields(blank);
      setProgress((progress) => ({ ...progress, error: '' }));
      anexos.clear();
    },
  };
}
