// Why the main process can't read a file, where the reason is worth telling. Anything else means a damaged file.

export function noFile(path: string): string {
  return `There is no file ${path}.`;
}

export const TEXT_IS_NO_MEDIA = 'Texts are no media files.';
