import type { Json } from '../../base/json';
import { sameJson } from '../../base/share';
import { type DeviceNotice, dmDeviceNotice, VERIFY_NOTICE_EVENT, verifyNoticeOn } from '../../crypto/deviceTrust';
import { parseThemeChoice, THEME_EVENT, type ThemeChoice } from '../../themes/themeSpec';
import { LAYOUT_EVENT } from '../eventTypes';
import { members } from '../members';
import type { RoomEntry } from '../records';

/** How long a saved theme shows while its echo is missing: the sync may first bring another device's choice. */
const GRACE_MS = 15_000;

/** Switches of the layout. Each screen knows its own and leaves the others as they are. */
export type LayoutPrefs = Json;

export const preferencesState = () => ({
  /** The chosen theme while it is being saved (optimistic update). */
  themePending: null as ThemeChoice | null,
});

/** How the app looks, on every device of the account. */
export const preferences = members({
  /** The stored choice of a theme, or the one being saved; null before the first. */
  themeContent(): unknown {
    return this.themePending ?? this.client.getAccountData(THEME_EVENT as never)?.getContent() ?? null;
  },

  themeChoice(): ThemeChoice {
    return this.memo('theme', () => parseThemeChoice(this.themeContent()), `account:${THEME_EVENT}`);
  },

  /**
   * Optimistic update: the new choice shows at once, and is rolled back if it can't be saved. A function runs again on
   * the stored choice, since another device may have saved one meanwhile.
   */
  async setThemeChoice(next: ThemeChoice | ((now: ThemeChoice) => ThemeChoice)): Promise<void> {
    const changed = (content: unknown) => {
      const given = typeof next === 'function' ? next(parseThemeChoice(content)) : next;
      const choice = parseThemeChoice(given);
      if (choice.mode !== given.mode) throw new Error('tema inválido');
      return choice;
    };
    const show = (pending: ThemeChoice | null) => {
      this.themePending = pending;
      this.emit(`account:${THEME_EVENT}`);
    };
    let choice = changed(this.themeContent());
    const settle = () => this.themePending === choice && show(null);
    show(choice);
    try {
      await this.changeAccountData(THEME_EVENT, (content) => {
        const saved = changed(content);
        if (this.themePending === choice && !sameJson(choice, saved)) {
          choice = saved;
          show(choice);
        }
        return saved;
      });
    } catch (error) {
      settle();
      throw error;
    }
    if (sameJson(choice, parseThemeChoice(this.accountData(THEME_EVENT)))) settle();
    else setTimeout(settle, GRACE_MS);
  },

  layoutPrefs(): LayoutPrefs {
    return this.memo('layout', () => this.accountData(LAYOUT_EVENT), `account:${LAYOUT_EVENT}`);
  },

  async setLayoutPrefs(patch: LayoutPrefs): Promise<void> {
    await this.changeAccountData(LAYOUT_EVENT, (prefs) => ({ ...prefs, ...patch }));
  },

  /** Whether direct conversations tell of the partner's unknown devices. */
  verifyNotice(): boolean {
    return verifyNoticeOn(this.accountData(VERIFY_NOTICE_EVENT));
  },

  async setVerifyNotice(on: boolean): Promise<void> {
    await this.writeAccountData(VERIFY_NOTICE_EVENT, { on });
  },

  /** Dormant: no conversation shows the notice yet, though its setting has a switch. */
  dmDeviceNotice({ kind, encrypted, dmUserId }: RoomEntry): DeviceNotice | null {
    const enabled = this.verifyNotice();
    if (kind !== 'dm' || !encrypted || !dmUserId || !enabled) return null;
    return dmDeviceNotice(this.e2ee.person(dmUserId), { enabled, bot: this.isBot(dmUserId) });
  },
});
