import { unlessRefused } from '../../base/failures';
import { record } from '../../base/json';
import { queue, untilAnswered, within } from '../../base/promises';
import { type BlockedEntry, type BlockReason, linhasBloqueados } from '../../safety/blocks';
import { members } from '../members';

export const IGNORED = 'm.ignored_user_list';

/** Timeout for the product API's record: the block already holds without it. */
const RECORD_WAIT_MS = 3000;

export const blockingState = () => ({
  /** By person: the queue in which the product API is told of their block or its end, and what cancels the retries. */
  blockRecords: new Map<string, { inTurn: ReturnType<typeof queue>; cancel(): void }>(),
});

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
    const { product, blockRecords } = this;
    if (!product) return;
    const { inTurn, cancel } = blockRecords.get(userId) ?? { inTurn: queue(), cancel() {} };
    cancel();
    const tell = async () => {
      // Another device may have changed it since.
      const isOver = this.hasBlocked(userId) !== on && !this.unsynced.has(IGNORED);
      if (this.stopped || isOver) return;
      await (on ? product.registrarBloqueio(userId, motivo) : product.removerBloqueio(userId)).catch(unlessRefused);
    };
    const told = new Promise<void>((done) => {
      blockRecords.set(userId, { inTurn, cancel: untilAnswered(() => inTurn(tell), done, done) });
    });
    // Profiles and posts that are asked for next depend on the record.
    await within(RECORD_WAIT_MS, told);
  },

  async blockedHistory(): Promise<BlockedEntry[]> {
    const records = await this.product?.bloqueios().catch(() => null);
    return linhasBloqueados(this.blockedUsers(), records ?? []);
  },
});
