const resets: (() => void)[] = [];

/** For state kept above this floor: registers what puts it back to its start whenever a project is loaded. */
export function resetOnLoad(reset: () => void): void {
  resets.push(reset);
}

export function runLoadResets(): void {
  for (const reset of resets) reset();
}
