/*
 * Checks the helpers behind the settings of notifications and sounds, along with the presets and
 * the update entry of the inbox. The functions are pure, so each test compares results directly,
 * and `mine` stands for a user who changed the main switch, the volume and the custom sounds.
 */
import { expect, it } from 'vitest';
import { buildInbox, comAtualizacao } from './inboxItems';
import { DEFAULT_NOTIFY, NOTIFY_KINDS, notifyPrefs } from './prefs';
import { notifySummary, soundName, stepPercent, stepTime, timeOfDay, withEventSound } from './settings';
import { applySoundPreset, matchSoundPreset, restoreSoundDefaults, SOUND_PRESETS } from './soundPresets';
import { DEFAULT_SOUNDS, soundPrefs } from './sounds';

const custom = [{ mxc: 'mxc://a/b', name: 'Latido', type: 'audio/wav', size: 9 }];
const mine = { ...DEFAULT_SOUNDS, on: false, volume: 20, custom };

it("applies and recognises each preset, and leaves the user's own alone", () => {
  // Passing through `soundPrefs` shows that a preset survives normalizing, which would replace
  // unknown sounds and clamp volumes.
  for (const { id } of SOUND_PRESETS) {
    const applied = soundPrefs(applySoundPreset(mine, id));
    expect([matchSoundPreset(applied), applied]).toMatchObject([id, { on: false, volume: 20, custom }]);
    expect(matchSoundPreset(withEventSound(applied, 'poll', { volume: 1 }))).toBeNull();
  }
  expect(applySoundPreset(mine, 'discreto').events).toMatchObject({
    mention: { on: true, sound: 'marimba', volume: 60 },
    call: { on: false, sound: 'toque-chamada', volume: 100 },
  });
  // An unknown id gives back the very same object, hence `toBe`.
  expect(applySoundPreset(mine, 'outro')).toBe(mine);
  expect(restoreSoundDefaults(applySoundPreset(mine, 'irc'))).toEqual({ ...DEFAULT_SOUNDS, custom });
});

it('steps onto the grid, and within the ends', () => {
  const volumes = (from: number) => [stepPercent(from, -1), stepPercent(from, 1)].join();
  // 73 rounds to 70 before the step, so it gives 60 and 80, while 75 rounds up to 80 and gives 70
  // and 90.
  expect([73, 75, 5, 100, 0].map(volumes)).toEqual(['60,80', '70,90', '0,20', '90,100', '0,10']);
  const times = (from: number) => [stepTime(from, -1), stepTime(from, 1)].map(timeOfDay).join();
  // 1439 rounds to 1440, so a step forward is 1470, which wraps to minute 30.
  expect([1410, 0, 15, 1439].map(times)).toEqual(['23:00,00:00', '23:30,00:30', '00:00,01:00', '23:30,00:30']);
});

it('sums the settings up', () => {
  const kinds = Object.fromEntries(NOTIFY_KINDS.map(({ k }) => [k, false]));
  const all = [DEFAULT_NOTIFY, { dndUntil: -1 }, { dndUntil: 5 }, { kinds }];
  expect(all.map((prefs) => notifySummary(notifyPrefs(prefs)))).toEqual([
    undefined,
    'Não perturbe',
    undefined,
    'Desligadas',
  ]);
  const names = ['', 'retro', 'mxc://a/b', 'mxc://a/c'].map((sound) => soundName(mine, sound));
  expect(names).toEqual(['Sem som', 'Retrô 8-bit', 'Latido', 'Som removido']);
});

it('puts an update among the items, once', () => {
  const update = { app: 'mobile', disponivel: true, versao: '2', tipo: 'ota', obrigatoria: false } as const;
  // Notices at 1 and 9 leave room for the update at 5 to land between them.
  const items = buildInbox({ now: 9, notices: [1, 9].map((at) => ({ id: `${at}`, app_id: 'a', title: 'a', at })) });
  const merged = comAtualizacao(items, update, 5);
  expect(merged.map(({ key }) => key)).toEqual(['app:9', 'update:mobile:2', 'app:1']);
  expect(comAtualizacao(merged, update)).toBe(merged);
});
