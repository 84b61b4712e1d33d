import { plural, sentences } from '#shared/words';
import { applyEditCaptions } from '../state/ops/captionOps';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { ask } from './ask';

/** Puts the lines of a caption file in place of the edit's captions; asks first when there are any. */
export async function requestApplyCaptionFile(store: ProjectStore, fileId: string): Promise<void> {
  const file = store.project.captionFiles.find(({ id }) => id === fileId);
  if (!file) return;
  const shownCount = store.captions().length;
  if (shownCount === 0) return applyCaptionFile(store, fileId);
  const lines = (count: number) => plural(count, 'line');
  const answer = await ask({
    question: 'Replace the captions\nof this edit?',
    info:
      `The ${lines(file.cues.length)} of ${file.name} take the place of the ` +
      `${lines(shownCount)} on the timeline. Undo puts the old ones back.`,
    destructiveLabel: 'Replace',
  });
  if (answer === 'destructive') applyCaptionFile(store, fileId);
}

export function applyCaptionFile(store: ProjectStore, fileId: string): void {
  const { feedback } = ports;
  const file = store.project.captionFiles.find(({ id }) => id === fileId);
  if (!file) return;
  const { placed, dropped } = applyEditCaptions(store, file.cues);
  const bin = feedback.uiEl('mediaBin');
  if (placed === 0) {
    feedback.refuse(bin, `Captions from ${file.name}: no line lands on a sound clip, so nothing changed.`);
    return;
  }
  feedback.complete(bin, null, 'confirm');
  const leftOut = `${plural(dropped, 'line')} fell where there is no sound clip and were left out.`;
  feedback.status(
    sentences(
      `Captions from ${file.name}: ${plural(placed, 'line')} on the timeline.`,
      dropped ? leftOut : '',
    ),
  );
}
