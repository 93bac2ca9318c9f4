import { ignore } from '../../base/ignore';
import { record } from '../../base/json';
import { type BlockedEntry, type BlockReason, linhasBloqueados } from '../../safety/blocks';
import { members } from '../members';

const IGNORED = 'm.ignored_user_list';

/** Blocking: Matrix's list of ignored people, with the reasons at the product API. */
export const blocking = members({
  blockedUsers(): string[] {
    return this.memo('blockedUsers', () => this.client.getIgnoredUsers().toSorted(), `account:${IGNORED}`);
  },

  async setBlocked(userId: string, on: boolean, motivo: BlockReason = 'outro'): Promise<void> {
    await this.changeAccountData(IGNORED, (content) => {
      const { [userId]: _, ...others } = record(content.ignored_users);
      return { ...content, ignored_users: on ? { ...others, [userId]: {} } : others };
    });
    ignore(on ? this.product?.registrarBloqueio(userId, motivo) : this.product?.removerBloqueio(userId));
  },

  async blockedHistory(): Promise<BlockedEntry[]> {
    const records = await this.product?.bloqueios().catch(() => null);
    return linhasBloqueados(this.blockedUsers(), records ?? []);
  },
});
