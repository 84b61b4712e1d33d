import type { FileFilter } from '../types';
import {
  type DialogCommand,
  type DialogProgram,
  type FileRequest,
  filterLabel,
  type Question,
} from './program';

/** No absolute path holds two slashes in a row, while any other sign may stand in a file's name. */
const SEPARATOR = '//';

const KIND_ARGS = {
  file: [],
  files: ['--multiple', `--separator=${SEPARATOR}`],
  save: ['--save'],
  folder: ['--directory'],
} as const;

/** The program's own title would be its name. */
const USUAL_TITLES = { file: 'Open File', files: 'Open Files', save: 'Save File', folder: 'Select Folder' };

export const zenity: DialogProgram = {
  cancelledExitCodes: [1],

  fileCommand(request: FileRequest): DialogCommand {
    const folder = request.folder.endsWith('/') ? request.folder : `${request.folder}/`;
    return {
      args: [
        '--file-selection',
        ...KIND_ARGS[request.kind],
        ...(request.kind === 'save' && !request.replacesNothing ? ['--confirm-overwrite'] : []),
        `--title=${request.title || USUAL_TITLES[request.kind]}`,
        `--filename=${folder}${request.fileName}`,
        ...request.filters.map((filter) => `--file-filter=${filterLabel(filter)} | ${patterns(filter)}`),
      ],
    };
  },

  chosenPaths(output: string): string[] {
    return output.replace(/\n$/, '').split(SEPARATOR).filter(Boolean);
  },

  questionCommand({ text, acceptLabel, cancelLabel }: Question): DialogCommand {
    return {
      args: [
        '--question',
        '--no-markup',
        `--text=${text}`,
        `--ok-label=${acceptLabel}`,
        `--cancel-label=${cancelLabel}`,
      ],
    };
  },
};

/** Patterns tell capitals from small letters, so each letter stands there as both: "*.[mM][pP]4". */
function patterns(filter: FileFilter): string {
  return filter.extensions
    .map((extension) =>
      extension === '*'
        ? '*'
        : `*.${extension.replace(/[a-z]/gi, (letter) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`)}`,
    )
    .join(' ');
}
