/*
 * Handles the commands of the record panel: starting and stopping a take, choosing its sources,
 * what happens alongside it, and the teleprompter's text. The choices are kept in the record
 * settings rather than in the store, so handlers that change one call notifyWindow themselves. The
 * teleprompter has two sources, told apart by its path: null stands for the captions of the edit,
 * anything else for a text file.
 */
import { fileNameOf } from '#shared/paths';
import { type CaptureKind, SOURCE_NAME } from '#shared/types/capture';
import { withoutFullStop } from '#shared/words';
import { captionScript, scriptFromFile } from '../capture/prompterScript';
import {
  type Assist,
  isSourceOn,
  prompterPath,
  setPrompterPath,
  setRecordAssist,
  setRecordSource,
} from '../capture/recordSettings';
import { complete, refuse, status } from '../faywick/fw';
import { uiEl } from '../faywick/uiRegistry';
import type { Actions } from '../input/dispatcher';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { SOURCE_KEY } from '../ui/record/sourceKeys';
import { isRecording, toggleRecord } from '../ui/record/take';

const ASSIST_SAY: Readonly<Record<Assist, string>> = {
  none: 'While recording: nothing else happens.',
  play: 'While recording: the edit plays from the playhead. Wear headphones.',
  prompter: 'While recording: the teleprompter scrolls over the preview.',
};

export const recordActions: Actions = {
  'capture.record': ({ store, clock }) => toggleRecord(store, clock),
  'capture.recordAsk': ({ store, clock }) => toggleRecord(store, clock, true),
  'capture.toggleScreen': ({ store }) => toggleSource(store, 'screen'),
  'capture.toggleCamera': ({ store }) => toggleSource(store, 'camera'),
  'capture.toggleVoice': ({ store }) => toggleSource(store, 'voice'),
  'capture.assistNone': ({ store }) => pickAssist(store, 'none'),
  'capture.assistPlay': ({ store }) => pickAssist(store, 'play'),
  'capture.assistPrompter': ({ store }) => pickAssist(store, 'prompter'),
  'capture.prompterPick': ({ store }) => pickPrompterFile(store),
  'capture.prompterClear': ({ store }) => clearPrompterFile(store),
};

function toggleSource(store: ProjectStore, kind: CaptureKind): void {
  const name = SOURCE_NAME[kind];
  const key = uiEl(SOURCE_KEY[kind]);
  // The sources of a running take are fixed, so the setting is left as it is and the user is told
  // why.
  if (isRecording()) {
    refuse(key, `${name}: a take is recording. Stop it first.`);
  } else {
    const isOn = !isSourceOn(kind);
    setRecordSource(kind, isOn);
    complete(key, 'fw-pop');
    status(`${name} will ${isOn ? '' : 'not '}be recorded.`);
  }
  // Reached from both branches, so listeners are told after a refusal as well.
  store.notifyWindow();
}

function pickAssist(store: ProjectStore, assist: Assist): void {
  // The cue depends on the setter's answer, but the explanation below is given in any case, so
  // choosing the same assist again repeats what it does.
  if (setRecordAssist(assist)) complete(uiEl('recordAssist'), null);
  status(ASSIST_SAY[assist]);
  store.notifyWindow();
}

async function pickPrompterFile(store: ProjectStore): Promise<void> {
  const well = uiEl('prompterSource');
  try {
    const picked = await ports.main.prompterPickText();
    // Nothing was picked, so the former source stays and nothing is said.
    if (!picked) return;
    const name = fileNameOf(picked.path);
    // Tested before the path is stored, so a file without words never replaces a usable source. A
    // caption file that holds only times counts as empty too, because its text is reduced to the
    // words first.
    if (!scriptFromFile(picked.path, picked.text)) {
      refuse(well, `Teleprompter: ${name} has no words.`);
      return;
    }
    // Only the path is kept; the text read here served for the test alone.
    setPrompterPath(picked.path);
    store.notifyWindow();
    complete(well, 'fw-drop');
    status(`Teleprompter: ${name}.`);
  } catch (error) {
    // The message stands in brackets inside a sentence with its own full stop, so "Access denied."
    // is shown as "(Access denied)."
    refuse(well, `Teleprompter: the file could not be read (${withoutFullStop((error as Error).message)}).`);
  }
}

function clearPrompterFile(store: ProjectStore): void {
  const well = uiEl('prompterSource');
  if (prompterPath() === null) {
    refuse(well, 'Teleprompter: it is already using the captions.');
    return;
  }
  setPrompterPath(null);
  store.notifyWindow();
  complete(well, 'fw-drop');
  // Going back to the captions works even when the edit has none yet; only the words differ.
  status(
    captionScript(store)
      ? "Teleprompter: the edit's captions."
      : 'Teleprompter: the captions, once the edit has some.',
  );
}
