/** Runs jobs one after another, in the order in which they came: what is asked last also holds at the end. */
export class InOrder {
  #last: Promise<unknown> = Promise.resolve();

  run<T>(job: () => Promise<T>): Promise<T> {
    const result = this.#last.then(job);
    this.#last = result.catch(() => {});
    return result;
  }
}
