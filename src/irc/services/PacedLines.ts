/** Flood protection: networks disconnect whoever writes faster than this for long (RFC 1459, 8.10). */
const BURST = 5;
const GAP_MS = 2000;

/** Rate limiter (token bucket): lets a few lines out at once, and one every two seconds after that. */
export class PacedLines<Line> {
  private waiting: Line[] = [];
  private free = BURST;
  private timer?: ReturnType<typeof setTimeout>;
  private readonly write: (line: Line) => void;

  constructor(write: (line: Line) => void) {
    this.write = write;
  }

  add(lines: readonly Line[]): void {
    this.waiting.push(...lines);
    this.next();
  }

  has(fits: (line: Line) => boolean): boolean {
    return this.waiting.some(fits);
  }

  /** Takes back the lines that are still waiting and fit. */
  take(fits: (line: Line) => boolean): Line[] {
    const taken = this.waiting.filter(fits);
    this.waiting = this.waiting.filter((line) => !fits(line));
    return taken;
  }

  /** Resets for another connection, and returns the lines that had not gone out. */
  clear(): Line[] {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.free = BURST;
    return this.waiting.splice(0);
  }

  private next(): void {
    while (this.free && this.waiting.length) {
      this.free -= 1;
      this.write(this.waiting.shift()!);
    }
    if (this.free === BURST) return;
    this.timer ??= setTimeout(() => {
      this.timer = undefined;
      this.free += 1;
      this.next();
    }, GAP_MS);
  }
}
