/*
 * Shows the browser's camera in a video element and takes photos and films from it. An effect
 * opens a stream for the side that `front` names and stops it when that changes or the component
 * goes; the torch, `photo` and `record` all work on this stream. The microphone is opened for each
 * recording and closed after it.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { ignore } from '../../base/ignore';
import { dimsOf } from '../../media/galleryItems';
import { measureVideo } from '../files/pickFiles.web';
import { newCanvas, saveCanvas } from './canvas.web';
import type * as native from './Viewfinder';

const end = (stream?: MediaStream) => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

/** Some browsers don't report a permission that was granted for this visit only. */
let wasAllowed = false;

export const cameraPermission: typeof native.cameraPermission = {
  async read() {
    // Where the browser can't tell, `state` is undefined: then `wasAllowed` decides, and asking
    // stays possible.
    const state = (await navigator.permissions?.query({ name: 'camera' }).catch(() => null))?.state;
    return { granted: state === 'granted' || (wasAllowed && state !== 'denied'), canAskAgain: state !== 'denied' };
  },
  async ask() {
    try {
      // The camera is opened only to bring up the browser's question, and stopped at once.
      end(await navigator.mediaDevices.getUserMedia({ video: true }));
      wasAllowed = true;
    } catch (failure) {
      // Any other error is the camera's, and shows when it is opened.
      wasAllowed = (failure as Error).name !== 'NotAllowedError';
    }
    return cameraPermission.read();
  },
  async openSettings() {
    throw new Error('No navegador, a permissão fica no ícone ao lado do endereço do site.');
  },
};

/** Feature detection: most webcams have no torch. */
const light = async (stream: MediaStream | undefined, torch: boolean) => {
  const track = stream?.getVideoTracks()[0];
  if (track && 'torch' in track.getSettings()) await track.applyConstraints({ advanced: [{ torch } as object] });
};

export const Viewfinder: typeof native.Viewfinder = ({ ref, front, flash, torch, onReady, onFailure }) => {
  const video = useRef<HTMLVideoElement>(null);
  const [stream, setStream] = useState<MediaStream>();
  // Calls the newest `onFailure` without being a dependency of the effect, which would otherwise
  // reopen the camera whenever the callback changed.
  const failed = useEffectEvent(onFailure);

  useEffect(() => {
    // The async wrapper turns an error thrown at once, as where `mediaDevices` is undefined, into
    // a rejection that is handled below.
    const opening = (async () =>
      navigator.mediaDevices.getUserMedia({
        video: { facingMode: front ? 'user' : 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
      }))();
    let wanted = true;
    opening.then(
      (opened) => {
        if (!wanted) return;
        video.current!.srcObject = opened;
        // A track fires `ended` when the camera is lost, but not when `stop()` ends it, so the
        // cleanup reports no failure.
        opened.getVideoTracks()[0]?.addEventListener('ended', () => failed(''));
        setStream(opened);
      },
      ({ message }) => wanted && failed(message),
    );
    return () => {
      wanted = false;
      // Also stops a camera that opens only after the cleanup; until then there is no stream to
      // stop.
      ignore(opening.then(end));
    };
  }, [front]);

  useEffect(() => ignore(light(stream, torch)), [stream, torch]);

  useImperativeHandle(ref, () => ({
    async photo() {
      // While it switches cameras, the preview is black.
      if (!stream?.active || !video.current!.videoWidth) throw new Error('The camera shows no picture yet.');
      if (flash) await light(stream, true);
      const context = newCanvas(video.current!.videoWidth, video.current!.videoHeight);
      // This takes the video's own frame, so the mirroring of the front camera's preview is not in
      // the photo.
      context.drawImage(video.current!, 0, 0);
      if (flash) ignore(light(stream, false));
      return { uri: await saveCanvas(context, 0.9), video: false, dims: dimsOf(context.canvas), tipo: 'image/jpeg' };
    },
    async record(stop) {
      // Without a microphone the film is silent.
      const sound = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => undefined);
      try {
        // The user may have let go while the browser asked for the microphone. A signal that has
        // already aborted fires no event, so the recording would never end.
        if (stop.aborted || !stream) return;
        const film = await recorded(new MediaStream([...stream.getTracks(), ...(sound?.getTracks() ?? [])]), stop);
        // Turns the microphone off before the film is measured; `finally` does it for the other
        // ways out.
        end(sound);
        const uri = URL.createObjectURL(film);
        if ((await measureVideo(uri)).dims) return { uri, video: true, tipo: film.type };
        URL.revokeObjectURL(uri);
        throw new Error('The recording ended before its first picture.');
      } finally {
        end(sound);
      }
    },
  }));

  return (
    <video
      ref={video}
      autoPlay
      playsInline
      muted
      onLoadedData={onReady}
      style={{ position: 'absolute', width: '100%', height: '100%', objectFit: 'cover', scale: front ? '-1 1' : '1' }}
    />
  );
};

const recorded = (stream: MediaStream, stop: AbortSignal) =>
  new Promise<Blob>((resolve, reject) => {
    const recorder = new MediaRecorder(stream);
    // Started without a time slice, the recorder gives its data once, when it stops: the first
    // blob is the whole film.
    recorder.ondataavailable = ({ data }) => resolve(data);
    recorder.onerror = reject;
    stop.addEventListener('abort', () => recorder.stop());
    recorder.start();
  });
