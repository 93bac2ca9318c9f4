/** How long a page may take to start, and then for the question that has waited longest. */
export const PATIENCE_SECONDS = 30;

/** The global function of the page that takes a question. */
export const INBOX = 'vorlaPergunta';

/** The answer that nobody asked for: the page has loaded, or has failed to. */
export const STARTED = 0;

interface Asked {
  id: number;
  question: unknown;
}

interface Answer {
  id: number;
  result?: unknown;
  /** As the page's `write` gives it. */
  failure?: unknown;
}

/** JSON has no big integers. */
export const encode = (message: Asked | Answer): string =>
  JSON.stringify(message, (_, value) => (typeof value === 'bigint' ? { bigint: String(value) } : value));

const decode = <Message extends Asked | Answer>(text: string): Message =>
  JSON.parse(text, (_, value) => (value?.bigint ? BigInt(value.bigint) : value));

export interface PageEvents {
  onMessage(text: string): void;
  /** The system has ended the page. */
  onGone(): void;
}

export interface OpenPage {
  run(script: string): void;
  close(): void;
}

/** Loads a page into a new hidden web view. */
export type PageOpener = (events: PageEvents) => OpenPage;

/** The errors that the app's side throws. */
export interface PageErrors {
  /** What the page itself reports. */
  read(failure: unknown): Error;
  /** The page went away under a question, which may or may not have been done. */
  lost(reason: string): Error;
  silent(reason: string): Error;
}

/** The app's side of the bridge to one page, for as long as that page lives. */
export class Bridge<Question> {
  /** Gives what the page tells of itself. */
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

  /** Fails what is under way. */
  close(): void {
    this.end(this.errors.lost('the page was closed'));
  }

  private answerTo(id: number): Promise<unknown> {
    this.clock ??= this.watch(id);
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }));
  }

  /**
   * A page can freeze, and a panic in it leaves its call without an answer. In the background a phone mounts no view and
   * runs no timer: counting ticks leaves that time out.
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

/** What a page does for the app. */
export interface PageWork {
  /** Gives what the page tells of itself once it has loaded. */
  started: Promise<unknown>;
  run(question: never): Promise<unknown>;
  /** How an error passes. */
  write(error: unknown): unknown;
}

/** The page's side of the bridge: gives the function that takes the app's questions, and answers each of them once. */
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
