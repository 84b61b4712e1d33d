/*
 * Turns the guide commands into changes of the store and answers them with a status line and a cue
 * on the control. Whether guides show and whether they can be edited are view flags, changed
 * through changeView; the guides themselves belong to the project. Toggling and adding share one
 * answering helper, while clearing gives its own feedback because it can also refuse.
 */
import { plural } from '#shared/words';
import type { Actions } from '../input/dispatcher';
import { ctrlKey } from '../state/keyText';
import { addGuide } from '../state/ops/picture/guides';
import { ports, type UiTarget } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { removeGuidesWithFlash } from '../ui/preview/guides/removeGuides';

export const guideActions: Actions = {
  'guides.toggleVisible': ({ store }) => toggleVisible(store),
  'guides.toggleEdit': ({ store }) => toggleEditing(store),
  'guides.addHorizontal': ({ store }) => add(store, 'h'),
  'guides.addVertical': ({ store }) => add(store, 'v'),
  'guides.clear': ({ store }) => clear(store),
};

function toggleVisible(store: ProjectStore): void {
  const showsGuides = !store.view.showsGuides;
  store.changeView({ showsGuides });
  answer(
    'guidesVisible',
    showsGuides ? 'Guides shown.' : 'Guides hidden. They are kept; show them again any time.',
  );
}

function toggleEditing(store: ProjectStore): void {
  store.changeView({ editsGuides: !store.view.editsGuides });
  // The words are picked after the change, because they are chosen by the flag as it now stands in
  // the store.
  answer('guidesEdit', editingWords(store));
}

function editingWords({ project, view }: ProjectStore): string {
  if (!view.editsGuides) return 'Guide editing off. The picture drags freely under the guides.';
  return project.guides.length === 0
    ? 'Editing guides. Add one with the horizontal or vertical guide key.'
    : `Editing guides: drag to move, drag off the picture or ${ctrlKey()}+click to remove.`;
}

function add(store: ProjectStore, axis: 'h' | 'v'): void {
  // Editing goes on whatever it was before, since the answer asks the user to drag the new guide
  // into place.
  store.changeView({ editsGuides: true });
  store.editGuides((guides) => {
    addGuide(guides, axis);
    return true;
  });
  const isLevel = axis === 'h';
  answer(
    isLevel ? 'guideAddH' : 'guideAddV',
    `Added a ${isLevel ? 'horizontal' : 'vertical'} guide. Drag it into place.`,
  );
}

function clear(store: ProjectStore): void {
  const { feedback } = ports;
  // The ids are copied out before the removal starts, so the count in the status line does not
  // depend on how far the removal has got.
  const ids = store.project.guides.map(({ id }) => id);
  if (ids.length === 0) {
    feedback.refuse(feedback.uiEl('guidesClear'), 'Clear Guides: there are no guides.');
    return;
  }
  // Not awaited: the cue and the status line come at once, while the flash may still be running.
  void removeGuidesWithFlash(store, ids);
  feedback.complete();
  feedback.status(`Removed ${plural(ids.length, 'guide')}.`);
}

function answer(control: UiTarget, words: string): void {
  const { feedback } = ports;
  feedback.complete(feedback.uiEl(control), 'fw-pop');
  feedback.status(words);
}
