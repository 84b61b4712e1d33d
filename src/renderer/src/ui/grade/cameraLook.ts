/*
 * Lets the user say which camera log a track was shot in, and load, mix or remove a look LUT on
 * it. show() stores the track and fills the controls from its grade; the keys and the dropdown
 * then act on that stored track through the grade commands. Loading a look waits twice, for the
 * picked file and for the LUT cache, so it keeps its own hold of the track and checks after each
 * wait that the project is still open.
 */
import type { IconDropdown } from '#faywick/iconDropdown';
import type { CameraLog, GradeLook } from '#shared/types/grade';
import type { Track } from '#shared/types/project';
import { withoutFullStop } from '#shared/words';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { lookLut, putLookLut } from '../../grade/lookLutCache';
import { make } from '../../parts/make';
import { setTrackGradeCamera, setTrackGradeLook } from '../../state/ops/picture/gradeCommands';
import { trackGrade } from '../../state/ops/picture/gradeOps';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { AmountRows } from './amountRows';
import { CAMERAS, nameOf } from './cameras';
import type { GradePart } from './gradePart';
import { TextWell } from './textWell';

/** The camera log that a track was shot in, and the look that lies on it. */
export class GradeCameraLook implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  /**
   * Undefined when fw() gives nothing; an empty string then takes its place in the line.
   */
  readonly #camera: IconDropdown<CameraLog> | undefined;
  readonly #cameraWell = new TextWell('Camera');
  readonly #lookWell = new TextWell('Look');
  readonly #intensity: AmountRows;
  /**
   * As of the last show(); the handlers read it when they run.
   */
  #track: Track | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#camera = fw()?.iconDropdown({
      name: 'Camera',
      size: 'sm',
      options: CAMERAS,
      desc: 'The log curve the footage on this track was shot in. It is turned into normal video first, then graded.',
      onPick: (camera) => this.#pickCamera(camera),
    });
    const load = smallKey(
      'look-load',
      'Load Look',
      "Pick a .cube LUT file: a creative look, or a camera maker's conversion LUT (then leave Camera on Normal Video).",
      (key) => void this.#loadLook(key),
    );
    const removeDesc = 'Take the look off this track. The other amounts stay.';
    const remove = smallKey('look-remove', 'Remove Look', removeDesc, (key) => this.#removeLook(key));
    // Given as a function, so that the tip can tell of the track and the state of its LUT at the
    // time it is called.
    fw()?.attachTip(this.#lookWell.line, () => lookTip(this.#track && trackGrade(this.#track).look));
    this.#intensity = new AmountRows(store, ['look']);
    this.el = make(
      'div',
      'grade-rows',
      make('div', 'grade-line', this.#camera?.el ?? '', this.#cameraWell.el),
      make('div', 'grade-line', load, remove, this.#lookWell.el),
      this.#intensity.el,
    );
  }

  show(track: Track | null): void {
    this.#track = track;
    // Comes before the check for null, so that the intensity row also learns that there is no
    // track. The wells below keep their last text in that case.
    this.#intensity.show(track);
    if (!track) return;
    const { camera, look } = trackGrade(track);
    this.#camera?.set(camera);
    this.#cameraWell.show(nameOf(camera));
    // The grade holds just the look's path and name; whether the LUT itself can be had is asked of
    // the cache, and no other state than 'missing' is marked.
    const isMissing = look !== null && lookLut(look.path).state === 'missing';
    this.#lookWell.show(look ? `${look.name}${isMissing ? ' (not found)' : ''}` : 'None');
    this.#lookWell.line.classList.toggle('is-missing', isMissing);
    this.#intensity.el.classList.toggle('is-idle', !look);
  }

  #pickCamera(camera: CameraLog): void {
    const track = this.#track;
    // Says nothing when the setter answers false.
    if (!track || !setTrackGradeCamera(this.#store, track.id, camera)) return;
    status(
      camera === 'none'
        ? `${track.name}: normal video, nothing converted.`
        : `${track.name}: shot in ${nameOf(camera)}, converted to normal video.`,
    );
  }

  /** The look goes to the track whose panel was open when the dialog came. */
  async #loadLook(key: HTMLElement): Promise<void> {
    const track = this.#track;
    // Kept from before the waits, so that the checks below ask about the project the load began
    // in, not one opened since.
    const { opened } = this.#store;
    if (!track) return;
    const picked = await ports.main.gradePickLut();
    // An empty answer ends the load without a message; a file that could not be read is told at
    // the key.
    if (!picked || opened.isClosed) return;
    if ('error' in picked) {
      refuse(key, `Load Look: the file could not be read: ${withoutFullStop(picked.error)}.`);
      return;
    }
    const { path, name, text } = picked;
    // The text is checked before the track is touched, so a file that is no usable LUT leaves the
    // track's look setting as it was.
    const entry = await putLookLut(path, text);
    if (opened.isClosed) return;
    if (entry.state === 'missing') {
      refuse(key, `Load Look: ${name} is not a LUT this can use: ${entry.why}`);
      return;
    }
    // The intensity starts at 100 again, even if the look before it was mixed in at, say, 40.
    setTrackGradeLook(this.#store, track.id, { path, name, intensity: 100 });
    // The same file again is no edit, but what has been written to it meanwhile shows. The track may be gone.
    if (this.#store.getTrack(track.id)?.grade?.look?.path !== path) return;
    complete(this.#lookWell.el, 'fw-drop');
    status(`${track.name}: look ${name}.`);
  }

  #removeLook(key: HTMLElement): void {
    const track = this.#track;
    // A missing look is refused out loud, while a setter that answers false passes in silence.
    if (!track?.grade?.look) {
      refuse(key, 'Remove Look: this track has no look.');
    } else if (setTrackGradeLook(this.#store, track.id, null)) {
      complete(this.#lookWell.el, 'fw-drop');
      status(`${track.name}: look removed.`);
    }
  }
}

function lookTip(look: GradeLook | null) {
  if (!look) {
    return { name: 'Look: None', desc: 'No look LUT on this track. Press Load Look to pick a .cube file.' };
  }
  const entry = lookLut(look.path);
  // Any state but 'missing' gets the plain tip, so just a LUT that cannot be used brings its
  // reason along.
  if (entry.state !== 'missing') return { name: `Look: ${look.name}`, desc: look.path };
  return {
    name: `Look: ${look.name} (not found)`,
    desc: `${look.path}: ${withoutFullStop(entry.why)}. The track is shown without it; Load Look picks the file again.`,
  };
}
