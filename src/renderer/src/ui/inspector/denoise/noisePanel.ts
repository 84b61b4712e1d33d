/*
 * Shows and edits the noise reduction of the clips that noiseTargets picks from the selection.
 * NoisePanel.show() stores those ids and the first clip found, then fills every control from that
 * one clip, while edits go out through the noise commands to the targets. The line of text about
 * progress has a second source: cleanAudio reports changes by itself, and they redraw that line
 * alone. Hear Removed is kept in the store's view, not in the clip, so it is compared and drawn
 * apart from the clip's settings.
 */
import './noise.css';
import { canHearRemoved } from '#shared/denoise/denoiseFilters';
import { liveDenoise } from '#shared/denoise/liveDenoise';
import { findClips } from '#shared/project/clips';
import { DENOISE_AMOUNT_LIMIT, defaultDenoise } from '#shared/types/denoise';
import type { Clip } from '#shared/types/project';
import { formatPreciseTime } from '#shared/words';
import { complete, fw, refuse, status } from '../../../faywick/fw';
import { showSwitch } from '../../../faywick/switchKey';
import { registerUi } from '../../../faywick/uiRegistry';
import { IconSwitch } from '../../../parts/iconSwitch';
import { bezel, make, setText } from '../../../parts/make';
import { RulerRows } from '../../../parts/panel/rulerRows';
import { settingNote } from '../../../parts/panel/settingColumn';
import { cleanAudio } from '../../../state/cleanAudio';
import {
  commitNoiseAmount,
  learnNoiseAction,
  noiseTargets,
  removeNoiseAction,
  switchDeclick,
  toggleNoiseAction,
} from '../../../state/ops/sound/noiseCommands';
import type { ProjectStore } from '../../../state/projectStore';
import type { ClipPanel } from '../panel';
import { HumKey } from './humKey';
import { NoiseModeControl } from './noiseModeControl';
import { noiseState } from './noiseWords';

const AMOUNT_DESC =
  'How much noise is taken out. Start around 50, with Voice around 80; raise it until the noise is gone, lower it if ' +
  'voices sound watery or thin. Hear Removed shows what goes: if you hear words in it, it is too high. The cleaned sound is made when ' +
  'you let go.';

/** How the key that switches it looks and what it says. */
const SWITCH = {
  none: {
    icon: 'noise-on',
    isOn: false,
    name: 'Reduce Noise: None',
    desc:
      "Press to take steady noise (hiss, fan, room tone) out of this clip's sound. The export uses the same cleaned " +
      'sound.',
  },
  on: {
    icon: 'noise-on',
    isOn: true,
    name: 'Reduce Noise: On',
    desc: 'Press to hear the clip as recorded, to compare. The settings are kept.',
  },
  off: {
    icon: 'noise-off',
    isOn: false,
    name: 'Reduce Noise: Off',
    desc: 'The clip plays as recorded. Press to reduce its noise again.',
  },
} as const;

/** Cleans the sound of the selected clips, or of those linked to them, and shows the first one's settings. */
export class NoisePanel implements ClipPanel {
  readonly stands = 'last';
  readonly columns: readonly HTMLElement[];
  readonly #store: ProjectStore;
  readonly #switch: IconSwitch;
  readonly #removedKey: HTMLElement | undefined;
  readonly #declickKey: HTMLElement | undefined;
  readonly #mode: NoiseModeControl;
  readonly #hum: HumKey;
  readonly #print = make('div', 'noise__print');
  readonly #rulers: RulerRows<'amount'>;
  readonly #state = settingNote('', 'noise__state');
  /**
   * The first target, which the controls display. It need not be the clip that is selected, since
   * the targets can be clips linked to it.
   */
  #clip: Clip | null = null;
  #clipIds: readonly string[] = [];

  constructor(store: ProjectStore) {
    this.#store = store;
    // This key, Remove and Learn hand over only the store and leave the choice of clips to the
    // command. Mode, hum, clicks and amount use the ids from the last show().
    this.#switch = new IconSwitch(SWITCH.none, (key) => toggleNoiseAction(store, key));
    registerUi('noiseOn', this.#switch.el);
    this.#removedKey = fw()?.iconKey({
      icon: 'noise-removed',
      name: 'Hear Removed',
      size: 'sm',
      toggle: true,
      desc:
        'Play only what noise reduction takes out of this clip. Hiss and hum should be all you hear; words in it mean ' +
        'the Amount is too high. Press again for the cleaned sound.',
      onToggle: (on, key) => this.#hearRemoved(on, key),
    });
    this.#declickKey = fw()?.iconKey({
      icon: 'noise-declick',
      name: 'Clean Clicks',
      size: 'sm',
      toggle: true,
      desc: 'Also take out short clicks and pops: mouth clicks, mic bumps, crackle. Slower to make.',
      onToggle: (on, key) => this.#declick(on, key),
    });
    const remove = fw()?.iconKey({
      icon: 'reset',
      name: 'Remove Noise Reduction',
      size: 'sm',
      desc: 'Take noise reduction off this clip: it plays as recorded again.',
      onPress: (key) => removeNoiseAction(store, key),
    });
    const learn = fw()?.iconKey({
      icon: 'noise-learn',
      name: 'Learn Noise',
      size: 'sm',
      desc:
        'Learn the noise from a stretch with only noise in it: the flagged area (two flags, F and Shift+F) when it is ' +
        'inside the clip, else the quietest half second of the clip. Switches to Learned.',
      // Nothing here waits for the learning to end; its outcome is left to the action.
      onPress: (key) => void learnNoiseAction(store, key),
    });
    if (learn) registerUi('noiseLearn', learn);
    this.#mode = new NoiseModeControl(store);
    this.#hum = new HumKey(store);
    this.#rulers = new RulerRows(
      store,
      [
        {
          def: { key: 'amount', name: 'Amount', unit: '%', decimals: 0, desc: AMOUNT_DESC },
          limit: DENOISE_AMOUNT_LIMIT,
          signed: false,
        },
      ],
      // Only a value that has settled is worth a new copy.
      { preview: () => {}, commit: (_key, amount) => commitNoiseAmount(store, this.#clipIds, amount) },
    );

    // Keys made through fw() are missing when it gives nothing, so null and undefined are dropped
    // before make() appends the rest. Passed on as they are, they would end up as the words "null"
    // or "undefined" in the row.
    const present = (...keys: readonly (HTMLElement | null | undefined)[]) =>
      keys.filter((key) => key != null);
    const print = make('div', 'fw-well low-well', make('div', 'fw-label', 'Noise Print'), this.#print);
    this.columns = [
      make(
        'div',
        'noise',
        make('div', 'fw-label', 'Noise'),
        make(
          'div',
          'noise__row',
          make('div', 'fw-irow', ...present(this.#switch.el, this.#removedKey, this.#declickKey, remove)),
          this.#mode.el,
        ),
        make(
          'div',
          'noise__row',
          make('div', 'fw-irow', ...present(learn, this.#hum.el)),
          bezel('noise__bezel', print),
        ),
        this.#rulers.row('amount'),
        this.#state,
      ),
    ];
    // Cleaning moves on without an edit to the project, so show() would not be called for it. Only
    // the state line is drawn again, which leaves the other controls alone.
    cleanAudio()?.onChange(() => this.#showState());
  }

  serves(): boolean {
    // The panel appears only when there is a clip whose noise can be reduced, whatever the
    // selected clip itself is.
    return noiseTargets(this.#store).length > 0;
  }

  alsoDraws(): unknown {
    const targets = findClips(this.#store.project, noiseTargets(this.#store));
    // InspectorView compares this to decide on a redraw. The settings may sit on a linked clip and
    // the Hear Removed mark sits in the view, so a change to either would go unseen if only the
    // selected clip were compared.
    return [targets.map(({ id, denoise }) => [id, denoise]), this.#store.view.noiseClipId];
  }

  show(shown: Clip | null): void {
    // The clip passed in serves only as a sign that the panel is shown. What is drawn comes from
    // the targets, and null empties the list, so that nothing stays aimed at clips shown earlier.
    this.#clipIds = shown ? noiseTargets(this.#store) : [];
    const [clip = null] = findClips(this.#store.project, this.#clipIds);
    this.#clip = clip;
    if (!clip) {
      // Without a clip the rulers let go of what they were showing, and the other controls are
      // left as they were, since the inspector hides the panel's columns.
      this.#rulers.drop();
      return;
    }

    // A clip that was never treated shows the default settings with the switch off. The spread
    // comes first so that on: false wins over whatever the defaults say.
    const { on, mode, amount, print, declick } = clip.denoise ?? { ...defaultDenoise(), on: false };
    this.#mode.show(mode, this.#clipIds);
    this.#rulers.show(this.#clipIds.join(), () => amount);
    this.#rulers.row('amount').classList.toggle('is-idle', !on);
    // Missing settings and settings that are switched off look alike in the values above, so the
    // clip itself is asked: no denoise gives 'none', otherwise its on flag picks 'on' or 'off'.
    this.#switch.show(SWITCH[clip.denoise ? (on ? 'on' : 'off') : 'none']);
    if (this.#removedKey) showSwitch(this.#removedKey, this.#isRemovedHeard(clip));
    if (this.#declickKey) showSwitch(this.#declickKey, declick);
    this.#hum.show(clip, this.#clipIds);
    // A print from 2 to 2.5 seconds becomes two formatted times joined by a dash. A null print
    // stays null through both steps, so the text falls back to 'not learned' and the readout look
    // is taken off.
    const times = print && [print.startSec, print.endSec].map(formatPreciseTime);
    setText(this.#print, times?.join(' - ') ?? 'not learned');
    this.#print.classList.toggle('fw-readout', times !== null);
    this.#showState();
  }

  /**
   * Runs at the end of show() and whenever cleanAudio reports a change. The second can happen with
   * no clip on show, hence the early return.
   */
  #showState(): void {
    const clip = this.#clip;
    if (!clip) return;
    // Within this method the name hides the imported status function, so the status line cannot be
    // written from here.
    const status = cleanAudio()?.statusOf(clip) ?? { kind: 'none' };
    setText(this.#state, noiseState(clip.denoise, status, this.#isRemovedHeard(clip)));
  }

  #isRemovedHeard({ id }: Clip): boolean {
    // The view holds a single clip id, so at most one clip at a time is heard this way.
    return this.#store.view.noiseClipId === id;
  }

  #declick(on: boolean, key: HTMLElement): void {
    // When the command reports false, the effect and the message are left out, as neither would be
    // true.
    if (!switchDeclick(this.#store, this.#clipIds, on)) return;
    complete(key, 'fw-pop');
    status(on ? 'Clean Clicks on: clicks and pops are taken out too.' : 'Clean Clicks off.');
  }

  #hearRemoved(on: boolean, key: HTMLElement): void {
    const clip = this.#clip;
    if (!clip) return;
    // Only switching on is checked. Switching off has to work even after the settings have changed
    // so that nothing could be heard, or the view would keep the clip's id.
    if (on && !canHear(clip)) {
      // The key is put back to off before the refusal, because the view has not changed and the
      // key would otherwise disagree with it.
      showSwitch(key, false);
      refuse(key, 'Hear Removed: works with Steady or Learned noise reduction on and an Amount above 0.');
      return;
    }
    this.#store.changeView({ noiseClipId: on ? clip.id : null });
    status(
      on
        ? 'Hear Removed: the preview plays only the noise taken out of this clip (once it is made). Press again for ' +
            'the cleaned sound.'
        : 'The cleaned sound plays again.',
    );
  }
}

/** Whether something is taken out of the clip that can be played by itself. */
function canHear({ denoise }: Clip): boolean {
  // Settings that liveDenoise turns into null have nothing to play; the others still have to pass
  // canHearRemoved.
  const live = liveDenoise(denoise);
  return live !== null && canHearRemoved(live);
}
