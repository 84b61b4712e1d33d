import { tapStatus } from '../faywick/fw';
import { ports } from '../state/ports';

/** Some answers come a moment after the work is done. */
const SETTLE_MS = 300;

export interface Heard<Result> {
  readonly result: Result;
  /** The lines that the user was told, in order. */
  readonly said: readonly string[];
  /** Whether one of the lines was a refusal or a limit. */
  readonly refused: boolean;
}

/** Does something and listens to what the user is told meanwhile. */
export async function heard<Result>(work: () => Result | Promise<Result>): Promise<Heard<Result>> {
  const said: string[] = [];
  let refused = false;
  const stopListening = tapStatus((message, isRefusal) => {
    if (message) said.push(message);
    refused ||= isRefusal;
  });
  try {
    const result = await work();
    await ports.wait(SETTLE_MS);
    return { result, said, refused };
  } finally {
    stopListening();
  }
}
