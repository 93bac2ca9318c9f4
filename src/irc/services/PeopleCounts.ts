/*
 * Passes head counts on to a callback, with a gap between two reports of the same channel. A count
 * that comes too early is stored, and one timer per channel later sends the newest stored value.
 * `stop` drops whatever is still waiting.
 */
import { ignore } from '../../base/ignore';

const GAP_MS = 30_000;

export type ReportPeople = (redeId: string, channel: string, n: number) => Promise<unknown> | undefined;

interface PeopleCountReport {
  n: number;
  em: number;
  /** The newest count, held back by the throttle. */
  pendente?: number;
  timer?: ReturnType<typeof setTimeout>;
}

/** Reports how many people each channel has. Throttled to once in thirty seconds; the last count always goes out. */
export class PeopleCounts {
  private readonly contagens = new Map<string, PeopleCountReport>();
  private readonly report: ReportPeople;
  private readonly now: () => number;

  constructor(report: ReportPeople, now: () => number) {
    this.report = report;
    this.now = now;
  }

  count(redeId: string, channel: string, n: number): void {
    const key = `${redeId}:${channel}`;
    const last = this.contagens.get(key);
    // An equal count is skipped only if nothing waits: after sending 3 and holding back 4, a new 3
    // must replace the 4.
    if (last?.n === n && last.pendente === undefined) return;
    const envia = (count: number) => {
      clearTimeout(last?.timer);
      this.contagens.set(key, { n: count, em: this.now() });
      ignore(this.report(redeId, channel, count));
    };
    if (!last || this.now() - last.em >= GAP_MS) {
      envia(n);
      return;
    }
    last.pendente = n;
    // `??=` keeps the first timer, so steady changes can't postpone the report.
    last.timer ??= setTimeout(
      () => {
        const { pendente = last.n } = last;
        last.pendente = last.timer = undefined;
        // The count may have returned to the value already sent.
        if (pendente !== last.n) envia(pendente);
      },
      last.em + GAP_MS - this.now(),
    );
  }

  stop(): void {
    for (const { timer } of this.contagens.values()) clearTimeout(timer);
    this.contagens.clear();
  }
}
