/*
 * Keeps the user's sound preferences in account data, decides what to play for an event, and
 * manages uploaded sounds. Reads go through `soundPrefs`, which fills in the master switch from
 * the notification preferences as long as none is stored. Changes go through `setSoundPrefs`,
 * whose updater form builds on the newest stored state. The state holds the times of the last
 * sounds and the downloaded bytes, and lives only in memory.
 */
import { type Json, shortText } from '../../base/json';
import { kept } from '../../base/promises';
import { mediaType } from '../../media/mediaType';
import { NOTIFY_EVENT } from '../../notify/prefs';
import {
  type CustomSound,
  customSoundError,
  SOUNDS_EVENT,
  type SoundCue,
  type SoundPrefs,
  shouldPlaySound,
  soundPrefs,
  withoutCustomSound,
} from '../../notify/sounds';
import type { SoundEvent } from '../../notify/soundTables';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { fetchMedia, uploadMedia } from '../messages/mediaRepository';

const NAME_MAX = 60;

export const soundsState = () => ({
  /** When each event last sounded, to throttle its sound. */
  soundLast: new Map<SoundEvent, number>(),
  soundCache: new Map<string, Promise<Uint8Array>>(),
});

/** Which sounds the user wants to hear. */
export const sounds = members({
  soundPrefs(): SoundPrefs {
    const read = () => prefsOf(this, this.accountData(SOUNDS_EVENT));
    // The result rests on both account data events, because the master switch may come from the
    // notification preferences.
    return this.memo('sounds', read, `account:${SOUNDS_EVENT}`, `account:${NOTIFY_EVENT}`);
  },

  /** An updater function gets the newest preferences, after all changes that were queued before it. */
  async setSoundPrefs(next: SoundPrefs | ((prefs: SoundPrefs) => SoundPrefs)): Promise<void> {
    await this.changeAccountData(SOUNDS_EVENT, (stored) =>
      typeof next === 'function' ? next(prefsOf(this, stored)) : next,
    );
  },

  /** The sound to play now for what happened, and how loud; null for silence. */
  soundFor(
    { event, roomId, mention }: SoundCue,
    view: { focused?: boolean; activeRoomId?: string },
    now = new Date(),
  ): { sound: string; volume: number } | null {
    const answer = shouldPlaySound({
      ...view,
      event,
      roomId,
      mention,
      now,
      prefs: this.soundPrefs(),
      notify: this.notifyPrefs(),
      level: roomId ? this.notifyLevel(roomId) : undefined,
      lastPlayed: this.soundLast.get(event),
    });
    // Asking counts as playing: a second call for the same event soon after may get null. Silence
    // leaves the time untouched, so it doesn't prolong the throttle.
    if (answer) this.soundLast.set(event, now.getTime());
    return answer;
  },

  async uploadCustomSound(file: Blob, name = ''): Promise<CustomSound> {
    const { size } = file;
    const type = mediaType(file.type);
    // Checked before anything is sent, so a refused file never reaches the server.
    const error = customSoundError({ type, size }, this.soundPrefs().custom.length);
    if (error) throw new Error(error);
    const mxc = await uploadMedia(this, file, type, name || 'som');
    const sound = { mxc, name: shortText(name, NAME_MAX) || 'Som próprio', type, size };
    // Adds to the list as it is after the upload, since other sounds may have been added or
    // removed in the meantime.
    await this.setSoundPrefs((prefs) => ({ ...prefs, custom: [...prefs.custom, sound] }));
    return sound;
  },

  // Forgets the bytes and takes the sound out of the preferences; events that used it get their
  // usual one back.
  async removeCustomSound(mxc: string): Promise<void> {
    this.soundCache.delete(mxc);
    await this.setSoundPrefs((prefs) => withoutCustomSound(prefs, mxc));
  },

  soundBytes(mxc: string): Promise<Uint8Array> {
    const wanted = {
      mxc,
      invalid: 'endereço de som inválido',
      refused: (status: number) => `não deu para baixar o som (${status})`,
    };
    // The cache holds promises, not bytes, so callers that ask during a download share it.
    return kept(this.soundCache, mxc, async () => new Uint8Array(await (await fetchMedia(this, wanted)).arrayBuffer()));
  },
});

/** Until somebody sets the master switch, it follows the sound of notifications. */
const prefsOf = (session: ChatSession, stored: Json): SoundPrefs =>
  soundPrefs(typeof stored.on === 'boolean' ? stored : { ...stored, on: session.notifyPrefs().sound });
