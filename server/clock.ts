/** A job that is due at `at`. It is derived from state, and fires at every tick until `run` has changed that state. */
export interface Timer {
  at: number;
  run(): unknown;
}

const TICK_MS = 100;

/** The clock and the scheduler of both servers. Tests move its time forward. */
export class Clock {
  private ahead = 0;
  private sources: (() => Timer[])[] = [];
  private ticking?: NodeJS.Timeout;
  private working?: Promise<unknown>;

  now(): number {
    return Date.now() + this.ahead;
  }

  /**
   * Registers a function that derives the pending timers from state. It is polled at every tick, so no timer has to be
   * set, cancelled, or restored after a restart. A tick awaits what its timers return before the next one begins.
   */
  timers(source: () => Timer[]): void {
    this.sources.push(source);
  }

  start(): void {
    this.ticking = setInterval(() => this.working ?? this.alone(() => this.fire()), TICK_MS).unref();
  }

  /** Drops the timers too, and waits for those that are running. */
  async stop(): Promise<void> {
    clearInterval(this.ticking);
    this.sources = [];
    await this.working;
  }

  /** Fake time for tests: moves the clock forward. Every timer on the way fires when due, also one set by another. */
  async advance(ms: number): Promise<void> {
    while (this.working) await this.working;
    const goal = this.ahead + ms;
    await this.alone(async () => {
      for (let fired = await this.fire(); this.ahead < goal; fired = await this.fire()) {
        const next = this.all().find(({ at }) => at > fired)?.at ?? Number.POSITIVE_INFINITY;
        this.ahead = Math.min(goal, Math.max(this.ahead, next - Date.now()));
      }
    });
  }

  private all(): Timer[] {
    return this.sources.flatMap((source) => source()).sort((a, b) => a.at - b.at);
  }

  /** Runs the timers that are due, and returns the time up to which they were. */
  private async fire(): Promise<number> {
    const now = this.now();
    const due = this.all().filter(({ at }) => at <= now);
    const run = async (timer: Timer) => timer.run();
    await Promise.all(due.map((timer) => run(timer).catch(console.error)));
    return now;
  }

  private alone(work: () => Promise<unknown>): Promise<unknown> {
    this.working = work().finally(() => {
      this.working = undefined;
    });
    return this.working;
  }
}
