/*
 * Checks the icon tables as plain strings, and their shapes in a real browser. Icons that must
 * differ are put into a Set, where equal drawings fall together and make the count too small. The
 * last two tests silence `console.warn` to read what was said, and the teardown brings it back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { icon } from '#faywick/icons/icons';
import { KIT_ICONS } from '#faywick/icons/kitIcons';
import { registerVellocIcons, VELLOC_ICONS } from '#window/faywick/icons/vellocIcons';
import { CHOICE_DEFS } from '#window/state/appSettings';
import { openIconSheet } from '../support/iconSheet';

/**
 * Ties the lists below to the keys of the table, so that a misspelt or removed name is a type
 * error.
 */
type Name = keyof typeof VELLOC_ICONS;

/** Icons that stand side by side, or take each other's place on one key. */
const TOGETHER: readonly (readonly Name[])[] = [
  ['cam-none', 'cam-logc3', 'cam-logc4', 'cam-slog3', 'cam-vlog', 'cam-clog3', 'cam-applelog'],
  ['scope-wave', 'scope-vector', 'scope-hist'],
  ['curve-master', 'curve-red', 'curve-green', 'curve-blue', 'curve-reset'],
  ['match-ref', 'match-apply', 'match-clear'],
  ['track-visible', 'track-hidden', 'track-grade', 'track-graded', 'track-fx', 'track-fx-on', 'track-delete'],
  ['grade-on', 'grade-off', 'grade-copy', 'grade-paste', 'grade-close'],
  ['fx-slot-on', 'fx-slot-off', 'fx-chain-on', 'fx-chain-off', 'fx-defaults', 'fx-rescan', 'fx-folder'],
  [
    'tint-on',
    'tint-off',
    'tint-fade-black',
    'tint-fade-white',
    'tint-fade-color',
    'tint-desaturate',
    'tint-normal',
  ],
  ['ease-linear', 'ease-smooth'],
  ['key-on', 'key-off', 'key-matte', 'key-pick', 'key-mode-chroma', 'key-mode-luma'],
  ['noise-on', 'noise-off', 'noise-mode-steady', 'noise-mode-learned', 'noise-mode-voice', 'noise-learn'],
  ['noise-removed', 'noise-hum', 'noise-declick'],
  ['keys-order-task', 'keys-order-key'],
  ['hl-look-ring', 'hl-look-glow', 'hl-look-sweep', 'hl-shape-oval', 'hl-shape-box'],
  Object.keys(VELLOC_ICONS).filter((name): name is Name => name.startsWith('motion-')),
  ['media-video', 'media-audio', 'media-captions', 'media-image', 'media-title'],
  ['media-import', 'storyboard-new', 'title-new', 'title-card-new', 'highlight-new', 'shape-rect-new'],
  ['captions-show', 'captions-save', 'captions-stop', 'export-reveal', 'media-relink', 'delete-clip'],
  ['wrap-normal', 'auto-wrap', 'end-wrap'],
  ['guides-show', 'guides-edit', 'guide-add-h', 'guide-add-v', 'guides-clear'],
  ['fit-fill', 'fit-fit', 'fit-custom'],
  ['anchor-center', 'anchor-top-left', 'anchor-top-right', 'anchor-bottom-right', 'anchor-bottom-left'],
  ['trans-cut', 'trans-crossfade', 'trans-black'],
  ['title-still', 'title-roll', 'title-crawl'],
  ['align-left', 'align-center', 'align-right', 'place-top', 'place-middle', 'place-bottom'],
  ['sb-pen', 'sb-text', 'sb-eraser', 'sb-picture'],
  ['assist-none', 'assist-play', 'assist-prompter'],
  ['panel-keys', 'panel-editor', 'panel-settings', 'panel-export', 'panel-record'],
  ['seq-to-bin', 'seq-file-only'],
  ['kids-no', 'kids-yes'],
  ['key-save', 'key-clear'],
];

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('no two icons that stand together look the same', () => {
  for (const names of TOGETHER) {
    // Seven names with two equal drawings give a Set of 6, not 7. A name listed twice in one row
    // fails in the same way. The message shows the whole row, not the pair.
    expect(new Set(names.map((name) => VELLOC_ICONS[name])).size, names.join(', ')).toBe(names.length);
  }
});

test('every choice in the settings has an icon of its own for each option', () => {
  const table: Record<string, string> = VELLOC_ICONS;
  for (const { name, options } of CHOICE_DEFS) {
    const drawings = new Set(options.map((option) => table[option.icon]));
    // The count alone would miss a single absent icon: with three options, two drawings and one
    // undefined still make a size of 3.
    expect(drawings, name).not.toContain(undefined);
    expect(drawings.size, name).toBe(options.length);
  }
});

test('the browser can draw every icon, inside its square', async () => {
  // The sheet is closed when the test ends, also when a check fails.
  await using sheet = await openIconSheet();
  const outside = await sheet.page.$$eval('svg.large', (drawings) =>
    drawings
      .filter((drawing) => {
        // The box is measured in the units of the drawing, not in screen pixels, so the size at
        // which the sheet shows it does not matter. It leaves out the width of the strokes.
        const { x, y, width, height } = drawing.getBBox();
        // An empty or tiny drawing is reported too, since its longer side is under 6. One with x
        // at 20 and a width of 5 reaches 25 and is reported for passing 24.
        return Math.max(width, height) < 6 || x < 0 || y < 0 || x + width > 24 || y + height > 24;
      })
      .map((drawing) => drawing.parentElement?.id),
  );
  // The list holds the id of the element around each bad drawing, so a failure tells which ones
  // they are.
  expect(outside).toEqual([]);
  expect(sheet.errors).toEqual([]);
});

test('an unknown name shows a placeholder and says so', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // Plain objects inherit a `toString`, so a simple lookup by this name would find a function. It
  // must count as unknown all the same, and the extra class must still be added.
  expect(icon('toString', 'extra')).toMatch(/^<svg class="fw-glyph extra".*stroke-dasharray/);
  expect(warn).toHaveBeenCalledWith("Faywick: no icon named 'toString'");
});

test('the program adds its icons and leaves those of the kit alone', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // A copy, so that adding icons does not change the kit's own table for other tests. The name
  // 'ghost' is also in the program's table and makes a clash.
  const kit: Record<string, string> = { ...KIT_ICONS, ghost: 'of the kit' };
  vi.stubGlobal('Faywick', { icons: kit });
  registerVellocIcons();
  // The later spreads win, so this expects the kit's drawing wherever both have one.
  expect(kit).toEqual({ ...VELLOC_ICONS, ...KIT_ICONS, ghost: 'of the kit' });
  // Comparing the whole list of calls also shows that 'ghost' is the one name that clashes.
  expect(warn.mock.calls).toEqual([["Velloc: icon 'ghost' already exists in Faywick; keeping Faywick's."]]);
});
