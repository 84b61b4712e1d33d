import type { ProjectStore } from '../../state/projectStore';
import { region } from './regions';

// A canvas wider than tall gets a layout of its own: the preview on top, the timeline across the whole window.

const listeners: ((isWide: boolean) => void)[] = [];
let wide = false;

export function isWideLayout(): boolean {
  return wide;
}

export function onLayoutChange(listener: (isWide: boolean) => void): void {
  listeners.push(listener);
}

/** Keeps the window's layout in step with the project's canvas. */
export function watchCanvasLayout(store: ProjectStore): void {
  const follow = () => {
    const { width, height } = store.project.canvas;
    if (width > height === wide) return;
    wide = width > height;
    region('app').classList.toggle('layout-wide', wide);
    for (const listener of listeners) listener(wide);
  };
  follow();
  store.subscribe(follow);
}
