/*
 * Builds the image sequence form and words what a scan has found. One call makes the elements and
 * keeps the shown scan and the choice for afterwards in its closure; the caller gets the rows, two
 * fields and the functions that read or update the rest. The line about the pictures depends on
 * the scan and on the rate, so a change of either writes it anew. `scanProblem` serves both that
 * line and the dialog's check before a render.
 */
import './sequence.css';
import { fpsProblem } from '#shared/imageSequence/sequenceRules';
import { fileNameOf } from '#shared/paths';
import type { SequenceScan } from '#shared/types/sequence';
import { plural, shortNumber } from '#shared/words';
import { fw } from '../../faywick/fw';
import { row, textField } from '../../parts/dialogs/dialogForm';
import { dialogKey } from '../../parts/dialogs/dialogShell';
import { make, setText } from '../../parts/make';
import { plainFigures } from '../../parts/panel/typable';
import { SegSlot } from '../../parts/segSlot';
import type { SequenceMemory } from './sequenceMemory';

const NO_PICTURES = 'No pictures in this folder.';

/**
 * `as const` keeps each `value` a literal, and the type of the choice is drawn from them.
 * `addsToProject` tests for `bin`.
 */
const AFTERWARDS = [
  {
    value: 'bin',
    name: 'Add to Media Bin',
    icon: 'seq-to-bin',
    hint: 'Add to the media bin',
    desc: "Put the finished video in this project's media bin, ready to drag onto the timeline.",
  },
  {
    value: 'file',
    name: 'File Only',
    icon: 'seq-file-only',
    hint: 'Only make the file',
    desc: 'Only make the video file. The project is not changed.',
  },
] as const;

export type SequenceForm = ReturnType<typeof buildSequenceForm>;

/** What the dialog asks for, and where it answers. */
export function buildSequenceForm(memory: SequenceMemory, onBrowse: () => void) {
  const fps = textField('Speed', shortNumber(memory.fps, 3));
  fps.classList.add('sequence-fps');
  fps.inputMode = 'decimal';
  fw()?.attachTip(fps, {
    name: 'Speed',
    desc:
      'How many pictures play each second. 24 film, 30 video, 12 for a choppy stop-motion look. 23.976 and 29.97 ' +
      'work too.',
  });
  const path = make('bdi');
  const folder = make('div', 'sequence-folder__path', path);
  const browse = dialogKey('Browse', onBrowse);
  fw()?.attachTip(browse, {
    name: 'Browse',
    desc: 'Pick the folder that holds the pictures. They play in name order: shot2 before shot10.',
  });
  const found = make('div', 'sequence-found');
  const name = textField('Video name', '', 'Name of the finished video');
  let afterwards: (typeof AFTERWARDS)[number]['value'] = memory.addToProject ? 'bin' : 'file';
  const hint = make('span');
  const showAfterwards = () => {
    hint.textContent = AFTERWARDS.find(({ value }) => value === afterwards)?.hint ?? '';
    // `choice` is declared further down, so this may run only once that line is done; the first
    // call therefore stands after it.
    choice.show(afterwards);
  };
  const choice = new SegSlot('When done', AFTERWARDS, (picked) => {
    afterwards = picked;
    showAfterwards();
  });
  showAfterwards();
  const bar = make('div', 'fw-progress sequence-bar');
  const say = make('div', 'sequence-say');
  bar.hidden = true;

  // Kept so that the line can be worded again when only the rate changes.
  let shownScan: SequenceScan | null = null;
  // No rate has thousands: a comma is the decimal point, whatever follows it.
  const rate = () => Number(plainFigures(fps.value).replace(',', '.'));
  const showFound = () => {
    setText(found, foundText(shownScan, rate()));
    // No scan is not marked as a problem: `ok` is then undefined, not false.
    found.classList.toggle('sequence-problem', shownScan?.ok === false);
  };
  // The length in seconds follows the rate while it is being typed.
  fps.addEventListener('input', showFound);

  return {
    body: [
      row('Speed', fps, 'frames per second'),
      row('Pictures', make('div', 'fw-well sequence-folder', folder), browse),
      row('', found),
      row('Video name', name, make('span', '', '.mp4, saved in the picture folder')),
      row('When done', choice.el, hint),
      bar,
      say,
    ],
    fps,
    name,
    rate,
    // A getter, so that it gives the choice of the moment; a plain property would stay at what was
    // set when the form was built.
    get addsToProject() {
      return afterwards === 'bin';
    },
    showFolder(picked: string) {
      path.textContent = picked || 'No folder picked';
      folder.classList.toggle('is-empty', picked === '');
    },
    /** The pictures that were found; null while nobody has looked. */
    showScan(scan: SequenceScan | null) {
      shownScan = scan;
      showFound();
    },
    say(text: string, isProblem = false) {
      setText(say, text);
      say.classList.toggle('sequence-problem', isProblem);
    },
    /** Null hides the bar. */
    showProgress(fraction: number | null) {
      bar.hidden = fraction === null;
      // Hiding also sets the fill back to 0, so the next render does not open with the old bar.
      bar.style.setProperty('--done', String(fraction ?? 0));
    },
  };
}

/**
 * Empty when the scan can be used. Without a scan, or without a reason in it, the answer is
 * `NO_PICTURES`.
 */
export function scanProblem(scan: SequenceScan | null): string {
  return scan?.ok ? '' : (scan?.why ?? NO_PICTURES);
}

function foundText(scan: SequenceScan | null, fps: number): string {
  if (!scan) return '';
  if (!scan.ok) return scanProblem(scan);
  const { files, ext, skipped } = scan;
  // With a single picture, first and last are the same file, and only the first is named below.
  // The defaults satisfy the type for an empty list.
  const [first = '', last = ''] = [files[0], files.at(-1)].map((path) => fileNameOf(path ?? ''));
  const names = files.length > 1 ? `${first} to ${last}` : first;
  // 48 pictures at 24 fps come to 2.0 s. While `fpsProblem` objects to the rate, the length is
  // left out and the rest of the line stays.
  const length =
    fpsProblem(fps) === '' ? `, ${(files.length / fps).toFixed(1)} s at ${shortNumber(fps, 3)} fps` : '';
  const left = skipped > 0 ? ` (${plural(skipped, 'picture')} of another type left out)` : '';
  return `${plural(files.length, `${ext.toUpperCase()} picture`)}: ${names}${length}${left}`;
}
