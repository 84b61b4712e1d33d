/** What lies over the window and keeps the hotkeys quiet. */
export type ModalSurface =
  'menu' | 'menubar' | 'status' | 'storyboard' | 'capture' | 'publish' | 'feedback' | 'sequence';

const open = new Set<ModalSurface>();

export function enterModal(surface: ModalSurface): void {
  open.add(surface);
}

/** Whatever else is open stays so. */
export function leaveModal(surface: ModalSurface): void {
  open.delete(surface);
}

/** While this holds, hotkeys and the menu bar's Alt keys do nothing. */
export function isModal(): boolean {
  return open.size > 0;
}
