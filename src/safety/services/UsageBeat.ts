import type { FamilyApi, UsageBeatAnswer } from '../../api/family';
import { clamp } from '../../base/numbers';

const FIRST_S = 5;
const USUAL_S = 60;
const AFTER_FAILURE_S = 120;
const [SOONEST_S, LATEST_S] = [30, 900];

interface Options {
  /** The device's name. */
  label: string;
  room(): string | undefined;
  visible(): boolean;
  onResult?(answer: UsageBeatAnswer): void;
}

/** The heartbeat of family accounts: tells the product API at intervals that the app is in use, and in which room. */
export class UsageBeat {
  private readonly api: Pick<FamilyApi, 'beat'>;
  private readonly opts: Options;
  /**
   * Stays set while its tick runs, although it has fired: only `stop` clears it, and a stopped heartbeat isn't
   * scheduled again.
   */
  private timer?: ReturnType<typeof setTimeout>;
  private version = 0;

  constructor(api: Pick<FamilyApi, 'beat'>, opts: Options) {
    this.api = api;
    this.opts = opts;
  }

  start(): void {
    if (!this.timer) this.schedule(FIRST_S);
  }

  stop(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }

  schedule(seconds: number): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.tick(), seconds * 1000);
  }

  async tick(): Promise<void> {
    const delay = this.opts.visible() ? await this.beat().catch(() => AFTER_FAILURE_S) : USUAL_S;
    if (this.timer) this.schedule(delay);
  }

  /** Sends one heartbeat, and resolves to the seconds until the next. */
  private async beat(): Promise<number> {
    const { label, room, onResult } = this.opts;
    const answer = await this.api.beat({ room: room(), label, rules_version: this.version || undefined });
    this.version = answer.rules_version || this.version;
    onResult?.(answer);
    return clamp(answer.next_s || USUAL_S, SOONEST_S, LATEST_S);
  }
}
