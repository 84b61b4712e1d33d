/*
 * Builds the top row of the grade panel: the track's name, its on/off switch, keys to reset, copy,
 * paste and close, and a line on the grade's state. The owner hands in a track through show(), and
 * the key handlers act on that stored track when pressed. Edits go through the grade commands,
 * whose result decides the answer: a truthy one brings an animation and a status line, while a
 * falsy one brings a refusal or, for the switch, silence. The displayed text and switch face
 * change in show(), not in the handlers.
 */
import { isNeutralGrade } from '#shared/grade/activeGrade';
import type { ColorGrade } from '#shared/types/grade';
import type { Track } from '#shared/types/project';
import { complete, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { uiEl } from '../../faywick/uiRegistry';
import { IconSwitch, type SwitchFace } from '../../parts/iconSwitch';
import { make, setText } from '../../parts/make';
import { settingNote } from '../../parts/panel/settingColumn';
import { copiedGrade, copyGrade } from '../../state/copiedGrade';
import {
  pasteTrackGrade,
  resetTrackGrade,
  setTrackGradeEnabled,
} from '../../state/ops/picture/gradeCommands';
import { trackGrade } from '../../state/ops/picture/gradeOps';
import type { ProjectStore } from '../../state/projectStore';
import type { GradePart } from './gradePart';

/** Whose grade it is, whether it shows, and the keys that act on all of it. */
export class GradeHead implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #name = make('div', 'grade-head__name');
  readonly #state = settingNote();
  /**
   * Starts with the face for a missing grade, since no track is known until show() is called.
   */
  readonly #switch = new IconSwitch(switchFace(undefined), (key) => this.#toggle(key));
  #track: Track | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    const keys = [
      this.#switch.el,
      smallKey(
        'reset',
        'Reset Grade',
        'Put every amount back to 0 and take off the camera and look: the track shows as shot.',
        (pressed) => this.#reset(pressed),
      ),
      smallKey(
        'grade-copy',
        'Copy Grade',
        "Pick up this track's whole grade (camera, look and every amount) to paste on another track.",
        (pressed) => this.#copy(pressed),
      ),
      smallKey(
        'grade-paste',
        'Paste Grade',
        'Put the copied grade on this track, replacing its own. One undo step.',
        (pressed) => this.#paste(pressed),
      ),
      smallKey('grade-close', 'Close', 'Close the grade panel. The grade stays on the track.', () =>
        store.changeView({ panel: null }),
      ),
    ];
    this.el = make('div', 'grade-head', this.#name, make('div', 'fw-irow', ...keys), this.#state);
  }

  show(track: Track | null): void {
    this.#track = track;
    // Without a track the last name and state stay in the elements; clearing #track is enough to
    // make the track keys do nothing or refuse.
    if (!track) return;
    setText(this.#name, track.name);
    setText(this.#state, stateLine(track.grade));
    this.#switch.show(switchFace(track.grade));
  }

  #toggle(key: HTMLElement): void {
    const track = this.#track;
    // A grade that exists but is neutral is refused like a missing one, because switching it would
    // change nothing in the picture.
    if (!track?.grade || isNeutralGrade(trackGrade(track))) {
      refuse(key, 'Grade: this track has no grade to switch. Move a ruler first.');
      return;
    }
    const turnsOn = !track.grade.enabled;
    // The command can report that nothing was changed; then neither the animation nor the status
    // may claim a switch.
    if (!setTrackGradeEnabled(this.#store, track.id, turnsOn)) return;
    complete(key, 'fw-pop');
    status(`${track.name}: ${turnsOn ? 'grade on' : 'grade off, shown as shot'}.`);
  }

  #reset(key: HTMLElement): void {
    const track = this.#track;
    // One refusal covers both no track and a reset that changed nothing.
    if (!track || !resetTrackGrade(this.#store, track.id)) {
      refuse(key, 'Reset Grade: this track is already as shot.');
      return;
    }
    // The whole panel is animated instead of the key, since a reset touches the amounts in all of
    // its columns.
    complete(uiEl('gradePanel'), 'fw-drop');
    status(`${track.name}: grade reset.`);
  }

  #copy(key: HTMLElement): void {
    const track = this.#track;
    if (!track) return;
    // A track without a grade is copied too: undefined is passed on, and pasting it later means
    // "as shot".
    copyGrade(track.grade, track.name);
    complete(key, 'fw-pop');
    status(
      track.grade
        ? `${track.name}: grade copied. Open another track's grade and press Paste Grade.`
        : `${track.name}: copied as shot (no grade).`,
    );
  }

  #paste(key: HTMLElement): void {
    const track = this.#track;
    if (!track) return;
    const copied = copiedGrade();
    // Tests the copied record, not the grade inside it. A record whose grade is undefined came
    // from an ungraded track and goes on to be pasted.
    if (!copied) {
      refuse(key, 'Paste Grade: nothing copied yet. Press Copy Grade on the track to copy from.');
    } else if (pasteTrackGrade(this.#store, track.id, copied.grade)) {
      complete(uiEl('gradePanel'), 'fw-drop');
      status(`${track.name}: grade pasted from ${copied.from}.`);
    } else {
      // Reached when the paste command reports no change.
      refuse(key, `Paste Grade: ${track.name} already has that grade.`);
    }
  }
}

function stateLine(grade: ColorGrade | undefined): string {
  if (!grade) return 'As shot. Grades every clip on this track; other tracks are not changed.';
  // A missing grade has been dealt with above, so this line speaks of a grade that is kept but
  // switched off.
  if (!grade.enabled) return 'Grade off: this track shows as shot.';
  return 'Graded: every clip on this track. Other tracks are not changed.';
}

/**
 * Picks the switch's icon, position and words. No grade and a switched-off grade both have isOn
 * false, but differ in icon and text, as only the second can be turned back on by a press.
 */
function switchFace(grade: ColorGrade | undefined): SwitchFace {
  if (!grade) {
    return {
      icon: 'grade-on',
      isOn: false,
      name: 'Grade: None',
      desc: 'This track shows as shot. Move a ruler to grade it.',
    };
  }
  return grade.enabled
    ? {
        icon: 'grade-on',
        isOn: true,
        name: 'Grade: On',
        desc: 'Press to see the track as shot, to compare. The amounts are kept.',
      }
    : {
        icon: 'grade-off',
        isOn: false,
        name: 'Grade: Off',
        desc: 'The track shows as shot. Press to turn its grade back on.',
      };
}
