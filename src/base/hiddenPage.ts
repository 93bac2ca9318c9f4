/** Timeout for the page to start, and then for the oldest pending request. */
export const PATIENCE_SECONDS = 30;

/** The global function through which the page receives requests. */
export const INBOX = 'vorlaPergunta';

/** Id of the page's first message, which answers no request: it has loaded, or failed to. */
export const STARTED = 0;

interface Asked {
  id: number;
  question: unknown;
}

interface Answer {
  id: number;
  result?: unknown;
  /** The error, as the page's `write` serialized it. */
  failure?: unknown;
}

/** Wraps each `BigInt`, which JSON can't hold. */
export const encode = (message: Asked | Answer): string =>
  JSON.stringify(message, (_, value) => (typeof value === 'bigint' ? { bigint: String(value) } : value));

const decode = <Message extends Asked | Answer>(text: string): Message =>
  JSON.parse(text, (_, value) => (value?.bigint ? BigInt(value.bigint) : value));

export interface PageEvents {
  onMessage(text: string): void;
  /** The web view or its process is gone: the system may kill it at any time. */
  onGone(): void;
}

export interface OpenPage {
  run(script: string): void;
  close(): void;
}

/** Loads a page into a new hidden web view. */
export type PageOpener = (events: PageEvents) => OpenPage;

/** Makes the errors that the app's side throws. */
export interface PageErrors {
  /** From what the page reports, as its `write` serialized it. */
  read(failure: unknown): Error;
  /** The page died during a request, which may or may not have been carried out. */
  lost(reason: string): Error;
  silent(reason: string): Error;
}

/** The app's end of a request/response bridge to one hidden page. It lives as long as the page. */
export class Bridge<Question> {
  /** Resolves, once the page has loaded, with what it tells of itself. */
  readonly started: Promise<unknown>;
  private failure?: Error;
  private readonly page: OpenPage;
  private readonly errors: PageErrors;
  private readonly waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
  private lastId = STARTED;
  private clock?: ReturnType<typeof setInterval>;

  constructor(open: PageOpener, errors: PageErrors) {
    this.errors = errors;
    this.started = this.answerTo(STARTED);
    this.page = open({
      onMessage: (text) => this.hear(decode<Answer>(text)),
      onGone: () => this.end(errors.lost('the page was ended')),
    });
    this.started.catch((error) => this.end(error));
  }

  get ended(): boolean {
    return !!this.failure;
  }

  async ask(question: Question): Promise<unknown> {
    await this.started;
    if (this.failure) throw this.failure;
    const id = ++this.lastId;
    const answer = this.answerTo(id);
    this.page.run(`window.${INBOX}(${JSON.stringify(encode({ id, question }))})`);
    return answer;
  }

  /** Rejects all pending requests. */
  close(): void {
    this.end(this.errors.lost('the page was closed'));
  }

  private answerTo(id: number): Promise<unknown> {
    this.clock ??= this.watch(id);
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }));
  }

  /**
   * Watchdog for the oldest pending request: a page can freeze, and a panic in it leaves a call without an answer.
   * Counts ticks instead of reading a clock, because a phone in the background mounts no view and runs no timer: that
   * time must not count.
   */
  private watch(watched: number): ReturnType<typeof setInterval> {
    let seconds = 0;
    return setInterval(() => {
      const [oldest] = this.waiting.keys();
      if (oldest !== watched) {
        clearInterval(this.clock);
        this.clock = oldest === undefined ? undefined : this.watch(oldest);
      } else if (++seconds >= PATIENCE_SECONDS) {
        this.end(this.errors.silent('the page is silent'));
      }
    }, 1000);
  }

  private hear({ id, result, failure }: Answer): void {
    const asked = this.waiting.get(id);
    this.waiting.delete(id);
    if (id === STARTED && !asked) this.end(this.errors.lost('the page was loaded anew'));
    else if (failure !== undefined) asked?.reject(this.errors.read(failure));
    else asked?.resolve(result);
  }

  private end(failure: Error): void {
    if (this.failure) return;
    this.failure = failure;
    this.page.close();
    for (const { reject } of this.waiting.values()) reject(failure);
    this.waiting.clear();
  }
}

/** What a page implements. */
export interface PageWork {
  /** Resolves with what the page tells of itself once it has loaded. */
  started: Promise<unknown>;
  run(question: never): Promise<unknown>;
  /** Serializes an error for the app, whose `PageErrors.read` restores it. */
  write(error: unknown): unknown;
}

/** The page's end of the bridge: returns the function that receives requests, and posts one response to each. */
export function serve({ started, run, write }: PageWork, post: (answer: string) => void): (asked: string) => void {
  const answer = (id: number, work: Promise<unknown>) =>
    work.then(
      (result) => post(encode({ id, result })),
      (error) => post(encode({ id, failure: write(error) })),
    );
  answer(STARTED, started);
  return (text) => {
    const { id, question } = decode<Asked>(text);
    answer(id, run(question as never));
  };
}
