import type { Velloc } from '#shared/bridge';
import type { StoryboardDoc } from '#shared/types/storyboard';
import type { TitleDoc } from '#shared/types/title';

/** The names under which views register their controls, so that feedback finds them. */
export type { UiTarget } from './uiTargets';

import type { UiTarget } from './uiTargets';

/** A control on screen, as the window knows it; the state only hands it on. */
export type Control = object;

export type CompletionAnimation = 'fw-pop' | 'fw-flash' | 'fw-drop';

/** How an action answers the user: every one ends in one visible and audible answer. */
export interface Feedback {
  status(message: string): void;
  /** Tells of what goes on by itself: a refusal stays readable in its place. */
  news(message: string): void;
  /** How far what goes on by itself has come: never in place of what was told a moment ago. */
  progress(message: string): void;
  /** Shakes the control that would have done the job and shows the reason in red. */
  refuse(control: Control | null, message: string): void;
  complete(
    control?: Control | null,
    animation?: CompletionAnimation | null,
    sound?: 'settle' | 'confirm',
    hapticMs?: number,
  ): void;
  /** A limit met during a drag. */
  bump(message: string): void;
  uiEl(name: UiTarget): Control | null;
}

/** Text by key, kept across runs. Reading and writing never fail. */
export interface KeyValueStorage {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

export interface DrawnPicture extends PictureSize {
  readonly pngBase64: string;
}

/** Draws what the program makes pictures of, for a canvas size. */
export interface PictureMaker {
  title(doc: TitleDoc, canvasWidth: number, canvasHeight: number): Promise<DrawnPicture>;
  /** The size that the picture will have. */
  titleSize(doc: TitleDoc, canvasWidth: number, canvasHeight: number): PictureSize;
  storyboard(doc: StoryboardDoc, canvasWidth: number, canvasHeight: number): Promise<DrawnPicture>;
}

/** What the editing state needs of the world around it. The window installs its own; tests install recorders. */
export interface Ports {
  feedback: Feedback;
  main: Velloc;
  pictures: PictureMaker;
  storage: KeyValueStorage;
  /** Answers after this many milliseconds. */
  wait(ms: number): Promise<void>;
  /** Answers at the next display refresh, with its time in milliseconds. */
  nextFrame(): Promise<number>;
}

const unset = new Proxy({} as Ports, {
  get: (_ports, name) => {
    throw new Error(`The window has not installed "${String(name)}" yet.`);
  },
});

export let ports: Ports = unset;

export function installPorts(installed: Ports): void {
  ports = installed;
}
