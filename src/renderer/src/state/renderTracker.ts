import { ports } from './ports';
import type { ProjectStore } from './projectStore';

/** An edit is looked at this long after it, with all that have come meanwhile. */
const CHECK_MS = 400;

export type RenderStatus<Answer> =
  | { readonly kind: 'none' }
  /** Asked for in a moment. */
  | { readonly kind: 'waiting' }
  | { readonly kind: 'making'; readonly fraction: number }
  | { readonly kind: 'ready'; readonly answer: Answer }
  | { readonly kind: 'failed'; readonly why: string };

export interface RenderRules<Request, Answer> {
  /** What the project needs now, by the keys that stand for it. */
  readonly wanted: () => ReadonlyMap<string, Request>;
  /** Has the main process make a render, or find it. Fails with a text for the user. */
  readonly ask: (request: Request) => Promise<Answer>;
  /** Tells the main process that nobody here waits for it any more. */
  readonly giveUp: (key: string) => void;
  /** `wasMade`: it took a while, so the user may be told. */
  readonly onReady: (request: Request, answer: Answer, wasMade: boolean) => void;
  readonly onFailed: (request: Request, why: string) => void;
}

interface Asked<Request> {
  readonly request: Request;
  fraction: number;
  wasMade: boolean;
}

/**
 * Follows the project and has the renders made that its sound needs. Those no longer wanted are given up; finished
 * ones are remembered, and failures for as long as they are wanted.
 */
export class RenderTracker<Request, Answer> {
  readonly #store: ProjectStore;
  readonly #rules: RenderRules<Request, Answer>;
  readonly #ready = new Map<string, Answer>();
  /** Ready renders that may have been made of what a file held before, or been removed while nobody wanted them. */
  readonly #outdated = new Set<string>();
  /** Renders that players have refused, for as long as they are wanted. */
  readonly #unplayable = new Set<string>();
  readonly #failed = new Map<string, string>();
  readonly #asked = new Map<string, Asked<Request>>();
  #isCheckDue = false;
  readonly #listeners: (() => void)[] = [];

  constructor(store: ProjectStore, rules: RenderRules<Request, Answer>) {
    this.#store = store;
    this.#rules = rules;
    store.subscribe((change) => {
      if (change !== 'playhead' && change !== 'window') this.recheck();
    });
    this.recheck();
  }

  /** Hears of every change in what `statusOf` answers. */
  onChange(listener: () => void): void {
    this.#listeners.push(listener);
  }

  /** Looks again soon at what is wanted. */
  recheck(): void {
    if (this.#isCheckDue) return;
    this.#isCheckDue = true;
    void ports.wait(CHECK_MS).then(() => {
      this.#isCheckDue = false;
      this.#check();
    });
  }

  /** Asks again for what has failed: its cause may be gone. */
  retry(): void {
    this.#failed.clear();
    this.recheck();
  }

  /** A file has changed, which these read: asks again, and uses what is there until the answers come. */
  renew(reads: (request: Request) => boolean): void {
    for (const [key, { request }] of this.#asked) {
      if (!reads(request)) continue;
      this.#asked.delete(key);
      this.#rules.giveUp(key);
    }
    for (const key of this.#ready.keys()) this.#outdated.add(key);
    this.retry();
  }

  ready(key: string): Answer | undefined {
    return this.#ready.get(key);
  }

  /** A render that is there could not be played. It is asked for once more: it may only have been removed. */
  fail(key: string, why: string): void {
    if (!this.#ready.delete(key)) return;
    if (this.#unplayable.has(key)) this.#failed.set(key, why);
    this.#unplayable.add(key);
    this.recheck();
    this.#tellChange();
    this.#store.notifyWindow();
  }

  /** Null stands for no render at all. */
  statusOf(key: string | null): RenderStatus<Answer> {
    if (key === null) return { kind: 'none' };
    const asked = this.#asked.get(key);
    const answer = this.#ready.get(key);
    // The main process mostly finds what was ready before.
    if (asked && (asked.wasMade || answer === undefined)) return { kind: 'making', fraction: asked.fraction };
    if (answer !== undefined) return { kind: 'ready', answer };
    const why = this.#failed.get(key);
    return why === undefined ? { kind: 'waiting' } : { kind: 'failed', why };
  }

  /** The main process is at work on it. */
  tellProgress(key: string, fraction: number): void {
    const asked = this.#asked.get(key);
    if (!asked) return;
    Object.assign(asked, { fraction, wasMade: true });
    this.#tellChange();
  }

  #check(): void {
    const wanted = this.#rules.wanted();
    for (const key of this.#asked.keys()) {
      if (wanted.has(key)) continue;
      this.#asked.delete(key);
      this.#rules.giveUp(key);
    }
    for (const key of this.#failed.keys()) if (!wanted.has(key)) this.#failed.delete(key);
    for (const key of this.#unplayable) if (!wanted.has(key)) this.#unplayable.delete(key);
    for (const key of this.#ready.keys()) if (!wanted.has(key)) this.#outdated.add(key);
    for (const [key, request] of wanted) {
      const isReady = this.#ready.has(key) && !this.#outdated.has(key);
      if (!isReady && !this.#failed.has(key) && !this.#asked.has(key)) void this.#ask(key, request);
    }
    this.#tellChange();
  }

  async #ask(key: string, request: Request): Promise<void> {
    const asked: Asked<Request> = { request, fraction: 0, wasMade: false };
    this.#asked.set(key, asked);
    const outcome = await this.#rules.ask(request).then(
      (answer) => ({ answer }),
      (error: Error) => ({ why: error.message }),
    );
    // Given up meanwhile, and perhaps asked for anew.
    if (this.#asked.get(key) !== asked) return;
    this.#asked.delete(key);
    this.#outdated.delete(key);
    if ('answer' in outcome) {
      this.#ready.set(key, outcome.answer);
      this.#rules.onReady(request, outcome.answer, asked.wasMade);
    } else {
      this.#ready.delete(key);
      this.#failed.set(key, outcome.why);
      this.#rules.onFailed(request, outcome.why);
    }
    this.#tellChange();
    // Players take it at once.
    this.#store.notifyWindow();
  }

  #tellChange(): void {
    for (const listener of this.#listeners) listener();
  }
}
