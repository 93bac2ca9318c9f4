/** Adds a listener, and returns the function that removes it. */
export function addListener<T>(listeners: Set<T>, listener: T): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Base class for an observable object: it changes in place and notifies its listeners. */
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
