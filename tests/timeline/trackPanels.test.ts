/*
 * Opens grade and effects panels through the store and checks that they replace each other, that
 * opening one clears the clip selection, and what the status line says.
 */
import { expect, test } from 'vitest';
import { tapStatus } from '#window/faywick/fw';
import { fxTrackOpen, gradeTrackOpen } from '#window/state/panelRouting';
import { showInspectorWhenAsked } from '#window/ui/inspector/showWhenAsked';
import { openFx, openGrade } from '#window/ui/timeline/trackPanels';
import { newEditor } from '../support/editor';

test('the inspector shows one track panel at a time, and a second press closes it', () => {
  const edit = newEditor();
  const { store } = edit;
  const said: string[] = [];
  const stop = tapStatus((message) => said.push(message.split(/[:.]/)[0] ?? ''));
  const shown = () => [gradeTrackOpen(store)?.id, fxTrackOpen(store)?.id];

  showInspectorWhenAsked(store);
  edit.insert('film', 5, 0, 'v1');
  store.selectAll();
  openGrade(store, 'v1');
  expect([shown(), store.selectedClipIds]).toEqual([['v1', undefined], []]);
  openFx(store, 'a1');
  expect(shown()).toEqual([undefined, 'a1']);
  // Selecting clips takes the inspector away from the open panel, so the next press brings the
  // panel back instead of closing it. Only the press after that closes it.
  store.selectAll();
  openFx(store, 'a1');
  expect(shown()).toEqual([undefined, 'a1']);
  openFx(store, 'a1');
  expect(shown()).toEqual([undefined, undefined]);
  stop();
  expect(said).toEqual([
    ...['Color grade for Video 1', 'Effects for Audio 1', 'Effects for Audio 1'],
    'Effects for Audio 1 closed',
  ]);
});
