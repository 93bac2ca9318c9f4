import { record } from '../../base/json';
import { within } from '../../base/promises';
import { type BlockedEntry, type BlockReason, linhasBloqueados } from '../../safety/blocks';
import { members } from '../members';

export const IGNORED = 'm.ignored_user_list';

/** Timeout for the product API's record: the block already holds without it. */
const RECORD_WAIT_MS = 3000;

/** Blocking: Matrix's list of ignored people, with the reasons at the product API. */
export const blocking = members({
  blockedUsers(): string[] {
    return this.memo('blockedUsers', () => this.client.getIgnoredUsers().toSorted(), `account:${IGNORED}`);
  },

  hasBlocked(userId: string): boolean {
    return this.blockedUsers().includes(userId);
  },

  async setBlocked(userId: string, on: boolean, motivo: BlockReason = 'outro'): Promise<void> {
    await this.changeAccountData(IGNORED, (content) => {
      const { [userId]: _, ...others } = record(content.ignored_users);
      return { ...content, ignored_users: on ? { ...others, [userId]: {} } : others };
    });
    const recorded = on ? this.product?.registrarBloqueio(userId, motivo) : this.product?.removerBloqueio(userId);
    // Profiles and posts that are asked for next depend on the record.
    if (recorded) await within(RECORD_WAIT_MS, recorded).catch(() => {});
  },

  async blockedHistory(): Promise<BlockedEntry[]> {
    const records = await this.product?.bloqueios().catch(() => null);
    return linhasBloqueados(this.blockedUsers(), records ?? []);
  },
});
