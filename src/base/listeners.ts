/** Adds a listener, and gives back what takes it away. */
export function addListener<T>(listeners: Set<T>, listener: T): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** An object that changes in place and tells those who follow it. */
export class Followed {
  private readonly listeners = new Set<() => void>();
  private version = 0;

  readonly subscribe = (listener: () => void): (() => void) => addListener(this.listeners, listener);

  /** Counts its changes. */
  readonly getVersion = (): number => this.version;

  emit(): void {
    this.version += 1;
    for (const listener of [...this.listeners]) listener();
  }
}
