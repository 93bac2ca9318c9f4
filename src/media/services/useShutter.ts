/*
 * Takes a photo or records a video through the viewfinder's ref. `foto` and `gravar` each wait in
 * `handOn`, which passes the capture to the caller or deletes its file. The `now` ref decides
 * whether a press may start something, while the two states only serve rendering. A video ends
 * through `parar`, which aborts the signal given to `record`; hiding the screen does the same.
 */
import { useEffect, useRef, useState } from 'react';
import { addHolder } from '../../base/holders';
import { release } from '../../platform/files/tempFiles';
import type { Shutter } from '../../platform/photos/Viewfinder';
import { useWhenHidden } from '../../ui/screenHidden';
import { useIsShown } from '../../ui/useIsShown';
import type { CapturaCamera } from '../galleryItems';

/** Takes photos and videos with the viewfinder that gets `view`. What comes after unmounting is deleted. */
export function useShutter(
  ready: boolean,
  onCapturar: ((captura: CapturaCamera) => void) | undefined,
  tell: (text: string) => void,
) {
  const view = useRef<Shutter>(null);
  const [recording, setRecording] = useState<'held' | 'handsFree' | null>(null);
  const [taking, setTaking] = useState(false);
  // A ref, since presses can come faster than renders.
  const now = useRef({ taking: false, recording: null as AbortController | null, onCapturar }).current;
  useEffect(() => {
    // Kept current because a capture can finish many renders after it began, and must reach the
    // newest callback.
    now.onCapturar = onCapturar;
  });
  useEffect(() => () => now.recording?.abort(), [now]);
  useEffect(() => addHolder(() => !!now.recording), [now]);
  const isShown = useIsShown();

  const handOn = async (capture: Promise<CapturaCamera | undefined>, otherwise: string) => {
    // After telling the user, the `void` expression yields undefined. So a failure does not throw,
    // and the callers go on to reset their flags.
    const captura = await capture.catch(() => void tell(otherwise));
    if (captura && isShown() && now.onCapturar) now.onCapturar(captura);
    else release(captura?.uri);
  };

  const foto = async () => {
    if (!view.current || !ready || now.taking || now.recording) return;
    // Set before the first await, so a second press in the same render already finds it.
    now.taking = true;
    setTaking(true);
    await handOn(view.current.photo(), 'Não foi possível tirar a foto.');
    now.taking = false;
    setTaking(false);
  };

  const gravar = async (how: 'held' | 'handsFree') => {
    if (!view.current || !ready || now.recording) return;
    // Serves both as the mark that a video is running and as the means to stop it.
    now.recording = new AbortController();
    setRecording(how);
    await handOn(view.current.record(now.recording.signal), 'Não foi possível gravar o vídeo.');
    now.recording = null;
    setRecording(null);
  };

  const parar = () => now.recording?.abort();
  useWhenHidden(parar);

  return {
    view,
    recording,
    taking,
    gravar,
    parar,
    tap: () => (now.recording ? parar() : foto()),
    alternarMaosLivres: () => (now.recording ? parar() : gravar('handsFree')),
  };
}
