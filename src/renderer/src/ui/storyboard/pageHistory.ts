import { emptyStoryboard, type StoryboardDoc } from '#shared/types/storyboard';

export type Page = Readonly<Required<StoryboardDoc>>;

/** The page while it is drawn on. Nothing in a page is ever changed: every step has a page of its own. */
export class PageHistory {
  readonly #found: Page;
  readonly #undone: Page[] = [];
  readonly #done: Page[] = [];
  #page: Page;

  constructor(doc: StoryboardDoc | undefined) {
    this.#found = { ...emptyStoryboard(), ...doc };
    this.#page = this.#found;
  }

  get page(): Page {
    return this.#page;
  }

  get isChanged(): boolean {
    return this.#page !== this.#found;
  }

  add(page: Page): void {
    if (page === this.#page) return;
    this.#done.push(this.#page);
    this.#undone.length = 0;
    this.#page = page;
  }

  undo(): boolean {
    return this.#step(this.#done, this.#undone);
  }

  redo(): boolean {
    return this.#step(this.#undone, this.#done);
  }

  #step(from: Page[], to: Page[]): boolean {
    const page = from.pop();
    if (!page) return false;
    to.push(this.#page);
    this.#page = page;
    return true;
  }
}
