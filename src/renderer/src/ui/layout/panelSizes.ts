import { ports } from '../../state/ports';

// How large the editor's regions may be, in the page's own pixels, and the sizes that are kept from run to run.

export interface PanelSizes {
  /** The media bin's width. */
  readonly binW: number;
  /** The height of the row above the deck, in the tall layout; null while that is the natural one. */
  readonly topH: number | null;
}

export const PANEL_DEFAULTS: PanelSizes = { binW: 200, topH: null };
const PANEL_LIMITS = { minBinW: 200, minInspectorW: 320, minTopH: 120, minTimelineH: 200 } as const;
/** What a timeline of this height leaves over is the panels', within limits. The style sheet says the same. */
const NATURAL_TOP = { timelineH: 488, minH: 210, maxH: 346 } as const;
const TALL_PREVIEW_MIN_W = 240;
/** The room around the picture in the preview, both sides together. */
const STAGE_PAD = 24;
export const WIDE_DEFAULT_TOP_H = 480;
const WIDE_MIN_TOP_H = 220;

/** What used to be stored for a border that nobody had dragged. */
const FORMER_TOP_H = 210;

const SIZES_KEY = 'velloc.panelSizes';
const TALL_PREVIEW_KEY = 'sorvane.tallPreviewW';
const WIDE_TOP_KEY = 'sorvane.wideTopH';

const { minBinW, minInspectorW, minTopH, minTimelineH } = PANEL_LIMITS;

/** `leftW` is what the bin and the inspector share; `fixedH` is the deck with its borders. */
export function clampPanelSizes(
  { binW, topH }: PanelSizes,
  leftW: number,
  appH: number,
  fixedH: number,
): { binW: number; topH: number } {
  return {
    binW: within(binW, minBinW, leftW - 1 - minInspectorW),
    topH: within(topH ?? naturalTopH(appH, fixedH), minTopH, appH - fixedH - minTimelineH),
  };
}

function naturalTopH(appH: number, fixedH: number): number {
  const { timelineH, minH, maxH } = NATURAL_TOP;
  return within(appH - fixedH - timelineH, minH, maxH);
}

/** A 9:16 picture at the editor's full height. */
function naturalTallPreviewW(appH: number): number {
  return (appH - STAGE_PAD) * (9 / 16) + STAGE_PAD;
}

/** Without a wanted width it is the natural one, which is also the widest. */
export function clampTallPreviewW(w: number | null, appW: number, appH: number): number {
  const natural = naturalTallPreviewW(appH);
  return within(w ?? natural, TALL_PREVIEW_MIN_W, Math.min(natural, appW - minBinW - minInspectorW - 3));
}

/** A 16:9 picture in a row of this height. */
export function widePreviewW(topH: number): number {
  return (topH - STAGE_PAD) * (16 / 9) + STAGE_PAD;
}

/** The timeline and the inspector keep their least sizes beside the preview. */
export function clampWideTopH(
  topH: number,
  appW: number,
  appH: number,
  binW: number,
  fixedH: number,
): number {
  const widest = appW - binW - minInspectorW - 2;
  const tallest = (widest - STAGE_PAD) * (9 / 16) + STAGE_PAD;
  return within(topH, WIDE_MIN_TOP_H, Math.min(appH - fixedH - minTimelineH, tallest));
}

/** Where both limits can't be kept, the lower one holds. */
function within(px: number, min: number, max: number): number {
  return Math.round(Math.min(Math.max(px, min), Math.max(min, max)));
}

/** The bin starts at its least width every time. */
export function loadPanelSizes(): PanelSizes {
  return { ...PANEL_DEFAULTS, topH: storedTopH() };
}

function storedTopH(): number | null {
  try {
    const topH: unknown = JSON.parse(ports.storage.getItem(SIZES_KEY) ?? '')?.topH;
    return typeof topH === 'number' && topH !== FORMER_TOP_H ? topH : null;
  } catch {
    return null;
  }
}

export function savePanelSizes(sizes: PanelSizes): void {
  ports.storage.setItem(SIZES_KEY, JSON.stringify(sizes));
}

/** Nothing stands for the natural width. */
export function loadTallPreviewW(): number | null {
  return storedPx(TALL_PREVIEW_KEY);
}

export function saveTallPreviewW(w: number | null): void {
  if (w === null) ports.storage.removeItem(TALL_PREVIEW_KEY);
  else ports.storage.setItem(TALL_PREVIEW_KEY, String(w));
}

export function loadWideTopH(): number {
  return storedPx(WIDE_TOP_KEY) ?? WIDE_DEFAULT_TOP_H;
}

export function saveWideTopH(h: number): void {
  ports.storage.setItem(WIDE_TOP_KEY, String(h));
}

function storedPx(key: string): number | null {
  const px = Number(ports.storage.getItem(key));
  return Number.isFinite(px) && px > 0 ? px : null;
}
