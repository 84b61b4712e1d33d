// The colour grade of a video track. A track without one shows its pictures as shot.
// A stored grade may lack fields that came later, so it is filled before it is used.

export interface ColorGrade {
  /** Off shows the picture as shot and keeps every setting. */
  enabled: boolean;
  /** Light in stops. Like every amount it is 0 when neutral and stays within GRADE_LIMITS. */
  exposure: number;
  contrast: number;
  /** Bends the middle; black and white stay. */
  midtones: number;
  highlights: number;
  shadows: number;
  whites: number;
  blacks: number;
  /** At its lowest the picture is grey. */
  saturation: number;
  /** Saturation that favours dull colours. */
  vibrance: number;
  /** Above 0 toward orange, below toward blue. */
  temperature: number;
  /** Above 0 toward magenta, below toward green. */
  tint: number;
  /** Strength of skin protection, in percent. */
  skin: number;
  /** The log curve that the footage was shot in. */
  camera: CameraLog;
  look: GradeLook | null;
  curves: GradeCurves;
  wheels: GradeWheels;
  match: ShotMatch | null;
}

/** A look from a LUT file. The table itself is read from the file, never stored. */
export interface GradeLook {
  /** Absolute path of the .cube file. */
  path: string;
  /** The file's name without its extension. */
  name: string;
  /** In percent, within LOOK_INTENSITY_LIMIT. */
  intensity: number;
}

export interface CurvePoint {
  /** 0 to 1, as is y. */
  x: number;
  y: number;
}

/**
 * 2 to MAX_CURVE_POINTS points for each channel, sorted by x. The first lies at x 0, the last at x 1,
 * and the ones between at least MIN_CURVE_GAP apart and away from 1.
 */
export type GradeCurves = Record<CurveChannel, CurvePoint[]>;

export interface GradeWheel {
  /** The colour push: x and y lie inside the unit circle. */
  x: number;
  y: number;
  /** Moves all three channels together; a whole number from -100 to 100. */
  level: number;
}

export type GradeWheels = Record<WheelName, GradeWheel>;

/** A correction that brings a shot closer to another one. */
export interface ShotMatch {
  /** Red, green and blue, each within MATCH_GAIN_RANGE; 1 is neutral. */
  gain: [number, number, number];
  /** Red, green and blue, each within MATCH_LIFT_RANGE; 0 is neutral. */
  lift: [number, number, number];
  /** Names the reference shot; empty when unknown. */
  from: string;
}

export const CAMERA_LOGS = [
  'none',
  'arri-logc3',
  'arri-logc4',
  'sony-slog3',
  'pana-vlog',
  'canon-clog3',
  'apple-log',
] as const;
export type CameraLog = (typeof CAMERA_LOGS)[number];

export const CURVE_CHANNELS = ['master', 'red', 'green', 'blue'] as const;
export type CurveChannel = (typeof CURVE_CHANNELS)[number];

export const WHEEL_NAMES = ['lift', 'gamma', 'gain'] as const;
export type WheelName = (typeof WHEEL_NAMES)[number];

export const GRADE_AMOUNTS = [
  'exposure',
  'contrast',
  'midtones',
  'highlights',
  'shadows',
  'whites',
  'blacks',
  'saturation',
  'vibrance',
  'temperature',
  'tint',
  'skin',
] as const satisfies readonly (keyof ColorGrade)[];
export type GradeAmount = (typeof GRADE_AMOUNTS)[number];

/** The amounts that can be shown without baking the grade into a table. */
export const BASIC_AMOUNTS = [
  'exposure',
  'contrast',
  'midtones',
  'saturation',
  'temperature',
  'tint',
] as const satisfies readonly GradeAmount[];

/** The rulers that set a wheel's level, with the wheel each belongs to. */
export const WHEEL_LEVELS = {
  liftLevel: 'lift',
  gammaLevel: 'gamma',
  gainLevel: 'gain',
} as const satisfies Record<string, WheelName>;
export type WheelLevel = keyof typeof WHEEL_LEVELS;

/** The range of a ruler, and the step its values move by. */
export interface AmountLimit {
  readonly min: number;
  readonly max: number;
  readonly step: number;
}

const PERCENT: AmountLimit = { min: -100, max: 100, step: 1 };

export const GRADE_LIMITS: Readonly<Record<GradeAmount | WheelLevel, AmountLimit>> = {
  exposure: { min: -2, max: 2, step: 0.05 },
  contrast: PERCENT,
  midtones: PERCENT,
  highlights: PERCENT,
  shadows: PERCENT,
  whites: PERCENT,
  blacks: PERCENT,
  saturation: PERCENT,
  vibrance: PERCENT,
  temperature: PERCENT,
  tint: PERCENT,
  skin: { min: 0, max: 100, step: 1 },
  liftLevel: PERCENT,
  gammaLevel: PERCENT,
  gainLevel: PERCENT,
};

/** A newly loaded look starts at the top of this range. */
export const LOOK_INTENSITY_LIMIT: AmountLimit = { min: 0, max: 100, step: 1 };

export const MAX_CURVE_POINTS = 12;
export const MIN_CURVE_GAP = 0.02;

export const MATCH_GAIN_RANGE = { min: 0.4, max: 2.5 } as const;
export const MATCH_LIFT_RANGE = { min: -0.4, max: 0.4 } as const;

export function neutralCurve(): CurvePoint[] {
  return [
    { x: 0, y: 0 },
    { x: 1, y: 1 },
  ];
}

export function neutralCurves(): GradeCurves {
  return { master: neutralCurve(), red: neutralCurve(), green: neutralCurve(), blue: neutralCurve() };
}

function neutralWheel(): GradeWheel {
  return { x: 0, y: 0, level: 0 };
}

export function neutralWheels(): GradeWheels {
  return { lift: neutralWheel(), gamma: neutralWheel(), gain: neutralWheel() };
}

export function neutralGrade(): ColorGrade {
  return {
    enabled: true,
    exposure: 0,
    contrast: 0,
    midtones: 0,
    highlights: 0,
    shadows: 0,
    whites: 0,
    blacks: 0,
    saturation: 0,
    vibrance: 0,
    temperature: 0,
    tint: 0,
    skin: 0,
    camera: 'none',
    look: null,
    curves: neutralCurves(),
    wheels: neutralWheels(),
    match: null,
  };
}
