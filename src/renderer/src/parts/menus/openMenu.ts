import { takeKeyboard } from '../keyboard';
import { enterModal, leaveModal } from '../modal';

interface OpenMenu {
  readonly surface: 'menu' | 'menubar';
  /** A press anywhere else closes the menu and still reaches its target. */
  readonly isInside: (target: Node) => boolean;
  readonly onKey: (event: KeyboardEvent) => void;
  /** Takes the menu off the page. */
  readonly onClose: () => void;
}

let closeOpen: (() => void) | undefined;

/** What every menu does while it is open; at most one is, in the whole window. Answers how to close it. */
export function holdMenu({ surface, isInside, onKey, onClose }: OpenMenu): () => void {
  closeMenu();
  const listening = new AbortController();
  const { signal } = listening;
  const close = () => {
    if (signal.aborted) return;
    listening.abort();
    closeOpen = undefined;
    leaveModal(surface);
    onClose();
    giveKeyboardBack();
  };
  const giveKeyboardBack = takeKeyboard((event) => {
    // The focus moves on from where it was before the menu.
    if (event.key === 'Tab') close();
    else onKey(event);
  });
  const closeOutside = ({ target }: PointerEvent) => {
    if (!(target instanceof Node && isInside(target))) close();
  };
  window.addEventListener('pointerdown', closeOutside, { capture: true, signal });
  window.addEventListener('blur', close, { signal });
  window.addEventListener('resize', close, { signal });
  enterModal(surface);
  closeOpen = close;
  return close;
}

export function closeMenu(): void {
  closeOpen?.();
}
