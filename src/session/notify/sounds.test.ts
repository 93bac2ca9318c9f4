/*
 * Checks the user's own sounds from upload to removal, which files and addresses are refused, and
 * when an event sounds at all. Each test signs in anew, so preferences and the throttle start
 * fresh.
 */
import { expect, it } from 'vitest';
import { NOTIFY_EVENT } from '../../notify/prefs';
import { signIn } from '../testing';

/**
 * The odd case and the codec are there on purpose: the stored type has to come out as plain
 * `audio/ogg`.
 */
const audio = (...bytes: number[]) => new Blob([Uint8Array.from(bytes)], { type: 'Audio/OGG; codecs=opus' });

it('keeps own sounds, and gives events their usual one back', async () => {
  const ana = await signIn();
  const sounds = await Promise.all([ana.uploadCustomSound(audio(1), ' Apito '), ana.uploadCustomSound(audio(2))]);
  expect(sounds).toMatchObject([
    { name: 'Apito', type: 'audio/ogg', size: 1 },
    { name: 'Som próprio', size: 1 },
  ]);
  // Both uploads ran at the same time, and neither entry has overwritten the other.
  expect(ana.soundPrefs().custom).toHaveLength(2);
  const { mxc } = sounds[0]!;
  expect([await ana.soundBytes(mxc), await ana.soundBytes(mxc)]).toEqual([Uint8Array.of(1), Uint8Array.of(1)]);

  const prefs = ana.soundPrefs();
  const mine = { on: true, sound: mxc, volume: 100 };
  await ana.setSoundPrefs({ ...prefs, events: { ...prefs.events, dm: mine, join: mine } });
  expect(ana.soundFor({ event: 'dm', ts: 0 }, {})).toEqual({ sound: mxc, volume: 0.7 });
  // Two events use this sound. Both must fall back to their usual one, or they would point to a
  // sound that is gone.
  await ana.removeCustomSound(mxc);
  expect(ana.soundPrefs()).toMatchObject({
    custom: [sounds[1]],
    events: { dm: { sound: 'plim' }, join: { sound: 'bolha' } },
  });
});

it('refuses what is no sound and addresses that lead nowhere', async () => {
  const ana = await signIn();
  await expect(ana.uploadCustomSound(new Blob(['oi'], { type: 'text/plain' }))).rejects.toThrow(
    'Use um arquivo de áudio: mp3, ogg, wav, webm, m4a ou aac.',
  );
  await expect(ana.soundBytes('som')).rejects.toThrow('endereço de som inválido');
  // Well formed, but the server has no such file, so the error carries its status.
  await expect(ana.soundBytes(`mxc://${ana.serverName()}/nada`)).rejects.toThrow('não deu para baixar o som (404)');
});

it('plays as the notifications do until the user chooses, and not twice at once', async () => {
  const ana = await signIn();
  const cue = { event: 'mention', ts: 0 } as const;
  const now = new Date();
  expect(ana.soundFor(cue, {}, now)).not.toBeNull();
  // The same moment again is throttled; 1500 ms later the event may sound once more.
  expect(ana.soundFor(cue, {}, now)).toBeNull();
  expect(ana.soundFor(cue, {}, new Date(now.getTime() + 1500))).not.toBeNull();
  // No master switch is stored yet, so it follows the notifications. Once set below, it stays on
  // although their sound is off.
  await ana.changeAccountData(NOTIFY_EVENT, () => ({ sound: false }));
  expect(ana.soundPrefs().on).toBe(false);
  await ana.setSoundPrefs({ ...ana.soundPrefs(), on: true });
  expect(ana.soundPrefs().on).toBe(true);
});
