/*
 * Builds the panel page with the source switches, the Record key, the choice of what goes on
 * meanwhile and the teleprompter's text. Its keys change nothing themselves but run actions. What
 * they show is read back in `render` from the record settings and from the running take, once when
 * the page is made and again when the store tells of changes. So the page holds elements and no
 * copy of the settings, which cannot drift apart from it.
 */
import './record.css';
import type { IconOption } from '#faywick/iconDropdown';
import type { ActionId } from '#shared/actions/actionIds';
import { keysFor } from '#shared/actions/hotkeys';
import { fileNameOf } from '#shared/paths';
import { type CaptureKind, SOURCE_NAME } from '#shared/types/capture';
import { plural } from '#shared/words';
import { type Assist, isSourceOn, prompterPath, recordAssist } from '../../capture/recordSettings';
import { fw } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { showSwitch } from '../../faywick/switchKey';
import { registerUi } from '../../faywick/uiRegistry';
import type { ActionRunner } from '../../input/dispatcher';
import { countOnce } from '../../parts/countOnce';
import { bezel, make, setText } from '../../parts/make';
import { attachPackedColumns } from '../../parts/panel/packedColumns';
import { SegSlot } from '../../parts/segSlot';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { panelMode } from '../layout/panelModes';
import { SOURCE_KEY } from './sourceKeys';
import { isRecording } from './take';

/**
 * The two descriptions belong to the two states of the switch; the action is what a press runs.
 */
interface SourceKey {
  readonly kind: CaptureKind;
  readonly icon: string;
  readonly descOn: string;
  readonly descOff: string;
  readonly action: ActionId;
}

/**
 * The keys stand on the page in this order.
 */
const SOURCES: readonly SourceKey[] = [
  {
    kind: 'screen',
    icon: 'record-screen',
    action: 'capture.toggleScreen',
    descOn: 'Record presses take the screen (picture only, its own file).',
    descOff: 'The screen is not recorded.',
  },
  {
    kind: 'camera',
    icon: 'record-camera',
    action: 'capture.toggleCamera',
    descOn: 'Record presses take a camera, your USB webcam (picture only, its own file).',
    descOff: 'The camera is not recorded.',
  },
  {
    kind: 'voice',
    icon: 'record-voice',
    action: 'capture.toggleVoice',
    descOn: 'Record presses take the microphone (sound only, its own file).',
    descOff: 'The microphone is not recorded.',
  },
];

/**
 * The value is what the settings hold and what the row of choices shows; the action is what runs
 * when it is picked.
 */
interface AssistOption extends IconOption<Assist> {
  readonly action: ActionId;
}

const ASSISTS: readonly AssistOption[] = [
  { value: 'none', icon: 'assist-none', name: 'Nothing', action: 'capture.assistNone', desc: 'Only record.' },
  {
    value: 'play',
    icon: 'assist-play',
    name: 'Play The Edit',
    action: 'capture.assistPlay',
    desc: 'The edit plays from the playhead while you record: voice-overs and reactions. Wear headphones.',
  },
  {
    value: 'prompter',
    icon: 'assist-prompter',
    name: 'Teleprompter',
    action: 'capture.assistPrompter',
    desc:
      'Words scroll over the preview while you record. Speed and size are in Settings; the wheel moves them by ' +
      'hand, a click pauses.',
  },
];

/** The side panel's page for recording: what a take records, what goes on meanwhile, and the Record key. */
export class RecordPage {
  readonly el = make('div', 'record-page');
  readonly #store: ProjectStore;
  readonly #run: ActionRunner;
  /**
   * Filled while the keys are built and read by `render`. A kind whose key could not be made is
   * missing here.
   */
  readonly #sourceKeys = new Map<CaptureKind, HTMLElement>();
  readonly #assist: SegSlot<Assist>;
  readonly #prompterName = make('div', 'record-prompter__name');
  readonly #prompterNote = make('div', 'record-prompter__note');
  #recordKey: HTMLElement | undefined;

  constructor(store: ProjectStore, run: ActionRunner) {
    this.#store = store;
    this.#run = run;
    // The row hands back just the value, so the action is looked up from it. Which choice is lit
    // comes from `recordAssist()` at the next render.
    this.#assist = new SegSlot('While Recording', ASSISTS, (picked) => {
      const option = ASSISTS.find(({ value }) => value === picked);
      if (option) run(option.action);
    });
    registerUi('recordAssist', this.#assist.el);
    this.el.append(
      section('Record', this.#buildKeys()),
      section('While Recording', this.#assist.el),
      section('Teleprompter', ...this.#buildPrompter()),
    );
    attachPackedColumns(this.el);
    fw()?.wireKeys(this.el);
    store.subscribeToChanges(() => this.render());
    // Comes last, since it goes through the keys that building the sections has put into the map.
    this.render();
  }

  render(): void {
    for (const [kind, key] of this.#sourceKeys) showSwitch(key, isSourceOn(kind));
    // Lit for as long as a take runs, also when it was started or stopped by something other than
    // this key.
    if (this.#recordKey) showSwitch(this.#recordKey, isRecording());
    this.#assist.show(recordAssist());
    // Captions are counted only for whoever sees the page.
    if (panelMode() === 'record') this.#showPrompter();
  }

  #showPrompter(): void {
    const path = prompterPath();
    // A chosen text file goes before the captions. They are shown as the source when there is no
    // path, even if the edit has none yet.
    if (path !== null) {
      setText(this.#prompterName, fileNameOf(path));
      setText(this.#prompterNote, 'Text file. Read again at every recording.');
      return;
    }
    const count = this.#store.captions().length;
    setText(this.#prompterName, 'Captions');
    setText(
      this.#prompterNote,
      count > 0 ? `${plural(count, 'caption line')} from the edit.` : 'The edit has no captions yet.',
    );
  }

  #buildKeys(): HTMLElement {
    const row = make('div', 'record-keys');
    // Kind and action are taken out, and what is left, the icon and both descriptions, goes to the
    // key as it is.
    for (const { kind, action, ...look } of SOURCES) {
      const key = fw()?.iconKey({
        ...look,
        name: SOURCE_NAME[kind],
        toggle: true,
        pressed: isSourceOn(kind),
        // A press just runs the action; whether the key then looks pressed is decided by `render`
        // from the setting.
        onToggle: () => this.#run(action),
      });
      // There may be no toolkit to make keys with. The page is then built without them instead of
      // failing.
      if (!key) continue;
      this.#sourceKeys.set(kind, key);
      registerUi(SOURCE_KEY[kind], key);
      row.append(key);
    }
    this.#recordKey = this.#buildRecordKey();
    // A missing key becomes an empty string, because `append` would write undefined out as a word.
    row.append(make('div', 'fw-tsep'), this.#recordKey ?? '');
    return row;
  }

  #buildRecordKey(): HTMLElement | undefined {
    // Whether Shift was down is noted at pointerdown, since the press handler here is given no
    // event. Pointerdown comes before the press, so a Shift+click finds it true and runs
    // `capture.recordAsk`, while a plain click finds it false and runs `capture.record`.
    let withShift = false;
    const key = fw()?.iconKey({
      icon: 'record-go',
      name: 'Record',
      finish: 'danger',
      desc:
        'Record every source that is on, each into its own file, placed at the playhead. Press again to stop. ' +
        'Shift+click to pick the screen, camera and microphone again.',
      keys: keysFor('capture.record', ports.main.platform),
      onPress: () => {
        this.#run(withShift ? 'capture.recordAsk' : 'capture.record');
        // Put back after the press: one made from the keyboard sends no pointerdown that would set
        // it anew.
        withShift = false;
      },
    });
    key?.classList.add('record-go');
    key?.addEventListener('pointerdown', ({ shiftKey }) => {
      withShift = shiftKey;
    });
    if (key) registerUi('recordGo', countOnce(key));
    return key;
  }

  /**
   * Both lines of the well are still blank here. They get their words from `#showPrompter`, which
   * runs while the panel is in its record mode.
   */
  #buildPrompter(): HTMLElement[] {
    const well = make('div', 'fw-well record-prompter', this.#prompterName, this.#prompterNote);
    registerUi('prompterSource', well);
    const keys = [
      smallKey(
        'prompter-file',
        'Pick Text File',
        "Pick a text file (.txt, .md, or an .srt's words) for the teleprompter.",
        () => this.#run('capture.prompterPick'),
      ),
      smallKey(
        'prompter-captions',
        'Use Captions',
        "Forget the text file: the teleprompter shows the edit's captions.",
        () => this.#run('capture.prompterClear'),
      ),
    ];
    return [bezel('', well), make('div', 'fw-irow', ...keys)];
  }
}

/**
 * The heading goes first, then the content in the order given.
 */
function section(label: string, ...content: readonly HTMLElement[]): HTMLElement {
  return make('section', 'record-section', make('h3', 'fw-label', label), ...content);
}
