/** Keeps the browser's own keys, menu, zoom and file drops away from the edit. */
export function takeBrowserHabits(_requestQuit: () => void): void {
  throw new Error('not built');
}
