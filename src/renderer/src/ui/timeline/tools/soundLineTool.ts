import { findClip } from '#shared/project/clips';
import { HIGH_CUT_OFF, LOW_CUT_OFF } from '#shared/types/project';
import { formatHz, formatVolume, setSoundAt } from '../../../state/ops/sound/levels';
import { LINE_KEYS } from '../drawing/soundLines';
import { type SoundBox, yToHz, yToVolume } from '../hits/soundLines';
import type { SoundLine } from '../overlay';
import type { Press, TimelineTool, ToolStarter } from './tool';

/** How the value beside the pointer reads. */
const VALUE_TEXTS: Record<SoundLine, (value: number) => string> = {
  volume: (volume) => `Volume: ${formatVolume(volume)}`,
  lowCut: (hz) => `Low cut: ${hz > LOW_CUT_OFF ? `below ${formatHz(hz)}` : 'off'}`,
  highCut: (hz) => `High cut: ${hz < HIGH_CUT_OFF ? `above ${formatHz(hz)}` : 'off'}`,
};

/** On a volume or cut line of a sound clip. */
export const startSoundLine: ToolStarter = (press) => {
  const { timeline, hit, event } = press;
  if (hit.zone !== 'soundLine') return null;
  const { store } = timeline;
  if (!store.selectedClipIds.includes(hit.clip.id)) store.selectClip(hit.clip.id, event.shiftKey);
  return new SoundLineTool(press, hit.clip.id, hit.box, hit.line === 'cutPair' ? null : hit.line);
};

/** Sets a value of the selected clips at the time where the line was taken. */
class SoundLineTool implements TimelineTool {
  readonly edits = true;
  readonly cursor = 'ns-resize';
  readonly threshold = 'y';
  readonly #press: Press;
  readonly #clipId: string;
  readonly #box: SoundBox;
  readonly #scrollY: number;
  /** Null for two cut lines on top of each other, until the drag's direction tells which is meant. */
  #line: SoundLine | null;

  constructor(press: Press, clipId: string, box: SoundBox, line: SoundLine | null) {
    this.#press = press;
    this.#clipId = clipId;
    this.#box = box;
    this.#scrollY = press.timeline.viewport.scrollY;
    this.#line = line;
    this.#show(press.x, press.y);
  }

  onMove(x: number, y: number): void {
    const { store, viewport } = this.#press.timeline;
    // The box is where it was at the press, and has scrolled with the rows since.
    const boxY = y + viewport.scrollY - this.#scrollY;
    this.#line ??= boxY < this.#press.y ? 'highCut' : 'lowCut';
    const key = LINE_KEYS[this.#line];
    const value = key === 'volume' ? yToVolume(boxY, this.#box) : yToHz(boxY, this.#box);
    store.gesture.edit('sound line', () =>
      setSoundAt(store.project, store.selectedClipIds, key, this.#press.sec, store.markEps(), value),
    );
    this.#show(x, y);
  }

  /** Lines run where one clicks to pick a clip. */
  onClick(): void {
    const { timeline, event } = this.#press;
    if (!event.shiftKey) timeline.store.selectClip(this.#clipId);
  }

  onEnd(): void {
    Object.assign(this.#press.timeline.overlay, { dragLine: null, lineLabel: null });
  }

  #show(x: number, y: number): void {
    const { timeline } = this.#press;
    timeline.overlay.dragLine = { clipId: this.#clipId, line: this.#line ?? 'highCut' };
    timeline.overlay.lineLabel = { x, y, text: this.#labelText() };
    timeline.requestRedraw();
  }

  #labelText(): string {
    const { timeline, sec } = this.#press;
    const clip = findClip(timeline.store.project, this.#clipId);
    if (!this.#line || !clip) return 'Both cuts: drag up for the high cut, down for the low cut';
    return VALUE_TEXTS[this.#line](timeline.store.editSoundFor(clip, LINE_KEYS[this.#line], sec));
  }
}
