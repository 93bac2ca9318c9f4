import { Followed } from '../../base/listeners';
import type { SocialPost } from '../posts';

export const NOTES_EVERY = 120_000;

type Ask<T> = (userIds: string[]) => Promise<T>;

/** A cache of who is verified. Each person is requested once. */
export class VerifiedStore extends Followed {
  /** Undefined while a person's request is in flight, which keeps it from being sent twice. */
  private known = new Map<string, boolean | undefined>();
  private ask: Ask<string[]>;

  constructor(ask: Ask<string[]>) {
    super();
    this.ask = ask;
  }

  readonly is = (userId: string): boolean => !!this.known.get(userId);

  set(userId: string, isVerified: boolean): void {
    this.known.set(userId, isVerified);
    this.emit();
  }

  async load(userIds: string[]): Promise<void> {
    const wanted = [...new Set(userIds)].filter((id) => !this.known.has(id));
    if (!wanted.length) return;
    for (const id of wanted) this.known.set(id, undefined);
    const verified = await this.ask(wanted).catch(() => null);
    for (const id of wanted) {
      // A race: what was set meanwhile is newer than this response.
      if (this.known.get(id) !== undefined) continue;
      if (verified) this.known.set(id, verified.includes(id));
      else this.known.delete(id);
    }
    if (verified) this.emit();
  }
}

export const noteAlive = (note: SocialPost | null | undefined, now = Date.now()): boolean =>
  !!note && (!note.expires || note.expires > now);

type Notes = Record<string, SocialPost | null | undefined>;

/** A cache of each person's current note, which is stale after `every` milliseconds. */
export class NotesStore extends Followed {
  /** `turn` is the number of the request that brought the note. */
  private cache = new Map<string, { post: SocialPost | null; at: number; turn: number }>();
  private asked = 0;
  private ask: Ask<Notes>;
  private every: number;
  private now: () => number;

  constructor(ask: Ask<Notes>, every = NOTES_EVERY, now = () => Date.now()) {
    super();
    this.ask = ask;
    this.every = every;
    this.now = now;
  }

  readonly get = (userId: string): SocialPost | undefined => {
    const note = this.cache.get(userId)?.post;
    return noteAlive(note, this.now()) ? note! : undefined;
  };

  set(userId: string, note: SocialPost | null): void {
    this.cache.set(userId, { post: note, at: this.now(), turn: this.asked });
    this.emit();
  }

  /** Resolves to false when the request fails. */
  async load(userIds: string[], force = false): Promise<boolean> {
    const { cache } = this;
    const at = this.now();
    const isStale = (id: string) => at - (cache.get(id)?.at ?? Number.NEGATIVE_INFINITY) > this.every;
    const wanted = [...new Set(userIds)].filter((id) => force || isStale(id));
    if (!wanted.length) return true;
    this.asked += 1;
    const turn = this.asked;
    for (const id of wanted) cache.set(id, { post: null, turn: 0, ...cache.get(id), at });
    const notes = await this.ask(wanted).catch(() => null);
    for (const id of wanted) {
      const known = cache.get(id)!;
      // A race: what the user published or deleted meanwhile is newer than this response, and so is the response to a
      // later request.
      if (known.turn >= turn) continue;
      if (notes) cache.set(id, { post: notes[id] ?? null, at: this.now(), turn });
      else if (!known.post) known.at = Number.NEGATIVE_INFINITY;
    }
    if (notes) this.emit();
    return !!notes;
  }
}

/** Splits the ids into batches of `size`, the most that one request takes, and sends them in parallel. */
export const inBatches = <T>(ids: string[], size: number, ask: (some: string[]) => Promise<T>): Promise<T[]> =>
  Promise.all(Array.from({ length: Math.ceil(ids.length / size) }, (_, n) => ask(ids.slice(n * size, (n + 1) * size))));
