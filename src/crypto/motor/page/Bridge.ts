import { ErroDaCifra, Interrompido } from '../erro';
import { erroDaCifra } from '../operations';
import { type Answer, decode, encode, INBOX, type Question, STARTED } from './messages';

/** How long the page may take to start, and then for the question that has waited longest. */
export const PATIENCE_SECONDS = 30;

export interface PageEvents {
  onMessage(text: string): void;
  /** The system has ended the page. */
  onGone(): void;
}

export interface OpenPage {
  run(script: string): void;
  close(): void;
}

/** Loads the engine's page into a new hidden web view. */
export type PageOpener = (events: PageEvents) => OpenPage;

/** The app's side of the bridge to one page, for as long as that page lives. */
export class Bridge {
  /** Gives the engine's version. */
  readonly started: Promise<unknown>;
  private failure?: Error;
  private readonly page: OpenPage;
  private readonly waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
  private lastId = STARTED;
  private clock?: ReturnType<typeof setInterval>;

  constructor(open: PageOpener) {
    this.started = this.answerTo(STARTED);
    this.page = open({
      onMessage: (text) => this.hear(decode<Answer>(text)),
      onGone: () => this.end(new Interrompido("the engine's page was ended")),
    });
    this.started.catch((error) => this.end(error));
  }

  get ended(): boolean {
    return !!this.failure;
  }

  async ask(question: Omit<Question, 'id'>): Promise<unknown> {
    await this.started;
    if (this.failure) throw this.failure;
    const id = ++this.lastId;
    const answer = this.answerTo(id);
    this.page.run(`window.${INBOX}(${JSON.stringify(encode({ id, ...question }))})`);
    return answer;
  }

  private answerTo(id: number): Promise<unknown> {
    this.clock ??= this.watch(id);
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }));
  }

  /**
   * A page can freeze, and a panic of the engine leaves its call without an answer. In the background a phone mounts no
   * view and runs no timer: counting ticks leaves that time out.
   */
  private watch(watched: number): ReturnType<typeof setInterval> {
    let seconds = 0;
    return setInterval(() => {
      const [oldest] = this.waiting.keys();
      if (oldest !== watched) {
        clearInterval(this.clock);
        this.clock = oldest === undefined ? undefined : this.watch(oldest);
      } else if (++seconds >= PATIENCE_SECONDS) {
        this.end(new ErroDaCifra('Cofre', { mensagem: "the engine's page is silent" }));
      }
    }, 1000);
  }

  private hear({ id, result, erro }: Answer): void {
    const asked = this.waiting.get(id);
    this.waiting.delete(id);
    if (id === STARTED && !asked) this.end(new Interrompido("the engine's page was loaded anew"));
    else if (erro) asked?.reject(erroDaCifra.read(erro));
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
