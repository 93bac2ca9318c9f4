import type { FamilyApi, UsageBeatAnswer } from '../../api/family';
import { clamp } from '../../base/numbers';

const FIRST_S = 5;
const USUAL_S = 60;
const AFTER_FAILURE_S = 120;
const [SOONEST_S, LATEST_S] = [30, 900];

interface Options {
  /** Of the device. */
  label: string;
  room(): string | undefined;
  visible(): boolean;
  onResult?(answer: UsageBeatAnswer): void;
}

/** Tells the product API every so often that the app is in use, and where. */
export class UsageBeat {
  private readonly api: Pick<FamilyApi, 'beat'>;
  private readonly opts: Options;
  /** Stays set, though spent, while its tick runs. */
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

  /** Gives the seconds until the next one. */
  private async beat(): Promise<number> {
    const { label, room, onResult } = this.opts;
    const answer = await this.api.beat({ room: room(), label, rules_version: this.version || undefined });
    this.version = answer.rules_version || this.version;
    onResult?.(answer);
    return clamp(answer.next_s || USUAL_S, SOONEST_S, LATEST_S);
  }
}
