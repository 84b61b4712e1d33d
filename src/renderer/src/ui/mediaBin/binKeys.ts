/*
 * Builds the keys with which the media bin is filled and folded: the row of small ones, the big
 * ones for an empty bin, and the switch to a column of icons. The small row is driven by a table
 * that joins fixed entries with one for each drawn kind. A key does no work of its own: it hands
 * an action id to the runner passed in, and its key caps are looked up from that same id. Whether
 * an action is offered is asked while the keys are built, not again on a press.
 */
import type { ActionId } from '#shared/actions/actionIds';
import { keysFor } from '#shared/actions/hotkeys';
import { DRAWN_KINDS, DRAWN_RULES } from '#shared/drawn/drawnKinds';
import { fw } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { registerUi } from '../../faywick/uiRegistry';
import { type ActionRunner, isOffered } from '../../input/dispatcher';
import { countOnce } from '../../parts/countOnce';
import { make } from '../../parts/make';
import { ctrlKey } from '../../state/keyText';
import { mediaBinNarrow } from '../../state/mediaBinNarrow';
import { ports, type UiTarget } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { DRAWN_VIEWS } from '../drawn/drawnViews';

interface BinKey {
  readonly icon: string;
  readonly name: string;
  readonly action: ActionId;
  /**
   * The name under which the finished key is registered. Other code finds the key by it, as the
   * bin view does with `storyboardNew`, so the two have to agree.
   */
  readonly control: UiTarget;
  readonly desc: string;
  /** Its key caps would not tell apart what the other storyboard key says. */
  readonly hidesKeys?: boolean;
}

/**
 * The order here is the order on screen. The drawn kinds come last, in the order of their own
 * list, so a new kind gets its key without a change here.
 */
const BIN_KEYS: readonly BinKey[] = [
  {
    icon: 'media-import',
    name: 'Import Media',
    action: 'media.import',
    control: 'import',
    desc: 'Bring video, audio, images or .srt captions into the media bin.',
  },
  {
    icon: 'storyboard-new',
    name: 'New Storyboard',
    action: 'storyboard.new',
    control: 'storyboardNew',
    desc:
      'A blank page the size of the canvas, in the media bin. Put it on the timeline and double-click it to ' +
      'draw and write on it.',
    hidesKeys: true,
  },
  {
    icon: 'title-new',
    name: 'New Title',
    action: 'title.new',
    control: 'titleNew',
    desc: 'Words over the picture, at the playhead. Change them, and make them roll or crawl, in the Title panel.',
  },
  {
    icon: 'title-card-new',
    name: 'New Title Card',
    action: 'title.newCard',
    control: 'titleCardNew',
    desc: 'Words on a full-frame colour, at the end of the edit: a card between scenes.',
  },
  ...DRAWN_KINDS.map((kind) => {
    // The entry rules give the words and the action, the view gives the icon, the control name and
    // the description. A kind therefore needs an entry in both tables.
    const { name, action } = DRAWN_RULES[kind].entry;
    const { icon, keyName, desc } = DRAWN_VIEWS[kind];
    return { icon, name: `New ${name}`, action, control: keyName, desc };
  }),
];

/** The row of small keys above the files. */
export function buildMediaBinKeys(run: ActionRunner): HTMLElement {
  const row = make('div', 'media-keys');
  // Without the kit the empty row goes back, so the caller can still mount it, but none of these
  // controls gets registered.
  const kit = fw();
  if (!kit) return row;
  for (const { icon, name, action, control, desc, hidesKeys } of BIN_KEYS.filter(offered)) {
    const key = kit.iconKey({
      icon,
      name,
      desc,
      size: 'sm',
      keys: hidesKeys ? [] : keysFor(action, ports.main.platform),
      finish: action === 'media.import' ? 'gateway' : undefined,
      onPress: () => run(action),
    });
    registerUi(control, key);
    row.append(countOnce(key));
  }
  return row;
}

/** The big keys that fill the empty bin. */
export function buildMediaStartKeys(run: ActionRunner): HTMLElement {
  // The import key is there in every case. The storyboard key joins it only when its action is
  // offered.
  const keys = make(
    'div',
    'media-start',
    bigKey(run, 'media.import', ['+Media', `Or press ${ctrlKey()} + I ...`], {
      name: 'Import Media',
      desc: 'Bring video, audio or images into the media bin.',
    }),
  );
  if (isOffered('storyboard.new')) {
    const tip = { name: 'New Storyboard', desc: 'A blank page the size of the canvas to draw and write on.' };
    const lines = ['+Storyboard', `Or press ${ctrlKey()} + B ...`];
    keys.append(bigKey(run, 'storyboard.new', lines, tip, 'media-key--board'));
  }
  return keys;
}

/** The first line is bold, the others are small. */
export function bigKey(
  run: ActionRunner,
  action: ActionId,
  lines: readonly string[],
  tip: { readonly name: string; readonly desc: string },
  extraClass = '',
): HTMLButtonElement {
  // Only index 0 gets the title look. With `+Media` and the hint about the shortcut, that makes
  // one bold line and one small line.
  const content = lines.map((text, index) =>
    make('span', index === 0 ? 'media-start__title' : 'media-start__hint', text),
  );
  const key = make('button', `fw-key fw-key--gateway media-start__key ${extraClass}`, ...content);
  // A button without a type would submit a form that it stands in.
  key.type = 'button';
  countOnce(key).addEventListener('click', () => run(action));
  // The tip needs the kit, the key does not: without the kit it still shows its lines and runs its
  // action.
  fw()?.attachTip(key, { ...tip, keys: keysFor(action, ports.main.platform) });
  return key;
}

/** The switch that folds the bin to a column of icons; nothing without the kit. */
export function buildMediaNarrowKey(store: ProjectStore, run: ActionRunner): HTMLElement | null {
  const kit = fw();
  if (!kit) return null;
  const key = kit.iconKey({
    icon: 'bin-narrow',
    name: 'Media Bin as Icons',
    size: 'sm',
    toggle: true,
    pressed: mediaBinNarrow(),
    descOn:
      'The bin is a column of icons: hover a file for its name, drag or double-click it as usual. Press to open ' +
      'it out.',
    descOff: 'Fold the bin to a column of icons, so the inspector gets the room.',
    // The press only runs the action. The state lives in `mediaBinNarrow`, which the subscription
    // below reads back.
    onToggle: () => run('media.toggleNarrow'),
  });
  registerUi('mediaNarrow', key);
  // Keeps the switch right when the bin is folded by other means than this key. Nothing here ends
  // the subscription, so each call of this function adds another one.
  store.subscribe(() => showSwitch(key, mediaBinNarrow()));
  return key;
}

function offered({ action }: BinKey): boolean {
  return isOffered(action);
}
