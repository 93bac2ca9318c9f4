/*
 * Holds the ready-made sets of event sounds and moves preferences to and from them. A preset
 * covers every sound event but nothing else, so applying one leaves the main switch, the main
 * volume and the custom sounds alone. No preset id is stored in the preferences: which one is in
 * use is found by comparing events, so any edit to an event's sound makes the match go away by
 * itself.
 */
import { DEFAULT_SOUNDS, eachEvent, type SoundPrefs } from './sounds';
import { type BuiltinSound, SOUND_EVENTS, type SoundEvent } from './soundTables';

export interface SoundPreset {
  /**
   * Key for `getSoundPreset`, and what `matchSoundPreset` returns.
   */
  id: string;
  label: string;
  /** Played when the preset is picked. */
  sample: BuiltinSound;
  text: string;
  /**
   * Complete for all events, also the silent ones, since matching compares those too.
   */
  events: SoundPrefs['events'];
}

/** Switches these events on, and all others off. */
const only = (heard: { [K in SoundEvent]?: [sound: BuiltinSound, volume?: number] }): SoundPrefs['events'] =>
  eachEvent((event) => {
    // A missing volume means 100, so `['retro']` becomes on, `retro`, 100. An event that isn't
    // listed has no sound here.
    const [sound, volume = 100] = heard[event] ?? [];
    // Events left out keep their default sound and volume, so that a user who switches one on by
    // hand hears something. In `discreto`, `call` is off but still holds `toque-chamada` at 100.
    return sound ? { on: true, sound, volume } : { ...DEFAULT_SOUNDS.events[event], on: false };
  });

/**
 * The order matters when two presets hold equal events, because the first one matches.
 */
export const SOUND_PRESETS: readonly SoundPreset[] = [
  {
    id: 'padrao',
    label: 'Padrão',
    sample: 'plim',
    text: 'O que fala com você toca; entradas, saídas e mensagens comuns de canal ficam em silêncio.',
    events: DEFAULT_SOUNDS.events,
  },
  {
    id: 'discreto',
    label: 'Discreto',
    sample: 'suave',
    text: 'Sons baixos e suaves, só para menções, privados e pedidos.',
    events: only({
      dm: ['suave', 60],
      mention: ['marimba', 60],
      invite: ['suave', 50],
      contact: ['suave', 50],
      friend: ['suave', 50],
      nudge: ['pulso', 60],
      kick: ['pulso', 60],
      ban: ['pulso', 60],
      event: ['suave', 50],
      app: ['suave', 40],
    }),
  },
  {
    id: 'irc',
    label: 'Retrô IRC',
    sample: 'retro',
    text: 'Como um cliente de IRC antigo: bipes de 8 bits, estalos e som para quem entra e sai.',
    events: only({
      connect: ['retro'],
      disconnect: ['descida'],
      join: ['clique', 70],
      part: ['clique', 50],
      quit: ['porta', 60],
      dm: ['retro'],
      message: ['teclado', 50],
      mention: ['alerta'],
      kick: ['tambor'],
      ban: ['alerta'],
      invite: ['moeda'],
      contact: ['moeda'],
      friend: ['moeda'],
      nudge: ['trrim'],
      voiceJoin: ['subida', 70],
      voiceLeave: ['descida', 70],
      poll: ['retro'],
      event: ['sino'],
      app: ['clique'],
    }),
  },
  {
    id: 'jogador',
    label: 'Jogador',
    sample: 'moeda',
    text: 'Tudo avisa: sons de jogo para voz, enquetes, eventos e pedidos, sem perder nada.',
    events: only({
      connect: ['subida'],
      disconnect: ['descida'],
      join: ['pop', 60],
      part: ['bolha', 50],
      quit: ['porta', 60],
      dm: ['moeda'],
      message: ['clique', 50],
      mention: ['alerta'],
      kick: ['tambor'],
      ban: ['alerta'],
      invite: ['retro'],
      contact: ['retro'],
      friend: ['moeda'],
      nudge: ['trrim'],
      voiceJoin: ['toque'],
      voiceLeave: ['gota'],
      poll: ['moeda'],
      event: ['sino'],
      app: ['pop'],
    }),
  },
  {
    id: 'classico',
    label: 'Clássico',
    sample: 'classico',
    text: 'Campainhas e notas de mensageiro antigo, só no que importa.',
    events: only({
      connect: ['subida', 70],
      disconnect: ['descida', 70],
      dm: ['classico'],
      mention: ['classico'],
      invite: ['harpa'],
      contact: ['harpa'],
      friend: ['harpa'],
      nudge: ['trrim'],
      kick: ['tambor'],
      ban: ['alerta'],
      voiceJoin: ['toque', 70],
      voiceLeave: ['gota', 70],
      event: ['sino'],
      app: ['classico', 70],
    }),
  },
  {
    id: 'cristal',
    label: 'Cristal',
    sample: 'cristal',
    text: 'Sons agudos e limpos, como vidro e sinos pequenos.',
    events: only({
      connect: ['harpa', 70],
      disconnect: ['gota', 70],
      dm: ['cristal'],
      mention: ['cristal'],
      invite: ['sino'],
      contact: ['sino'],
      friend: ['sino'],
      nudge: ['trrim'],
      kick: ['tambor'],
      ban: ['alerta'],
      voiceJoin: ['bolha', 70],
      voiceLeave: ['gota', 70],
      poll: ['sino', 70],
      event: ['harpa'],
      app: ['cristal', 70],
    }),
  },
  {
    id: 'mencoes',
    label: 'Só menções',
    sample: 'assovio',
    text: 'Só toca quando alguém marca você, manda privado ou chama sua atenção.',
    events: only({ dm: ['plim'], mention: ['assovio'], nudge: ['trrim'], kick: ['tambor'], ban: ['alerta'] }),
  },
  {
    id: 'silencioso',
    label: 'Silencioso',
    sample: 'none',
    text: 'Nenhum acontecimento toca. A chave geral continua ligada para você ligar um por um.',
    events: only({}),
  },
];

/**
 * Accepts null, so the result of `matchSoundPreset` can be passed on as it is.
 */
export const getSoundPreset = (id: string | null): SoundPreset | undefined =>
  SOUND_PRESETS.find((preset) => preset.id === id);

/** The preset whose events sound just like these. */
export function matchSoundPreset({ events }: SoundPrefs): string | null {
  // Compares switch, sound and volume of each event. Changing the volume of an event that is off
  // is already enough to break the match, whereas the main volume has no say.
  const fits = (preset: SoundPreset) =>
    SOUND_EVENTS.every(({ k }) => {
      const { on, sound, volume } = preset.events[k];
      return events[k].on === on && events[k].sound === sound && events[k].volume === volume;
    });
  // Null when the user has a mix of their own.
  return SOUND_PRESETS.find(fits)?.id ?? null;
}

export function applySoundPreset(prefs: SoundPrefs, id: string): SoundPrefs {
  const preset = getSoundPreset(id);
  // Copies each event's settings, so the preferences never share objects with the preset table. An
  // unknown id returns `prefs` itself, not a copy.
  return preset ? { ...prefs, events: eachEvent((event) => ({ ...preset.events[event] })) } : prefs;
}

/** Keeps the custom sounds. */
export const restoreSoundDefaults = ({ custom }: SoundPrefs): SoundPrefs =>
  applySoundPreset({ ...DEFAULT_SOUNDS, custom }, 'padrao');
