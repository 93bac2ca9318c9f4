/*
 * Covers settings kept in the account data: theme, layout switches and the notice about unknown
 * devices. The theme test follows a choice from its immediate display through saving, refusal and
 * a race with another device, faking only the request that stores it. The others check that
 * patches merge and that the notice depends on its setting, on encryption and on the partner.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { THEME_PRESETS } from '../../themes/themePresets';
import { parseThemeChoice, THEME_EVENT } from '../../themes/themeSpec';
import { friendsTalk, signIn, signInAll, until } from '../testing';

/**
 * The real `fetch`, held from before any spy, so that the fake can pass on the requests that it
 * doesn't answer.
 */
const { fetch } = globalThis;
afterEach(() => vi.restoreAllMocks());

/** Fakes the homeserver's answer when a theme is saved. */
function onSave(answer: () => Response | Promise<Response>): void {
  // Only a PUT to the theme's own event is answered here; reads, syncs and other account data
  // still reach the server.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (request, init) =>
    init?.method === 'PUT' && String(request).endsWith(THEME_EVENT) ? answer() : fetch(request, init),
  );
}

it('shows a chosen theme at once, and the one before when it could not be saved', async () => {
  const ana = await signIn('ana');
  expect([ana.themeContent(), ana.themeChoice()]).toEqual([null, { mode: 'sistema' }]);
  const [first, second] = THEME_PRESETS.map(({ id }) => ({ mode: 'pronto', preset: id }) as const);
  const saved = ana.setThemeChoice(first!);
  const shown = ana.themeChoice();
  expect(shown).toEqual(first);
  await saved;
  expect(parseThemeChoice(ana.accountData(THEME_EVENT))).toEqual(first);
  ana.emit();
  // The very same object is expected, not just an equal one, after the save and a further
  // notification.
  expect(ana.themeChoice()).toBe(shown);

  onSave(() => Response.json({ errcode: 'M_TOO_LARGE', error: 'grande demais' }, { status: 413 }));
  const refused = ana.setThemeChoice(second!);
  expect(ana.themeChoice()).toEqual(second);
  await expect(refused).rejects.toThrow('grande demais');
  // The refusal drops the pending choice, so the stored one shows through again.
  expect(ana.themeChoice()).toEqual(first);

  // Race: the sync brings another device's choice before the echo of this one.
  const lost = vi.fn(() => Response.json({}));
  // Answers with success but stores nothing, so the echo of this choice can't come.
  onSave(lost);
  const late = ana.setThemeChoice(second!);
  // The fake must have taken the request before the mocks are restored, or the choice would really
  // be stored.
  await until(() => lost.mock.calls.length);
  vi.restoreAllMocks();
  await ana.client.setAccountDataRaw(THEME_EVENT as never, { mode: 'sistema' } as never);
  await until(() => ana.accountData(THEME_EVENT).mode === 'sistema');
  await ana.setLayoutPrefs({});
  await late;
  // The stored theme differs from the choice just saved, so the pending one stays on top for the
  // grace period instead of giving way at once.
  expect([ana.accountData(THEME_EVENT).mode, ana.themeChoice()]).toEqual(['sistema', second]);
  // Parsing an unknown preset yields another mode than the one given, which is refused before
  // anything shows or is sent.
  await expect(ana.setThemeChoice({ mode: 'pronto', preset: 'nenhum' })).rejects.toThrow('tema inválido');
});

it('keeps the switches of all screens when two change theirs at once', async () => {
  const ana = await signIn('ana');
  expect(ana.layoutPrefs()).toBe(ana.layoutPrefs());
  // Each patch is merged into the stored switches, so neither of two simultaneous writes may erase
  // the other's key.
  await Promise.all([ana.setLayoutPrefs({ nick_avatars: true }), ana.setLayoutPrefs({ members_group: 'role' })]);
  await ana.setLayoutPrefs({ nick_avatars: false });
  expect(ana.layoutPrefs()).toEqual({ nick_avatars: false, members_group: 'role' });
});

it("tells of a partner's unknown devices only to whom wants to know", async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await friendsTalk(ana, bia);
  const entry = () => ana.room(roomId)!;
  const person = vi.spyOn(ana.e2ee, 'person').mockReturnValue({
    userId: bia.userId,
    devices: [{ id: 'X', name: 'Celular', verified: false, signedByOwner: true }],
    hasIdentity: true,
    verified: true,
    changed: false,
  });
  expect(ana.dmDeviceNotice(entry())).toBeNull();
  // With the setting off, the answer is null before the partner's devices are even looked up.
  expect(person).not.toHaveBeenCalled();
  await ana.setVerifyNotice(true);
  expect(ana.dmDeviceNotice(entry())).toMatchObject({ kind: 'aparelho-novo', device: 'Celular' });
  expect(ana.dmDeviceNotice({ ...entry(), encrypted: false })).toBeNull();
  // The spy still reports an unverified device; being a bot is what silences the notice.
  ana.setBots([bia.userId]);
  await until(() => ana.dmDeviceNotice(entry()) === null);
});
