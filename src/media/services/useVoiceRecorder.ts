import { useEffect, useRef, useState } from 'react';
import { addHolder } from '../../base/holders';
import { ignore } from '../../base/ignore';
import { DEVICE_ERRORS } from '../../calls/devices';
import { blobAt } from '../../platform/files/tempFiles';
import { keepUntil, mayRecord, prepare, setRecording, useRecorder } from '../../platform/sound/voiceMessages';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import { useWhenHidden } from '../../ui/screenHidden';
import { tipoDeSom } from '../fileNames';
import { dbToLevel, downsample, MIN_VOICE_MS } from '../voice';

const METER_MS = 100;
const WAVEFORM = 64;

export interface VoiceRecording {
  blob: Blob;
  ms: number;
  /** Levels from 0 to 1. */
  waveform: number[];
}

export interface VoiceRecorder {
  recording: boolean;
  /** How long it has been recording. */
  ms: number;
  /** From 0 to 1, the newest last. */
  levels: readonly number[];
  /** Whether the recording stands still, as when the microphone was unplugged. */
  halted: boolean;
  start(): Promise<void>;
  /** Gives the recording when it is wanted and long enough. Its temporary file is deleted. */
  stop(wanted: boolean): Promise<VoiceRecording | null>;
}

/** Records one voice message at a time. Hiding or unmounting the screen ends it, and hands it to `onLeft`. */
export function useVoiceRecorder(onLeft?: (voice: VoiceRecording | null) => void): VoiceRecorder {
  const recorder = useRecorder();
  const [meter, setMeter] = useState<{ ms: number; levels: readonly number[]; halted?: boolean }>();
  const run = useRef<{ ms: number; levels: number[] }>(undefined);
  const starting = useRef(false);
  const gone = useRef(false);

  const openMicrophone = async () => {
    if (!(await mayRecord())) return false;
    await setRecording(true);
    await prepare(recorder);
    recorder.record();
    return true;
  };

  const start = async () => {
    if (starting.current || run.current) return;
    starting.current = true;
    try {
      // The device's own error messages are in English.
      const isAllowed = await openMicrophone().catch(() => Promise.reject(new Error(DEVICE_ERRORS.microphone)));
      if (!isAllowed) throw new Error('Sem permissão para o microfone. Libere nas configurações do aparelho.');
      run.current = { ms: 0, levels: [] };
      if (gone.current) await stop(false);
      else setMeter({ ms: 0, levels: [] });
    } catch (failure) {
      ignore(setRecording(false));
      throw failure;
    } finally {
      starting.current = false;
    }
  };

  const stop = async (wanted: boolean): Promise<VoiceRecording | null> => {
    if (!run.current) return null;
    const { levels } = run.current;
    // Not by the clock: the system pauses a recording in the background, and a lost microphone ends it.
    const ms = Math.max(run.current.ms, recorder.getStatus().durationMillis);
    run.current = undefined;
    setMeter(undefined);
    // A phone has the file's address from the start, a browser only at the end.
    const begun = recorder.uri;
    try {
      await recorder.stop().finally(() => ignore(setRecording(false)));
      if (!wanted || ms < MIN_VOICE_MS || !recorder.uri) return null;
      return { blob: await readSound(recorder.uri), ms, waveform: downsample(levels, WAVEFORM) };
    } finally {
      if (begun) revokeLocalMedia(begun);
      if (recorder.uri) revokeLocalMedia(recorder.uri);
    }
  };

  const recording = !!meter;
  useEffect(() => {
    if (!recording) return;
    const timer = setInterval(() => {
      const { isRecording, durationMillis, metering } = recorder.getStatus();
      if (!run.current) return;
      if (!isRecording) return setMeter((meter) => (meter?.halted ? meter : meter && { ...meter, halted: true }));
      run.current.ms = durationMillis;
      run.current.levels.push(dbToLevel(metering));
      setMeter({ ms: durationMillis, levels: run.current.levels.slice(-60) });
    }, METER_MS);
    return () => clearInterval(timer);
  }, [recording, recorder]);

  useEffect(() => addHolder(() => !!run.current), []);

  const leave = async () => {
    if (!run.current) return;
    let voice = null;
    try {
      voice = await stop(!!onLeft);
    } finally {
      onLeft?.(voice);
    }
  };
  useWhenHidden(() => ignore(leave()));
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs on unmount
  useEffect(() => {
    gone.current = false;
    return () => {
      gone.current = true;
      keepUntil(recorder, leave());
    };
  }, []);

  return { recording, ms: meter?.ms ?? 0, levels: meter?.levels ?? [], halted: !!meter?.halted, start, stop };
}

/** A phone doesn't tell the type of its recordings, which are MPEG-4 audio. */
async function readSound(address: string): Promise<Blob> {
  const bytes = await blobAt(address);
  const type = tipoDeSom(bytes.type);
  return bytes.slice(0, bytes.size, type.startsWith('audio/') ? type : 'audio/mp4');
}
