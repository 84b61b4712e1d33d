/** What the program may ask of the desktop. Another shell that offers the same could take this one's place. */

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface DesktopOptions {
  /** The program's name in questions to the user. */
  readonly name: string;
  /** Stands in the title bar whatever the page calls itself. */
  readonly title: string;
  /** Shown until the page has painted, as "#rrggbb". */
  readonly backgroundColor: string;
  readonly size: Size;
  readonly minSize: Size;
  /** Folder of the built page; its index.html is the window's address. */
  readonly pageFolder: string;
  /** Address of a development server that answers for `pageFolder`. */
  readonly devServer?: string;
  /** The application-data folder; key-value storage lies in it. */
  readonly dataFolder: string;
  /** The browser's debugging protocol also listens on this loopback port. */
  readonly debugPort?: number;
  /** Whether F12 and Ctrl+Shift+I open developer tools. */
  readonly devToolsAllowed: () => boolean;
  readonly events: DesktopEvents;
}

export interface DesktopEvents {
  /** A call of the page; a rejection reaches the caller with its name and message. */
  call(window: DesktopWindow, name: string, args: readonly unknown[]): Promise<unknown>;
  /** The user or the system asked to close a window whose page is loaded and alive. It stays open until `close`. */
  closeRequested(window: DesktopWindow): void;
  /** The page's process crashed or was killed. */
  pageGone(window: DesktopWindow, reason: string): void;
  closed(window: DesktopWindow): void;
  /** The user asked to end the program, not just to close its window. */
  quitRequested(): void;
  /** One of the browser's own helper processes ended, as text for the log. */
  processGone(kind: string, reason: string): void;
}

export interface Desktop {
  openWindow(): Promise<DesktopWindow>;
  /** Open windows, oldest first. */
  readonly windows: readonly DesktopWindow[];
  readonly dialogs: Dialogs;
  readonly clipboard: PictureClipboard;
  /** Opens a web address in the user's own browser. */
  openAddress(url: string): Promise<void>;
  /** Shows a file, selected, in the system's file manager. */
  revealFile(path: string): Promise<void>;
  /** Opens one of the program's own pages where nobody sees it, in a browser of its own. */
  openHiddenPage(options: HiddenPageOptions): Promise<HiddenPage>;
  /** All that runs of the program. */
  processes(): Promise<readonly ProgramProcess[]>;
  /** Whether a graphics card draws the windows. Without one the browser shows some films in other colours. */
  hasGraphicsCard(): Promise<boolean>;
  /** Ends the browser and the server and removes the profile. */
  stop(): Promise<void>;
}

export interface ProgramProcess {
  readonly id: number;
  /** The platform's own word, such as "renderer". */
  readonly type: string;
}

export interface HiddenPageOptions {
  /** Its file in the page folder, such as "/other.html". */
  readonly page: string;
  readonly browserSwitches: readonly string[];
  /** Answers the page's calls. */
  call(name: string, args: readonly unknown[]): Promise<unknown>;
}

export interface HiddenPage {
  /** Answers what an expression comes to in the page, which takes it for the user's wish. */
  evaluate(expression: string): Promise<unknown>;
  close(): Promise<void>;
}

export interface DesktopWindow {
  readonly id: number;
  /** False from the start of a load until the page has connected and loaded. */
  readonly isLoaded: boolean;
  readonly isClosed: boolean;
  /** Dropped when the page is not there to hear it. */
  push(name: string, payload?: unknown): void;
  /** The window closes without asking, unless another page loads in it. */
  allowClose(): void;
  /** Closes without asking. */
  close(): Promise<void>;
  toggleDevTools(): Promise<void>;
  /** What the window shows, as a JPEG picture of this quality, from 0 to 100. */
  capture(quality: number): Promise<Uint8Array>;
}

export interface FileFilter {
  readonly name: string;
  /** Without the dot; "*" stands for any file. */
  readonly extensions: readonly string[];
}

export interface FileDialogOptions {
  readonly title?: string;
  readonly buttonLabel?: string;
  readonly filters?: readonly FileFilter[];
  /** A folder, or a file whose name is offered in its folder. */
  readonly startPath?: string;
  /** Whoever saves finds a free name: then nothing is asked about a file that is there already. */
  readonly replacesNothing?: boolean;
  /** What a path to save to becomes, whatever the user has typed. */
  readonly savedAs?: (path: string) => string;
}

/**
 * The system's own dialogs. A cancelled one answers null, or an empty list. The asking window is named for a shell
 * whose dialogs belong to one; the programs that show them here stand by themselves.
 */
export interface Dialogs {
  openFile(options: FileDialogOptions, window?: DesktopWindow): Promise<string | null>;
  openFiles(options: FileDialogOptions, window?: DesktopWindow): Promise<string[]>;
  saveFile(options: FileDialogOptions, window?: DesktopWindow): Promise<string | null>;
  pickFolder(options: FileDialogOptions, window?: DesktopWindow): Promise<string | null>;
  /** True for the accepting key. The signal closes the question, as if it was cancelled. */
  ask(question: string, acceptLabel: string, cancelLabel: string, signal?: AbortSignal): Promise<boolean>;
}

export interface PictureClipboard {
  /** The clipboard's picture as PNG bytes, or null when it holds none. */
  read(window: DesktopWindow): Promise<Uint8Array | null>;
  /** False when the bytes are no picture. */
  write(window: DesktopWindow, png: Uint8Array): Promise<boolean>;
}
