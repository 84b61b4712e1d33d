import type { FileFilter } from '../types';

export interface FileRequest {
  readonly kind: 'file' | 'files' | 'save' | 'folder';
  /** Empty when the program's own title will do; so is the button's label. */
  readonly title: string;
  readonly buttonLabel: string;
  readonly filters: readonly FileFilter[];
  /** An existing folder. */
  readonly folder: string;
  /** Offered in the folder; may be empty. */
  readonly fileName: string;
  /** The programs of KDE and macOS ask in any case. */
  readonly replacesNothing: boolean;
}

export interface Question {
  readonly text: string;
  readonly acceptLabel: string;
  readonly cancelLabel: string;
}

export interface DialogCommand {
  readonly args: readonly string[];
  readonly environment?: Readonly<Record<string, string>>;
}

/** How one system program is asked. Each ends with 0 when the user accepted. */
export interface DialogProgram {
  readonly cancelledExitCodes: readonly number[];
  fileCommand(request: FileRequest): DialogCommand;
  /** The chosen absolute paths, from what the program wrote. */
  chosenPaths(output: string): string[];
  questionCommand(question: Question): DialogCommand;
}

/** A filter's name without the signs that part names from patterns, and filters from each other. */
export function filterLabel(filter: FileFilter): string {
  return filter.name.replace(/[|;\r\n]+/g, ' ').trim();
}
