import {
  type DialogCommand,
  type DialogProgram,
  type FileRequest,
  filterLabel,
  type Question,
} from './program';

const KIND_ARGS = {
  file: ['--getopenfilename'],
  files: ['--multiple', '--separate-output', '--getopenfilename'],
  save: ['--getsavefilename'],
  folder: ['--getexistingdirectory'],
} as const;

export const kdialog: DialogProgram = {
  /** A question closed without an answer ends with 2. */
  cancelledExitCodes: [1, 2],

  fileCommand(request: FileRequest): DialogCommand {
    const filters = request.filters.map((filter) => {
      const patterns = filter.extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`));
      return `${filterLabel(filter)} (${patterns.join(' ')})`;
    });
    return {
      args: [
        ...(request.title ? [`--title=${request.title}`] : []),
        ...KIND_ARGS[request.kind],
        '--',
        `${request.folder.replace(/\/$/, '')}/${request.fileName}`,
        ...(filters.length > 0 ? [filters.join('\n')] : []),
      ],
    };
  },

  /** One path a line; a line that does not start at the root goes on with a name that holds a newline. */
  chosenPaths(output: string): string[] {
    return output
      .replace(/\n$/, '')
      .split(/\n(?=\/)/)
      .filter(Boolean);
  },

  questionCommand({ text, acceptLabel, cancelLabel }: Question): DialogCommand {
    return {
      args: [`--yes-label=${acceptLabel}`, `--no-label=${cancelLabel}`, `--yesno=${asMarkup(text)}`],
    };
  },
};

/** The program guesses whether a text is markup, and reads backslashes as escapes. */
function asMarkup(text: string): string {
  const escaped = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('\\', '\\\\');
  return `<qt>${escaped.replaceAll('\n', '<br>')}</qt>`;
}
