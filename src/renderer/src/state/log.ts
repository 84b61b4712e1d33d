// The language's own library does not name the console, but whatever runs this code has one.
declare const console: { error(message: string, ...details: unknown[]): void };

export function logError(message: string, error: unknown): void {
  console.error(message, error);
}
