import { number, record, text } from '../base/json';

export type DeviceKind = 'audioinput' | 'videoinput' | 'audiooutput';
export type InputMode = keyof typeof INPUT_MODES;
export type VideoQuality = keyof typeof VIDEO_QUALITY;

/** Call preferences. They last until the app closes, except for `peopleVolume`. */
export interface CallPrefs {
  /** The microphone is on when a call begins; with push-to-talk, it is armed. */
  mic: boolean;
  /** The camera is on when a call begins. */
  cam: boolean;
  /** Hears nobody, and keeps the microphone closed. */
  deaf: boolean;
  volume: number;
  echo: boolean;
  noise: boolean;
  gain: boolean;
  mirror: boolean;
  video: VideoQuality;
  devices: Partial<Record<DeviceKind, string>>;
  inputMode: InputMode;
  pttKey: string;
  /** Playback volume by participant; 1 for everybody who has no entry. Stored on the device until the sign-out. */
  peopleVolume: Record<string, number>;
}

export const DEFAULT_PTT_KEY = 'ControlLeft';
export const PERSON_VOLUME_MAX = 2;

export const VIDEO_QUALITY = {
  '360p': '360p · economiza dados',
  '720p': '720p · recomendado',
  '1080p': '1080p · alta',
};

export const INPUT_MODES = {
  voice: { label: 'Detecção de voz', text: 'O microfone fica aberto enquanto estiver ligado.' },
  ptt: { label: 'Apertar para falar', text: 'Os outros só ouvem você enquanto segura a tecla.' },
};

export const DEFAULT_PREFS: CallPrefs = {
  mic: true,
  cam: false,
  deaf: false,
  volume: 1,
  echo: true,
  noise: true,
  gain: true,
  mirror: true,
  video: '720p',
  devices: {},
  inputMode: 'voice',
  pttKey: DEFAULT_PTT_KEY,
  peopleVolume: {},
};

export const clampVolume = (value: number, max = PERSON_VOLUME_MAX): number => Math.min(max, Math.max(0, value));

/** People's volumes as they are stored: in hundredths, and only those that differ from 1. */
export const keptVolumes = (volumes: unknown): Record<string, number> =>
  Object.fromEntries(
    Object.entries(record(volumes))
      .map(([id, value]) => [id, clampVolume(Math.round(number(value, 1) * 100) / 100)])
      .filter(([, value]) => value !== 1),
  );

export function normalizePrefs(stored?: unknown): CallPrefs {
  const given = record(stored);
  return {
    ...DEFAULT_PREFS,
    ...given,
    devices: { ...record(given.devices) },
    inputMode: given.inputMode === 'ptt' ? 'ptt' : 'voice',
    pttKey: text(given.pttKey) || DEFAULT_PTT_KEY,
    volume: clampVolume(number(given.volume, 1), 1),
    peopleVolume: keptVolumes(given.peopleVolume),
  };
}

export const personVolume = ({ peopleVolume }: Partial<CallPrefs>, identity: string): number =>
  number(peopleVolume?.[identity], 1);

export const effectiveVolume = (prefs: Partial<CallPrefs>, identity: string): number =>
  prefs.deaf ? 0 : clampVolume((prefs.volume ?? 1) * personVolume(prefs, identity));
