/** Opens a web address in the user's own browser. */
export async function openAddress(_url: string): Promise<void> {
  throw new Error('not built');
}

/** Shows a file, selected, in the system's file manager. */
export async function revealFile(_path: string): Promise<void> {
  throw new Error('not built');
}
