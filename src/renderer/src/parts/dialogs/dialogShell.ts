import './dialogs.css';
import { fw, tapStatus } from '../../faywick/fw';
import { type KeyTaker, takeKeyboard } from '../keyboard';
import { make, setText } from '../make';
import { closeMenu } from '../menus/openMenu';
import { enterModal, leaveModal, type ModalSurface } from '../modal';

export interface DialogContent {
  /** Under this name it keeps the hotkeys quiet; one that takes every key for itself needs none. */
  readonly surface?: ModalSurface;
  /** An alert tells of harm or of something that went wrong. */
  readonly role: 'dialog' | 'alertdialog';
  /** The colour of the border and the icon. */
  readonly tone: 'danger' | 'good' | 'plain';
  readonly icon: string;
  /** Its line breaks are shown. */
  readonly title: string;
  readonly body: readonly HTMLElement[];
  /** From left to right. */
  readonly keys: readonly HTMLButtonElement[];
  /** Wears a ring and has the focus when the dialog opens. */
  readonly defaultKey: HTMLButtonElement;
  /** Hears every key press while no other dialog lies above. */
  readonly onKey: KeyTaker;
  readonly onPressOutside?: () => void;
  readonly widthPx?: number;
}

/** What lies over the whole window, such as the backdrops of dialogs, the top one last. */
const covers: HTMLElement[] = [];

export function isDialogOpen(): boolean {
  return covers.length > 0;
}

/** Covers the window, also for the keyboard. Answers how to uncover it. */
export function coverWindow(cover: HTMLElement, onKey: KeyTaker): () => void {
  closeMenu();
  fw()?.hideTip();
  const giveKeyboardBack = takeKeyboard(onKey);
  document.body.append(cover);
  covers.push(cover);
  shutOffWhatLiesBelow();
  const stopListening = tapStatus(() => cover.classList.add('has-told'));
  return () => {
    if (!cover.isConnected) return;
    stopListening();
    fw()?.hideTip();
    covers.splice(covers.indexOf(cover), 1);
    shutOffWhatLiesBelow();
    cover.remove();
    giveKeyboardBack();
  };
}

/** Covers the window with a dialog. Answers how to close it. */
export function openDialog(content: DialogContent): () => void {
  const backdrop = make('div', 'dialog-backdrop', buildBox(content));
  backdrop.addEventListener('pointerdown', ({ target }) => {
    if (target === backdrop) content.onPressOutside?.();
  });
  const { surface, defaultKey, onKey } = content;
  const uncover = coverWindow(backdrop, onKey);
  if (surface) enterModal(surface);
  defaultKey.focus();
  return () => {
    if (surface) leaveModal(surface);
    uncover();
  };
}

/** A key of a dialog. */
export function dialogKey(
  label: string,
  onPress: () => void,
  finish?: 'danger' | 'gateway',
): HTMLButtonElement {
  const key = make('button', `fw-key fw-key--small ${finish ? `fw-key--${finish}` : ''}`, label);
  key.type = 'button';
  key.addEventListener('click', onPress);
  return key;
}

export function dialogText(text: string, extraClass = ''): HTMLElement {
  const words = make('p', `dialog__text ${extraClass}`);
  setText(words, text);
  return words;
}

function buildBox(content: DialogContent): HTMLElement {
  const { role, tone, icon, title, body, keys, defaultKey, widthPx = 420 } = content;
  const tile = make('div', 'dialog__icon');
  tile.innerHTML = fw()?.icon(icon) ?? '';
  const head = make('div', 'dialog__head', tile, make('h2', 'dialog__title', title));
  defaultKey.classList.add('dialog__default');
  const row = make('div', 'dialog__keys', ...keys);
  const box = make('div', `fw-window dialog dialog--${tone}`, head, ...body, row);
  box.style.width = `${widthPx}px`;
  box.role = role;
  box.ariaModal = 'true';
  box.ariaLabel = title;
  fw()?.wireKeys(box);
  return box;
}

/**
 * The Tab key and assistive technology stay within the top dialog. Lists and tips belong to whoever opened them. The
 * status line comes along: it says why a dialog refuses something.
 */
function shutOffWhatLiesBelow(): void {
  const top = covers.at(-1);
  const statusLine = document.getElementById('footer-status');
  if (statusLine) (top ?? document.getElementById('footer'))?.append(statusLine);
  for (const child of document.body.children) {
    if (!(child instanceof HTMLElement) || child.matches('.fw-menu, .fw-tip')) continue;
    child.inert = top !== undefined && child !== top;
  }
}
