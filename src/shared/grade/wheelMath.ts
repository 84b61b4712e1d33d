import { clamp01 } from '../easing';
import type { GradeWheel, GradeWheels, WheelName } from '../types/grade';
import { isNeutralWheels } from './activeGrade';
import { CB_SCALE, type ColorChange, CR_SCALE, LUMA, type Rgb } from './rgb';

/** How far a full push and a full level move a channel. */
const SCALES: Readonly<Record<WheelName, { readonly push: number; readonly level: number }>> = {
  lift: { push: 0.25, level: 0.25 },
  gamma: { push: 0.9, level: 1 },
  gain: { push: 0.5, level: 0.6 },
};

/** What a push adds to each channel; the brightness stays. */
export function wheelVector(x: number, y: number): Rgb {
  const red = (CR_SCALE * y) / 2;
  const blue = (CB_SCALE * x) / 2;
  return [red, -(LUMA[0] * red + LUMA[2] * blue) / LUMA[1], blue];
}

/** The colour that a push points at. */
export function wheelColour(x: number, y: number): Rgb {
  return wheelVector(x, y).map((offset) => clamp01(0.5 + offset)) as Rgb;
}

/** Lifts the darks, then bends the middle, then scales the brights; null while all wheels are centred. */
export function wheelsFunction(wheels: GradeWheels): ColorChange | null {
  if (isNeutralWheels(wheels)) return null;
  const lift = pushOf(wheels, 'lift');
  const power = pushOf(wheels, 'gamma').map((push) => 2 ** -push) as Rgb;
  const gain = pushOf(wheels, 'gain');
  const channel = (value: number, at: 0 | 1 | 2) => {
    const lifted = clamp01(value + lift[at] * (1 - value));
    return clamp01(lifted ** power[at] * (1 + gain[at]));
  };
  return (color) => {
    color[0] = channel(color[0], 0);
    color[1] = channel(color[1], 1);
    color[2] = channel(color[2], 2);
  };
}

function pushOf(wheels: GradeWheels, name: WheelName): Rgb {
  const { x, y, level }: GradeWheel = wheels[name];
  const scale = SCALES[name];
  return wheelVector(x, y).map((offset) => offset * scale.push + (level / 100) * scale.level) as Rgb;
}
