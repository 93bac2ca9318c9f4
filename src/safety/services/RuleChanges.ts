import type { FamilyRules } from '../../api/family';
import { cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { keptWith } from '../../base/keptWith';
import { queue } from '../../base/promises';

/** The debounce of a stepper: several presses make one request. */
export const STEPPER_WAIT_MS = 700;

type Rule = keyof FamilyRules;
export type SaveRules = (patch: Partial<FamilyRules>) => Promise<unknown>;

/** A guardian's optimistic changes to the rules of one dependent, from the press until the server has answered. */
export class RuleChanges {
  /** The optimistic values, which the controls show in place of the server's. */
  readonly unsaved = cell<Partial<FamilyRules>>({});
  /** Why a save failed. It stays until the next change: another rule's success doesn't take it away. */
  readonly error = cell('');
  /** Words a failure. The page sets its own, which tells one elsewhere that comes after the page was left. */
  refusal = refusalOf;
  private readonly waiting = new Map<Rule, { timer: ReturnType<typeof setTimeout>; send(): void }>();
  private readonly latest = new Map<Rule, object>();
  /** A queue: one save after the other, so that the last press is the last to arrive. */
  private readonly saves = queue();

  /** Debounced with `waitMs`: a further change of the same rule in that time replaces this one. */
  change<K extends Rule>(rule: K, value: FamilyRules[K], save: SaveRules, waitMs = 0): void {
    const patch = { [rule]: value };
    this.latest.set(rule, patch);
    this.error.set('');
    this.unsaved.set({ ...this.unsaved.get(), ...patch });
    const forget = () => {
      clearTimeout(this.waiting.get(rule)?.timer);
      this.waiting.delete(rule);
    };
    const send = () => {
      forget();
      this.saves(() => this.save(rule, patch, save));
    };
    forget();
    if (waitMs) this.waiting.set(rule, { timer: setTimeout(send, waitMs), send });
    else send();
  }

  /** Sends the debounced changes at once. */
  flush(): void {
    for (const { send } of [...this.waiting.values()]) send();
  }

  private async save(rule: Rule, patch: Partial<FamilyRules>, save: SaveRules): Promise<void> {
    const failure = await save(patch).then(
      () => undefined,
      (reason) => reason,
    );
    if (this.latest.get(rule) !== patch) return;
    if (failure) this.error.set(this.refusal(failure, 'não deu certo'));
    const { [rule]: _, ...others } = this.unsaved.get();
    this.unsaved.set(others);
  }
}

const byDependent = keptWith(() => new Map<string, RuleChanges>());

/** The changes outlive the page: a save may fail after the guardian has left it. */
export function ruleChangesOf(owner: object, dependent: string): RuleChanges {
  const all = byDependent(owner);
  if (!all.has(dependent)) all.set(dependent, new RuleChanges());
  return all.get(dependent)!;
}
