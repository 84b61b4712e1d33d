import { isBrowserKey, wantsToQuit } from './browserKeys';

/** Pictures and links stay where they are, unless the page makes them draggable; swipes never leave the page. */
const STYLE = `
  :where(img, a):not([draggable="true"]) { -webkit-user-drag: none }
  :root { overscroll-behavior: none; touch-action: pan-x pan-y }
`;

const BACK_BUTTON = 3;

/**
 * Keeps the browser's own keys, menu, zoom and file drops away from the edit. The page's listeners still get
 * every event, with its default already prevented.
 */
export function takeBrowserHabits(requestQuit: () => void): void {
  const style = new CSSStyleSheet();
  style.replaceSync(STYLE);
  document.adoptedStyleSheets.push(style);
  const onMac = navigator.platform.startsWith('Mac');
  takeKeys(onMac, requestQuit);
  takePointer();
  if (onMac) takeControlClicks();
  takeDrops();
}

function takeKeys(onMac: boolean, requestQuit: () => void): void {
  for (const type of ['keydown', 'keyup'] as const) {
    listenFirst(type, (event) => {
      if (!isBrowserKey(event, { onMac, inText: isTextField(event.target) })) return;
      event.preventDefault();
      if (type === 'keydown' && !event.repeat && onMac && wantsToQuit(event)) requestQuit();
    });
  }
}

function takePointer(): void {
  listenFirst('wheel', (event) => {
    // A pinch on a touchpad arrives as the same.
    if (event.ctrlKey) event.preventDefault();
  });
  for (const type of ['mousedown', 'mouseup'] as const) {
    listenFirst(type, (event) => {
      if (event.button >= BACK_BUTTON) event.preventDefault();
    });
  }
  // In text fields too: there it offers passwords and the browser's own tools.
  listenFirst('contextmenu', (event) => event.preventDefault());
}

/** On a Mac that is the right click, which the browser only follows with the menu. */
function takeControlClicks(): void {
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup'] as const) {
    listenFirst(type, (event) => {
      if (!event.ctrlKey || event.button !== 0) return;
      Object.defineProperties(event, { button: { value: 2 }, ctrlKey: { value: false } });
    });
  }
  listenFirst('click', (event) => {
    if (event.ctrlKey && event.detail > 0) event.stopImmediatePropagation();
  });
}

/** Heard last: what a drop target of the page has taken stays its own. */
function takeDrops(): void {
  for (const type of ['dragover', 'drop'] as const) {
    window.addEventListener(type, (event) => {
      const isText = !event.dataTransfer?.types.some((kind) => kind === 'Files' || kind === 'text/uri-list');
      if (event.defaultPrevented || (isText && isTextField(event.target))) return;
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
    });
  }
}

function listenFirst<K extends keyof WindowEventMap>(
  type: K,
  listener: (event: WindowEventMap[K]) => void,
): void {
  window.addEventListener(type, listener, { capture: true, passive: false });
}

const NO_TEXT_INPUTS = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];

function isTextField(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) return !NO_TEXT_INPUTS.includes(target.type);
  return target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable);
}
