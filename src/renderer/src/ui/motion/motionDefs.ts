/*
 * Holds the words and icons of the motion effects and the rows of their two rulers, as constants
 * without behaviour. The kinds, groups and limits come from the shared motion types, and the
 * records are keyed by them, so the compiler reports a kind or a group that has no entry here. The
 * panel and its effect picker read these tables for switches, notes and dropdown options.
 */
import { type MOTION_GROUPS, MOTION_LIMITS, type MotionKind, type MotionSetting } from '#shared/types/motion';
import type { AmountDef, RulerRowSpec } from '../../parts/panel/rulerRow';

/**
 * `desc` is used as a tip, as the note under the rulers and in the status line, and in each of
 * them another sentence may follow it. It therefore has to be whole sentences with a full stop at
 * the end.
 */
interface MotionDef {
  readonly icon: string;
  readonly name: string;
  readonly desc: string;
}

/**
 * Says how a group is headed, not which effects it has or where it stands: the panel takes both
 * from MOTION_GROUPS.
 */
export const GROUP_NAMES: Readonly<Record<keyof typeof MOTION_GROUPS, string>> = {
  loop: 'Move',
  light: 'Light',
  intro: 'Intro',
};

/**
 * The order in this table is for reading only. The switches follow MOTION_GROUPS and the choices
 * of the picker follow MOTION_KINDS.
 */
export const MOTION_DEFS: Readonly<Record<MotionKind, MotionDef>> = {
  pulse: {
    icon: 'motion-pulse',
    name: 'Pulse',
    desc: 'Swells a little and settles, about once a second, like breathing. Amount: how much bigger it gets.',
  },
  heartbeat: {
    icon: 'motion-heartbeat',
    name: 'Heartbeat',
    desc: 'Two quick beats, then a rest. Punchier than Pulse. Amount: how hard it beats.',
  },
  float: {
    icon: 'motion-float',
    name: 'Float',
    desc: 'Drifts slowly up and down with a slight sway, as if hovering. Amount: how far it drifts.',
  },
  spin: {
    icon: 'motion-spin',
    name: 'Spin',
    desc:
      'Turns round once, then rests, every 3 s. Amount: how much of that time it spends turning; 100 spins all ' +
      'the time.',
  },
  flip: {
    icon: 'motion-flip',
    name: 'Flip',
    desc:
      'Turns about its upright middle like a tossed coin, every 3 s; the words never show backwards. Amount: how ' +
      'much of that time it spends turning.',
  },
  shake: {
    icon: 'motion-shake',
    name: 'Shake',
    desc: 'A jittery tremble, for a power surge. Amount: how far it shakes.',
  },
  shine: {
    icon: 'motion-shine',
    name: 'Shine',
    desc:
      'A bright band sweeps across every 3 s, like light catching chrome. Bright parts flare, black stays black. ' +
      'Amount: how bright the band is.',
  },
  glow: {
    icon: 'motion-glow',
    name: 'Glow',
    desc:
      "A soft bloom from the picture's own bright parts (eyes, lit letters), slowly brightening and fading. " +
      'Amount: how strong.',
  },
  glitch: {
    icon: 'motion-glitch',
    name: 'Glitch',
    desc: 'Short bursts every 2 s where the red, green and blue pull apart and rows tear sideways. Amount: how wild.',
  },
  flicker: {
    icon: 'motion-flicker',
    name: 'Flicker',
    desc: 'Stutters like a neon sign coming on: at the start, then again every 3 s. Amount: how dark the stutters go.',
  },
  scanlines: {
    icon: 'motion-scanlines',
    name: 'Scanlines',
    desc:
      'Fine dark lines rolling down it, like an old screen. Amount: how dark the lines are; Speed: how fast they ' +
      'roll.',
  },
  slam: {
    icon: 'motion-slam',
    name: 'Slam In',
    desc:
      "Once, at the clip's start: drops in from big, lands with a bounce and a shake. Amount: how big it starts " +
      'and how hard it lands.',
  },
  wipe: {
    icon: 'motion-wipe',
    name: 'Wipe In',
    desc: "Once, at the clip's start: uncovered left to right behind a bright edge. Amount: how bright the edge is.",
  },
};

/**
 * The texts speak of "the effect named above", so the picker must stay above the rulers in the
 * panel. Unlike the records, this is a list: the compiler does not notice when a key of
 * MotionSetting has no ruler.
 */
const RULER_DEFS: readonly AmountDef<keyof MotionSetting>[] = [
  {
    key: 'amount',
    name: 'Amount',
    unit: '%',
    decimals: 0,
    desc:
      "How strong the effect named above is. Each effect's tip says what it changes. 0 leaves it on but does " +
      'nothing.',
  },
  {
    key: 'speed',
    name: 'Speed',
    unit: 'x',
    decimals: 2,
    desc:
      'How fast the effect named above runs: 1 as designed, 2 twice as fast, 0.5 half. For Slam In and Wipe In, ' +
      'how quick the entrance is.',
  },
];

/**
 * Pairs each definition with its limits by key, in the order of the list above, which is also the
 * order of the rulers in the panel. Both values are unsigned. A range is changed in MOTION_LIMITS,
 * not here.
 */
export const MOTION_ROWS: readonly RulerRowSpec<keyof MotionSetting>[] = RULER_DEFS.map((def) => ({
  def,
  limit: MOTION_LIMITS[def.key],
  signed: false,
}));
