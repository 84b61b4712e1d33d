// Paths as text, for both processes: they may come from another system, so both slashes part them.

/** The last part of a path. */
export function fileNameOf(path: string): string {
  return path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
}

/** Without its last separator; empty for a bare name. */
export function folderOf(path: string): string {
  return path.slice(0, Math.max(0, path.length - fileNameOf(path).length - 1));
}

/** The ending includes its dot; a dot in a folder's name makes none. */
export function splitExt(path: string): { base: string; ext: string } {
  const ext = /\.[^./\\]*$/.exec(path)?.[0] ?? '';
  return { base: path.slice(0, path.length - ext.length), ext };
}

export function joinPath(folder: string, name: string): string {
  if (folder === '' || /[/\\]$/.test(folder)) return folder + name;
  // A disk alone, such as "C:", is one of Windows, too.
  return `${folder}${/\\|^[a-z]:$/i.test(folder) ? '\\' : '/'}${name}`;
}

/** Where a file is if whatever moved another one took it along; null when it lay somewhere else. */
export function movedAlong(path: string, from: string, to: string): string | null {
  let [oldRoot, newRoot] = [folderOf(from), folderOf(to)];
  while (oldRoot && newRoot && fileNameOf(oldRoot) === fileNameOf(newRoot)) {
    [oldRoot, newRoot] = [folderOf(oldRoot), folderOf(newRoot)];
  }
  const rest = path.slice(oldRoot.length);
  if (!path.startsWith(oldRoot) || !/^[/\\]/.test(rest)) return null;
  return newRoot + rest.replace(/[/\\]/g, to.includes('\\') ? '\\' : '/');
}

/** Whether two paths name one file on this system; only Windows ignores the case, and a Mac may write "é" as two signs. */
export function samePath(a: string, b: string, caseInsensitive: boolean): boolean {
  const plain = (path: string) => {
    const slashed = path.replaceAll('\\', '/').normalize();
    return caseInsensitive ? slashed.toLowerCase() : slashed;
  };
  return plain(a) === plain(b);
}

/** One text for all spellings of a media file's path. On Linux other letters always name another file. */
export function pathKey(path: string, platform: string): string {
  const slashed = path.trim().replace(/[\\/]+/g, '/');
  return platform === 'linux' ? slashed : slashed.toLowerCase().normalize();
}
