/*
 * Builds the key that runs the speeding up of quiet stretches on the store. The seconds and the
 * factor in its label and hint are read from the constants of that operation, so the words follow
 * when these change.
 */
import { keysFor } from '#shared/actions/hotkeys';
import { make } from '../../parts/make';
import { QUIET_SPEED, speedUpQuietAction } from '../../state/ops/speed/quietCommand';
import { DEFAULT_QUIET } from '../../state/ops/speed/quietParts';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { numberKey } from './numberKey';

/** The key that speeds up the stretches without a voice. */
export class QuietRow {
  readonly el: HTMLElement;

  constructor(store: ProjectStore) {
    const tip = {
      name: 'Speed Up Quiet',
      desc:
        `Every stretch of ${DEFAULT_QUIET.minQuietSec} s or more with no voice is cut at both ends and plays ` +
        `${QUIET_SPEED}x faster, all tracks together, to the end of the edit. Listens to the picked clips, or to ` +
        'every clip you can hear. Undo puts it back.',
      keys: keysFor('edit.speedQuiet', ports.main.platform),
    };
    // The handler names the key that is still being made here. That works because it reads `key`
    // only on a press, when the constant has its value.
    const key = numberKey(`Quiet ${QUIET_SPEED}x`, tip, () => void speedUpQuietAction(store, null, key));
    this.el = make('div', 'key-row', key);
  }
}
