/*
 * Keeps a cache, `trust`, of each person's devices and how far they are verified; `this` is the
 * `E2ee` object. `person` answers at once from the cache and starts `loadPerson` on a miss, which
 * fills the entry and emits, so that listeners can ask again. `forget` drops entries and emits
 * too.
 */
import { byTrust, type PersonTrust } from './deviceTrust';
import type { E2ee } from './e2ee';

/** Whose devices are known, and which of them to trust. */
export const people = {
  /** Invalidates the cached devices of these people. */
  forget(userIds: string[]): void {
    for (const userId of userIds) this.trust.delete(userId);
    if (userIds.includes(this.userId)) this.refresh();
    this.emit();
  },

  /** The cached devices of a person; null while they load, which the first call starts. */
  person(userId: string): PersonTrust | null {
    const known = this.trust.get(userId);
    // `loadingTrust` keeps repeated calls from starting the same load twice. A failed load stores
    // nothing, so a later call tries again.
    if (!known && this.crypto && !this.loadingTrust.has(userId)) {
      this.loadingTrust.add(userId);
      this.loadPerson(userId)
        .catch(() => {})
        .finally(() => this.loadingTrust.delete(userId));
    }
    return known ?? null;
  },

  async loadPerson(userId: string): Promise<void> {
    const { crypto } = this;
    if (!crypto) return;
    const devices = (await crypto.getUserDeviceInfo([userId], true)).get(userId)?.values() ?? [];
    const person = await crypto.getUserVerificationStatus(userId);
    // A failed lookup counts as having an identity, so an error isn't shown as a missing one.
    const hasIdentity = await crypto.userHasCrossSigningKeys(userId, false).catch(() => true);
    const trusts = await Promise.all(
      Array.from(devices, async ({ deviceId: id, displayName }) => {
        const status = await crypto.getDeviceVerificationStatus(userId, id);
        return {
          id,
          name: displayName || id,
          verified: !!status?.isVerified(),
          signedByOwner: !!status?.signedByOwner,
        };
      }),
    );
    const verified = person.isCrossSigningVerified();
    this.trust.set(userId, {
      userId,
      devices: trusts.sort(byTrust),
      hasIdentity,
      verified,
      changed: !verified && person.wasCrossSigningVerified(),
    });
    this.emit();
  },
} satisfies ThisType<E2ee>;
