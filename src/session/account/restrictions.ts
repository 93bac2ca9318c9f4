import { sameJson } from '../../base/share';
import { dmTarget } from '../../text/conversation';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { isServiceAccount } from '../people/accounts';
import { type AccountRestrictions, canOpenDm, canSendLinks, canSendMedia, type Permission } from './permissions';

export const restrictionsState = () => ({
  restrictions: null as AccountRestrictions | null,
});

/** What the account may send, and to whom. */
export const restrictions = members({
  /** Refreshes what the staff have blocked for the account. False if the request fails: the last known state stays. */
  async refreshRestrictions(): Promise<boolean> {
    const told = await this.product?.myRestrictions().catch(() => null);
    if (told) this.setRestrictions(told.until && told.until <= this.serverNow() ? null : told);
    return told !== null;
  },

  setRestrictions(given: AccountRestrictions | null): void {
    const { media = false, links = false, reason } = given ?? {};
    const next = media || links ? { media, links, reason: reason || undefined } : null;
    if (sameJson(this.restrictions, next)) return;
    this.restrictions = next;
    this.emit('account');
  },

  getRestrictions(): AccountRestrictions | null {
    return this.restrictions;
  },

  textCheck(text?: string): Permission {
    return canSendLinks(this.restrictions, text);
  },

  /** Whether the user may open a direct conversation with whoever `target` names. */
  dmCheck(target: string): Permission {
    const userId = dmTarget(target, this.serverName(), this.knownPeople());
    if (isServiceAccount(userId, this.userId)) return { ok: true };
    return canOpenDm({ friend: this.friendState(userId), self: userId === this.userId });
  },
});

/** Throws where one of these texts holds a link, and the staff have blocked the user's links. */
export function refuseLinks(session: ChatSession, ...texts: (string | undefined)[]): void {
  const check = session.textCheck(texts.join('\n'));
  if (!check.ok) throw new Error(check.reason);
}

/** Throws where the staff have blocked the user's media. */
export function refuseMedia(session: ChatSession): void {
  const check = canSendMedia(session.getRestrictions());
  if (!check.ok) throw new Error(check.reason);
}
