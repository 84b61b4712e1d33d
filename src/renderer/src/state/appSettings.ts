/*
 * Holds the preferences as two constant tables and derives the rest from them: the id and value
 * types, the defaults and the checks on values. A stored record goes through parseAppSettings and
 * parseAppChoices, which each pick their own ids out of the same flat object and give back a
 * complete record. Ids therefore have to differ across both tables, or a number and a choice would
 * overwrite each other when saved. A new row needs no change to the parsing: older records lack
 * its id and get its default.
 */
import { isRecord } from '#shared/checks';
import { MCP_ADDRESS } from '#shared/types/mcp';

// The user's preferences as tables: seven numbers and eight choices, in the order of the settings page.

export interface SettingDef {
  /**
   * Also the key in the stored record: after a rename the saved value is no longer found and the
   * default takes its place.
   */
  readonly id: string;
  readonly name: string;
  /** The help text beside the row. */
  readonly desc: string;
  /** Written right after the number. */
  readonly unit: string;
  /** The allowed values are min, min + step and so on up to max. */
  readonly min: number;
  /**
   * Should lie a whole number of steps above min. clampSetting cuts to max after rounding to a
   * step, so a max between two steps would be returned as it is.
   */
  readonly max: number;
  /**
   * Must not be 0, since clampSetting divides by it and would return NaN.
   */
  readonly step: number;
  /** Where the row's ruler starts. */
  readonly rulerMin: number;
  /**
   * Returned by clampSetting without rounding or limits, so it has to be an allowed value itself.
   */
  readonly defaultValue: number;
  /** Digits after the point when shown; missing is none. */
  readonly decimals?: number;
}

/**
 * `value` is what is stored and compared, while `icon` and `name` can change without touching
 * saved preferences. A stored value that is no longer among the options falls back to the default.
 */
export interface ChoiceOption {
  readonly value: string;
  readonly icon: string;
  readonly name: string;
}

export interface ChoiceDef {
  readonly id: string;
  readonly name: string;
  readonly desc: string;
  /** An address that the user has to give another program. */
  readonly address?: string;
  readonly options: readonly ChoiceOption[];
  /**
   * The type accepts any string here, so the compiler does not notice a default that is missing
   * from the options. parseAppChoices hands it out without a check.
   */
  readonly defaultValue: string;
}

/**
 * `as const` keeps each id as a literal, which SettingId is built from; `satisfies` checks the
 * rows against SettingDef without widening them. Annotating the table as SettingDef[] instead
 * would turn SettingId into plain string.
 */
export const SETTING_DEFS = [
  {
    id: 'uiScale',
    name: 'Interface Size',
    desc: 'Makes everything in the window bigger or smaller: words, keys, panels, the timeline. 100% is normal; Ctrl+0 goes back to it.',
    unit: '%',
    min: 50,
    max: 200,
    step: 5,
    rulerMin: 0,
    defaultValue: 100,
  },
  {
    id: 'scaleStep',
    name: 'Scale Step',
    desc: 'How far one detent of the Scale ruler moves a picture, and how much one wheel notch over the preview grows or shrinks it. 5% moves in big jumps; 0.1% lets you fine-tune. Typing a scale is always exact to 0.1%.',
    unit: '%',
    min: 0.1,
    max: 10,
    step: 0.1,
    rulerMin: 0,
    defaultValue: 5,
    decimals: 1,
  },
  {
    id: 'onionOpacity',
    name: 'Onion Skin',
    desc: 'How strongly the onion skin shows while you hold Ctrl (the end of the event before the playhead) or Ctrl+Shift (the one after).',
    unit: '%',
    min: 1,
    max: 50,
    step: 1,
    rulerMin: 0,
    defaultValue: 30,
  },
  {
    id: 'guideSnapPx',
    name: 'Guide Snap',
    desc: 'How close, in screen pixels, the picture has to come to a guide before Shift snaps it on.',
    unit: 'px',
    min: 1,
    max: 40,
    step: 1,
    rulerMin: 0,
    defaultValue: 10,
  },
  {
    id: 'keyRampSec',
    name: 'Event Length',
    desc: "How long a new event (E, or the +Event key) takes to change the picture to its settings. Drag an event's edge on the timeline to change one.",
    unit: 's',
    min: 0.1,
    max: 10,
    step: 0.1,
    rulerMin: 0,
    defaultValue: 2,
    decimals: 1,
  },
  {
    id: 'prompterWpm',
    name: 'Prompter Speed',
    desc: 'How fast the teleprompter scrolls while recording, in words per minute. About 150 is an easy talking pace. The wheel over the teleprompter moves it by hand.',
    unit: 'wpm',
    min: 40,
    max: 300,
    step: 5,
    rulerMin: 0,
    defaultValue: 150,
  },
  {
    id: 'prompterTextPx',
    name: 'Prompter Text',
    desc: 'How big the teleprompter words are, in screen pixels.',
    unit: 'px',
    min: 16,
    max: 120,
    step: 2,
    rulerMin: 0,
    defaultValue: 44,
  },
] as const satisfies readonly SettingDef[];

/**
 * The option values are literals that other code compares with, such as 'show' in captionsShown
 * and 'spectrum' in spectrumShown, so renaming one means changing those places and loses the saved
 * choice.
 */
export const CHOICE_DEFS = [
  {
    id: 'guideKeysCorner',
    name: 'Guide Keys',
    desc: 'Which corner of the preview holds the guide keys. They stay faint until the mouse is over them.',
    options: [
      { value: 'top-left', icon: 'anchor-top-left', name: 'Top left' },
      { value: 'top-right', icon: 'anchor-top-right', name: 'Top right' },
      { value: 'bottom-left', icon: 'anchor-bottom-left', name: 'Bottom left' },
      { value: 'bottom-right', icon: 'anchor-bottom-right', name: 'Bottom right' },
    ],
    defaultValue: 'top-right',
  },
  {
    id: 'captionModel',
    name: 'Caption Model',
    desc: 'The speech model Make Captions listens with. Bigger is more accurate and slower; each downloads once (Base 142 MB, Small 466 MB, Medium 1.5 GB, Turbo 1.6 GB). Base, Small and Medium are English only; Turbo hears any language.',
    options: [
      { value: 'base.en', icon: 'model-base', name: 'Base: fastest' },
      { value: 'small.en', icon: 'model-small', name: 'Small: balanced' },
      { value: 'medium.en', icon: 'model-medium', name: 'Medium: most accurate English' },
      { value: 'large-v3-turbo', icon: 'model-turbo', name: 'Turbo: any language' },
    ],
    defaultValue: 'small.en',
  },
  {
    id: 'previewCaptions',
    name: 'Captions In Preview',
    desc: 'Show the caption under the playhead at the bottom of the preview. Whether they are part of the exported picture is Captions In Export.',
    options: [
      { value: 'show', icon: 'captions-show', name: 'Show' },
      { value: 'hide', icon: 'captions-hide', name: 'Hide' },
    ],
    defaultValue: 'show',
  },
  {
    id: 'soundView',
    name: 'Sound View',
    desc: 'What audio clips draw on the timeline. Waveform: how loud, over time. Spectrum: which pitches, over time, low at the bottom and high at the top, on the same scale as the low cut and high cut lines, so you can see what a cut removes. Only the drawing changes, never the sound. Shift+W flips it.',
    options: [
      { value: 'wave', icon: 'sound-wave', name: 'Waveform: how loud' },
      { value: 'spectrum', icon: 'sound-spectrum', name: 'Spectrum: which pitches' },
    ],
    defaultValue: 'wave',
  },
  {
    id: 'thumbnailFormat',
    name: 'Thumbnail Shape',
    desc: 'The shape Make Thumbnail asks Nano Banana for. Match the edit: tall 9:16 for a tall edit (a Shorts or Reels cover), wide 16:9 for a wide one. Or always wide (a YouTube thumbnail) or always tall.',
    options: [
      { value: 'match', icon: 'canvas-match', name: 'Match the edit' },
      { value: '16:9', icon: 'canvas-wide', name: 'Always wide 16:9' },
      { value: '9:16', icon: 'canvas-tall', name: 'Always tall 9:16' },
    ],
    defaultValue: 'match',
  },
  {
    id: 'exportLoudness',
    name: 'Export Loudness',
    desc: 'Bring the whole edit to one loudness when exporting (video and audio only), so every video you post sounds as loud as the last. -14 LUFS is what YouTube, Spotify and most phones play at; -16 LUFS suits podcasts and Apple. Off keeps the mix as you hear it in the preview. Adds a short measuring pass first.',
    options: [
      { value: 'off', icon: 'loudness-off', name: 'Off: as mixed' },
      { value: '-16', icon: 'loudness-16', name: '-16 LUFS: podcasts' },
      { value: '-14', icon: 'loudness-14', name: '-14 LUFS: YouTube and streaming' },
    ],
    defaultValue: 'off',
  },
  {
    id: 'burnCaptions',
    name: 'Captions In Export',
    desc: 'Burn the captions into the exported picture, in the same look as the preview, so they show on every app (Shorts, Reels and TikTok do not read an .srt). The .srt is written beside the video either way. Off: the picture has no captions.',
    options: [
      { value: 'srt', icon: 'captions-srt', name: 'Only the .srt beside the video' },
      { value: 'burn', icon: 'captions-burn', name: 'Burned into the picture, and the .srt' },
    ],
    defaultValue: 'srt',
  },
  {
    id: 'claudeLink',
    name: 'Vozero Zodi',
    desc: `Let Claude (Claude Code, the Claude desktop app) work this editor as an MCP server: read the edit, look at frames, cut, place, trim, add transitions, save and export, each edit one undo step. Only programs that you run on this computer can reach it: ${MCP_ADDRESS}. Off: nothing listens.`,
    address: MCP_ADDRESS,
    options: [
      { value: 'off', icon: 'claude-link-off', name: 'Off: nothing listens' },
      { value: 'on', icon: 'claude-link-on', name: 'On: Claude can work the editor' },
    ],
    defaultValue: 'off',
  },
] as const satisfies readonly ChoiceDef[];

export type SettingId = (typeof SETTING_DEFS)[number]['id'];
/**
 * Has a number for each id, so readers need no check for a missing one; parseAppSettings sees to
 * that.
 */
export type AppSettings = Record<SettingId, number>;

type AnyChoice = (typeof CHOICE_DEFS)[number];
export type ChoiceId = AnyChoice['id'];
/**
 * Picks the row with this id out of the union, then the values of its options:
 * ChoiceValue<'soundView'> is 'wave' | 'spectrum'.
 */
export type ChoiceValue<Id extends ChoiceId> = Extract<AnyChoice, { id: Id }>['options'][number]['value'];
/**
 * Mapped id by id and not a Record, so that each choice accepts its own values only: 'wave' under
 * burnCaptions does not compile.
 */
export type AppChoices = { [Id in ChoiceId]: ChoiceValue<Id> };

/**
 * Returns the row as the wider SettingDef, on which `decimals` can be read even for rows that
 * leave it out. The throw is out of reach for a typed id; it catches a string that was cast to
 * one.
 */
export function settingDef(id: SettingId): SettingDef {
  const def = SETTING_DEFS.find((one) => one.id === id);
  if (!def) throw new Error(`Unknown setting ${id}`);
  return def;
}

/**
 * The counterpart of settingDef for choices; setAppChoice uses it to find the options that a new
 * value is checked against.
 */
export function choiceDef(id: ChoiceId): ChoiceDef {
  const def = CHOICE_DEFS.find((one) => one.id === id);
  if (!def) throw new Error(`Unknown choice ${id}`);
  return def;
}

/**
 * Leaves the unit to the caller. Digits are padded as well as cut: a scaleStep of 5 becomes "5.0",
 * a uiScale of 100 stays "100".
 */
export function formatSetting(def: SettingDef, value: number): string {
  return value.toFixed(def.decimals ?? 0);
}

/** The nearest allowed value. */
export function clampSetting(def: SettingDef, value: unknown): number {
  // Text is not converted: a stored "100" counts as wrong and gives the default, as do a missing
  // value, NaN and the infinities.
  if (typeof value !== 'number' || !Number.isFinite(value)) return def.defaultValue;
  // Steps are counted from min, not from 0. For prompterWpm, 153 is 22.6 steps above 40, rounds to
  // 23 and gives 155; 152 is 22.4 steps and gives 150.
  const onStep = def.min + Math.round((value - def.min) / def.step) * def.step;
  // toFixed(6) removes floating-point residue: 0.1 + 2 * 0.1 is 0.30000000000000004 and comes out
  // as 0.3. Without it setAppSetting, which compares with ===, could take an equal value for a
  // change. A step finer than six decimals would be lost here. The limits come last, so a uiScale
  // of 500 ends at 200.
  return Math.min(def.max, Math.max(def.min, Number(onStep.toFixed(6))));
}

/** Reads a stored record; whatever it lacks or holds wrongly takes its nearest or default value. */
export function parseAppSettings(raw: unknown): AppSettings {
  // Whatever isRecord turns down counts as an empty record, so each row then takes its default.
  const stored = isRecord(raw) ? raw : {};
  // Goes by the table and not by the stored keys, so ids without a row, the choices among them,
  // are left out. The cast is needed because Object.fromEntries forgets the key names.
  return Object.fromEntries(
    SETTING_DEFS.map((def) => [def.id, clampSetting(def, stored[def.id])]),
  ) as AppSettings;
}

/**
 * A choice has no nearest value, so anything that is not one of its options becomes the default: a
 * captionModel of 'tiny' gives 'small.en'. One wrong entry leaves the others as stored.
 */
export function parseAppChoices(raw: unknown): AppChoices {
  const stored = isRecord(raw) ? raw : {};
  return Object.fromEntries(
    CHOICE_DEFS.map((def) => [def.id, isOption(def, stored[def.id]) ? stored[def.id] : def.defaultValue]),
  ) as AppChoices;
}

/**
 * Compares strictly: the number -14 is not the option '-14'. The result is a plain boolean that
 * narrows no type, which is why parseAppChoices has to cast.
 */
export function isOption(def: ChoiceDef, value: unknown): boolean {
  return def.options.some((option) => option.value === value);
}
