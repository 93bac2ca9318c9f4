/** Something to do at a time. It is offered until `run` has changed the state that it was made from. */
export interface Timer {
  at: number;
  run(): unknown;
}

const TICK_MS = 100;

/** The time of both servers, and their timers. */
export class Clock {
  private ahead = 0;
  private sources: (() => Timer[])[] = [];
  private ticking?: NodeJS.Timeout;
  private working?: Promise<unknown>;

  now(): number {
    return Date.now() + this.ahead;
  }

  /**
   * Takes a function that reads timers off the state. It is asked anew at every tick, so nothing has to be set,
   * cancelled, or set again after a restart. A tick waits for what its timers return before the next one begins.
   */
  timers(source: () => Timer[]): void {
    this.sources.push(source);
  }

  start(): void {
    this.ticking = setInterval(() => this.working ?? this.alone(() => this.fire()), TICK_MS).unref();
  }

  /** Forgets its timers too. */
  async stop(): Promise<void> {
    clearInterval(this.ticking);
    this.sources = [];
    await this.working;
  }

  /** For tests: lets that time pass. Every timer on the way runs at its own time, also one that another has caused. */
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

  /** Runs what is due, and tells up to which time. */
  private async fire(): Promise<number> {
    const now = this.now();
    const due = this.all().filter(({ at }) => at <= now);
    await Promise.all(due.map((timer) => Promise.try(() => timer.run()).catch(console.error)));
    return now;
  }

  private alone(work: () => Promise<unknown>): Promise<unknown> {
    this.working = work().finally(() => {
      this.working = undefined;
    });
    return this.working;
  }
}
