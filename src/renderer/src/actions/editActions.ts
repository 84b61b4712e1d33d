/*
 * Maps the names of the editing actions to the operations that carry them out. Most handlers only
 * pick what they need from the context and hand it on; delete, undo, redo and closing a gap have
 * their own functions below, which also tell the user what came of it. The controls that show the
 * feedback are looked up when an action runs, not when the table is built.
 */
import { plural } from '#shared/words';
import type { ActionContext, Actions } from '../input/dispatcher';
import { keyText } from '../state/keyText';
import { deletePickedCaption } from '../state/ops/captions/lines';
import { closeGapLeftOfSelection } from '../state/ops/cut/closeGap';
import { cutBackAction, runCut } from '../state/ops/cut/cutBack';
import { requestDeleteClips } from '../state/ops/cut/deleteCommands';
import { addAnyEventAction, addEventAction, deletePickedEvent } from '../state/ops/events/commands';
import { copySelection, pasteClipboard } from '../state/ops/lay/clipboardCommands';
import {
  addAnotherFlag,
  clearFlags,
  deleteFlagged,
  dropFirstFlag,
  playFlagged,
} from '../state/ops/marks/flags';
import { addTintEventAction, deletePickedTintEvent } from '../state/ops/picture/tintTrackCommands';
import { learnNoiseAction, removeNoiseAction, toggleNoiseAction } from '../state/ops/sound/noiseCommands';
import { speedUpQuietAction } from '../state/ops/speed/quietCommand';
import { toggleAnchorAction } from '../state/ops/transitions/anchorCommands';
import { tintPanelOpen } from '../state/panelRouting';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';

export const editActions: Actions = {
  'edit.cut': (context) => runCut(context, 'selected'),
  'edit.smartCut': (context) => runCut(context, 'all'),
  'edit.cutBack': ({ store, timeline, clock }) => cutBackAction(store, timeline, clock, 'selected'),
  'edit.cutBackAll': ({ store, timeline, clock }) => cutBackAction(store, timeline, clock, 'all'),
  'edit.delete': (context) => remove(context, false),
  'edit.rippleDelete': (context) => remove(context, true),
  'edit.closeGapLeft': ({ store }) => closeGapLeft(store),
  'edit.speedQuiet': ({ store, clock }) => speedUpQuietAction(store, clock, null),
  'noise.toggle': ({ store }) => toggleNoiseAction(store, ports.feedback.uiEl('noiseOn')),
  'noise.learn': ({ store }) => learnNoiseAction(store, ports.feedback.uiEl('noiseLearn')),
  'noise.remove': ({ store }) => removeNoiseAction(store, null),
  'edit.undo': undo,
  'edit.redo': redo,
  'edit.copy': ({ store }) => copySelection(store),
  'edit.paste': ({ store, clock }) => {
    // Playback stops before the project changes under it, as it does for undo and redo.
    clock.pause();
    return pasteClipboard(store);
  },
  'edit.selectAll': ({ store }) => {
    // A picked event or caption would take the next delete for itself, so select all lets go of
    // it: the delete then reaches the clips.
    store.changeView({ picked: null });
    store.selectAll();
  },
  'edit.deselect': ({ store }) => {
    // Both kinds of selection end in one change of the view.
    store.changeView({ picked: null, selectedClipIds: [] });
  },
  'edit.toggleSnapping': ({ store }) => {
    store.toggleSnapping();
    ports.feedback.complete(ports.feedback.uiEl('snap'), 'fw-pop');
  },
  'event.add': ({ store }) => addEventAction(store),
  'event.addAny': ({ store }) => {
    // The tint event is on offer only while its panel is open, which is checked anew at each call;
    // otherwise null leaves it out.
    return addAnyEventAction(
      store,
      tintPanelOpen(store) ? (control) => addTintEventAction(store, control) : null,
    );
  },
  'anchor.toggle': ({ store }) => toggleAnchorAction(store),
  'flags.drop': ({ store }) => dropFirstFlag(store),
  'flags.add': ({ store, timeline }) => addAnotherFlag(store, timeline),
  'flags.clear': ({ store }) => clearFlags(store),
  'flags.playArea': ({ store, timeline, clock }) => playFlagged(store, timeline, clock),
  'flags.deleteArea': ({ store, timeline, clock }) => deleteFlagged(store, timeline, clock),
};

/** What a delete takes before the selected clips: the first that has something picked removes it and is done. */
const DELETE_PICKED: readonly ((store: ProjectStore) => boolean)[] = [
  deletePickedEvent,
  deletePickedTintEvent,
  deletePickedCaption,
];

async function remove({ store, timeline }: ActionContext, ripple: boolean): Promise<void> {
  // The search stops at the first one that answers true, so one key press removes one kind of
  // thing. With an event picked and two clips selected, the event goes and the clips stay; a
  // second delete takes the clips.
  if (DELETE_PICKED.some((deletePicked) => deletePicked(store))) return;
  await requestDeleteClips(store, timeline, ripple);
}

function undo({ store, clock }: ActionContext): void {
  const { feedback } = ports;
  clock.pause();
  // The store answers false when there is no step left, and the user gets a refusal instead of
  // silence. Playback has been paused by then in either case.
  if (store.undo()) {
    feedback.complete();
    feedback.status(`Undone. ${keyText('edit.redo')} redoes it.`);
  } else {
    feedback.refuse(feedback.uiEl('undo'), 'Undo: nothing to undo.');
  }
}

function redo({ store, clock }: ActionContext): void {
  const { feedback } = ports;
  clock.pause();
  // The mirror of undo, with the hint naming the opposite key.
  if (store.redo()) {
    feedback.complete();
    feedback.status(`Redone. ${keyText('edit.undo')} undoes it.`);
  } else {
    feedback.refuse(feedback.uiEl('redo'), 'Redo: nothing to redo.');
  }
}

function closeGapLeft(store: ProjectStore): void {
  const { feedback } = ports;
  // No button stands for this action here, so the refusal is given without a control.
  const refuse = (why: string) => feedback.refuse(null, `Close gap: ${why}`);
  if (store.selectedClipIds.length === 0) {
    refuse('no clip is selected. Click a clip first.');
    return;
  }
  // Moves the clips and measures in one go: an amount of 0 means that nothing had room to slide,
  // and it is reported as a refusal, not as a slide of 0.00 s. A gap of 1.5 seconds reads as 1.50
  // s.
  const { moved, amountSec } = closeGapLeftOfSelection(store);
  if (amountSec === 0) {
    refuse('the selection already touches what is on its left.');
    return;
  }
  feedback.complete();
  feedback.status(`Slid ${plural(moved, 'clip')} left ${amountSec.toFixed(2)} s.`);
}
