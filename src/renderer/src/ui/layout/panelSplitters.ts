import './panelSplitters.css';
import { pointIn } from '#desktop/page/zoom';
import { dragThresholdPx } from '../../faywick/fw';
import { make } from '../../parts/make';
import { mediaBinNarrow, NARROW_BIN_W, onMediaBinNarrowChange } from '../../state/mediaBinNarrow';
import { isWideLayout, onLayoutChange } from './canvasLayout';
import {
  clampPanelSizes,
  clampTallPreviewW,
  clampWideTopH,
  loadPanelSizes,
  loadTallPreviewW,
  loadWideTopH,
  PANEL_DEFAULTS,
  savePanelSizes,
  saveTallPreviewW,
  saveWideTopH,
  WIDE_DEFAULT_TOP_H,
  widePreviewW,
} from './panelSizes';
import { onPreviewSideChange, previewSide } from './previewSide';

/** The borders that can be dragged: beside the bin and the tall preview, above and below the deck. */
export type PanelEdge = 'bin' | 'preview' | 'deckTop' | 'deckBottom';

const EDGES: readonly PanelEdge[] = ['bin', 'preview', 'deckTop', 'deckBottom'];

/** What a press on the deck belongs to before it can move the deck. */
const DECK_CONTROLS =
  'button, input, select, textarea, a, [role="button"], [contenteditable]:not([contenteditable="false"]), .is-typable';

function isVertical(edge: PanelEdge): boolean {
  return edge === 'bin' || edge === 'preview';
}

function isDeckControl(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest(DECK_CONTROLS) !== null;
}

/** Lets the user drag the borders between the editor's regions. The styles place the grips on their borders. */
export class PanelSplitters {
  readonly #app: HTMLElement;
  readonly #preview: HTMLElement;
  readonly #deck: HTMLElement;
  /** As the user wants them. A window too small for them shows less and changes none. */
  #sizes = loadPanelSizes();
  #wideTopH = loadWideTopH();
  /** Nothing while the preview has its natural width. */
  #tallPreviewW = loadTallPreviewW();
  /** As they are laid out. */
  #shown = { binW: 0, topH: 0, wideTopH: 0, tallPreviewW: this.#tallPreviewW };
  #inspectorW: number | null = null;

  constructor(app: HTMLElement, preview: HTMLElement, deck: HTMLElement) {
    this.#app = app;
    this.#preview = preview;
    this.#deck = deck;
    const grips = EDGES.map((edge) => this.#makeGrip(edge));
    app.append(...grips);
    const deckGrip = grips[EDGES.indexOf('deckTop')];
    deck.addEventListener('pointerdown', (press) => {
      if (deckGrip && !isDeckControl(press.target)) this.#drag('deckTop', press, deckGrip);
    });

    const apply = () => this.#apply();
    new ResizeObserver(apply).observe(app);
    onPreviewSideChange(apply);
    onLayoutChange(apply);
    onMediaBinNarrowChange(apply);
    apply();
  }

  #makeGrip(edge: PanelEdge): HTMLElement {
    const grip = make('div', `splitter splitter--${edge}`);
    grip.classList.toggle('splitter--vertical', isVertical(edge));
    grip.addEventListener('pointerdown', (press) => {
      if (this.#drag(edge, press, grip)) grip.classList.add('is-lit');
    });
    grip.addEventListener('dblclick', () => this.#reset(edge));
    return grip;
  }

  /** The grip holds the pointer, and its cursor covers the window until the release. */
  #drag(edge: PanelEdge, press: PointerEvent, grip: HTMLElement): boolean {
    if (press.button !== 0) return false;
    press.preventDefault();
    const start = pointIn(this.#app, press);
    const moveTo = this.#mover(edge);
    // A press alone puts no border: the natural sizes go on following the window.
    let hasMoved = false;
    const ended = new AbortController();
    const { signal } = ended;
    grip.addEventListener(
      'pointermove',
      (event) => {
        const { x, y } = pointIn(this.#app, event);
        const [dx, dy] = [x - start.x, y - start.y];
        hasMoved ||= Math.abs(isVertical(edge) ? dx : dy) >= dragThresholdPx();
        if (!hasMoved) return;
        moveTo(dx, dy);
        this.#apply();
        this.#stopAtLimits(edge);
      },
      { signal },
    );
    grip.addEventListener(
      'lostpointercapture',
      () => {
        ended.abort();
        grip.classList.remove('is-held', 'is-lit');
        this.#apply();
        if (hasMoved) this.#save();
      },
      { signal },
    );
    grip.setPointerCapture(press.pointerId);
    grip.classList.add('is-held');
    return true;
  }

  /** Takes the pointer's way since the press, so that nothing drifts where a limit holds the border back. */
  #mover(edge: PanelEdge): (dx: number, dy: number) => void {
    const { binW, topH, wideTopH } = this.#shown;
    const previewW = this.#preview.offsetWidth;
    if (edge === 'preview') {
      const outwards = previewSide() === 'left' ? 1 : -1;
      return (dx) => {
        this.#tallPreviewW = previewW + dx * outwards;
      };
    }
    if (edge === 'bin') {
      return (dx) => {
        this.#sizes = { ...this.#sizes, binW: binW + dx };
      };
    }
    return (_dx, dy) => {
      if (isWideLayout()) this.#wideTopH = wideTopH + dy;
      else this.#sizes = { ...this.#sizes, topH: topH + dy };
    };
  }

  /** A border that is dragged past a limit is wanted where it stops. */
  #stopAtLimits(edge: PanelEdge): void {
    const { binW, topH, wideTopH, tallPreviewW } = this.#shown;
    if (edge === 'preview') this.#tallPreviewW = tallPreviewW;
    else if (edge === 'bin') this.#sizes = { ...this.#sizes, binW };
    else if (isWideLayout()) this.#wideTopH = wideTopH;
    else this.#sizes = { ...this.#sizes, topH };
  }

  #reset(edge: PanelEdge): void {
    const { binW, topH } = PANEL_DEFAULTS;
    if (edge === 'preview') this.#tallPreviewW = null;
    else if (edge === 'bin') this.#sizes = { ...this.#sizes, binW };
    else if (isWideLayout()) this.#wideTopH = WIDE_DEFAULT_TOP_H;
    else this.#sizes = { ...this.#sizes, topH };
    this.#apply();
    this.#save();
  }

  /** Holds every size within its limits and lays the editor out by them. */
  #apply(): void {
    const { clientWidth: appW, clientHeight: appH } = this.#app;
    const fixedH = this.#deck.offsetHeight + 2;
    const leftW = isWideLayout() ? this.#fitWide(appW, appH, fixedH) : this.#fitTall(appW, appH, fixedH);
    this.#setPx('--bin-w', this.#shownBinW());
    this.#setPx('--top-h', this.#shown.topH);

    const inspectorW = leftW - 1 - this.#shownBinW();
    if (inspectorW === this.#inspectorW) return;
    this.#inspectorW = inspectorW;
    window.dispatchEvent(new Event('resize'));
  }

  /** Answers the width that the bin and the inspector share, as `#fitTall` does. */
  #fitWide(appW: number, appH: number, fixedH: number): number {
    const topHBeside = (binW: number) => clampWideTopH(this.#wideTopH, appW, appH, binW, fixedH);
    const previewW = widePreviewW(topHBeside(this.#shownBinW(this.#sizes.binW)));
    const sizes = clampPanelSizes(this.#sizes, appW - previewW, appH, fixedH);
    // The bin may be narrower than wanted, which leaves the preview more room.
    const wideTopH = topHBeside(this.#shownBinW(sizes.binW));
    this.#shown = { ...this.#shown, ...sizes, wideTopH };
    this.#setPx('--wide-top-h', wideTopH);
    return appW - widePreviewW(wideTopH) - 1;
  }

  #fitTall(appW: number, appH: number, fixedH: number): number {
    const previewW = clampTallPreviewW(this.#tallPreviewW, appW, appH);
    const tallPreviewW = this.#tallPreviewW === null ? null : previewW;
    this.#setPx('--tall-preview-w', tallPreviewW);
    const leftW = appW - previewW - 1;
    this.#shown = { ...this.#shown, ...clampPanelSizes(this.#sizes, leftW, appH, fixedH), tallPreviewW };
    return leftW;
  }

  #save(): void {
    savePanelSizes(this.#sizes);
    if (isWideLayout()) saveWideTopH(this.#wideTopH);
    else saveTallPreviewW(this.#tallPreviewW);
  }

  #shownBinW(binW = this.#shown.binW): number {
    return mediaBinNarrow() ? NARROW_BIN_W : binW;
  }

  /** Without a size the one of the style sheet holds. */
  #setPx(property: string, px: number | null): void {
    if (px === null) this.#app.style.removeProperty(property);
    else this.#app.style.setProperty(property, `${px}px`);
  }
}
