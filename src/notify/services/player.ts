import { ignore } from '../../base/ignore';
import { kept } from '../../base/promises';
import { extFor, tipoDeSom } from '../../media/fileNames';
import { blobDeUri } from '../../media/services/localFiles';
import { pickFiles } from '../../platform/files/pickFiles';
import { release } from '../../platform/files/tempFiles';
import { openSound, type SoundPlayer, writeCache } from '../../platform/sound/appSounds';
import { duracao, mixSounds } from '../../platform/sound/voiceMessages';
import type { ChatSession } from '../../session/ChatSession';
import { soundWav, wavDataUri } from '../synthesiser';

const USUAL_TYPE = 'audio/mpeg';

/** By the sound's id: the address of its cached file, its player, and the newest request to play it. */
const sources = new Map<string, Promise<string>>();
const players = new Map<string, SoundPlayer>();
const wanted = new Map<string, object>();

async function source(sound: string, session: ChatSession): Promise<string> {
  const name = sound.replace(/[^\w-]+/g, '_').slice(-80);
  if (!sound.startsWith('mxc://')) {
    return writeCache(`pacote-${name}.wav`, soundWav(sound), 'audio/wav').catch(() => wavDataUri(sound));
  }
  session.atEnd(() => esquecerSom(sound));
  const type = session.soundPrefs().custom.find(({ mxc }) => mxc === sound)?.type || USUAL_TYPE;
  return writeCache(`proprio-${name}.${extFor(type)}`, await session.soundBytes(sound), type);
}

/** Plays a built-in or a custom sound from its start; `volume` goes up to 1. What can't be played stays silent. */
export async function tocarSom(sound: string, volume: number, session: ChatSession): Promise<void> {
  if (!sound || sound === 'none' || !(volume > 0)) return;
  const turn = {};
  wanted.set(sound, turn);
  try {
    const address = await kept(sources, sound, () => source(sound, session));
    if (!session.inCall) await mixSounds().catch(() => {});
    if (wanted.get(sound) !== turn) return;
    const player = players.get(sound) ?? openSound(address);
    players.set(sound, player);
    await player.rewind().catch(() => {});
    if (wanted.get(sound) === turn) player.play(Math.min(volume, 1));
  } catch {
    // The next play tries again.
  }
}

/** Also cancels a play that still waits for its file. */
export function pararSom(sound: string): void {
  wanted.delete(sound);
  players.get(sound)?.pause();
}

/** Frees the player and the file of a sound. */
export function esquecerSom(sound: string): void {
  players.get(sound)?.release();
  ignore(sources.get(sound)?.then(release));
  for (const table of [sources, players, wanted]) table.delete(sound);
}

export interface PickedSound {
  blob: Blob;
  name: string;
  type: string;
  size: number;
  /** None where it could not be measured. */
  seconds?: number;
}

/** Null when the user cancels the picker. */
export async function escolherArquivoDeSom(): Promise<PickedSound | null> {
  const [file] = await pickFiles('audio/*');
  if (!file) return null;
  try {
    const type = tipoDeSom(file.tipo || USUAL_TYPE);
    const name = file.nome?.replace(/\.[a-z\d]+$/i, '') || 'som';
    const blob = await blobDeUri(file.uri, type, name);
    return { blob, name, type, size: blob.size, seconds: await duracao(file.uri) };
  } finally {
    release(file.uri);
  }
}
