export interface Step {
  /** The text holds while the variable is below this. */
  below: string;
  text: string;
}

/** FFmpeg gives up on some 95 conditions within each other. */
const MAX_NESTED = 60;

/** The text of the first step that the variable is below, or the last text past all of them. */
export function stepExpr(variable: string, steps: readonly Step[], last: string): string {
  const isHalved = steps.length > MAX_NESTED;
  const pick = (from: number, to: number, otherwise: string): string => {
    if (from === to) return otherwise;
    const at = isHalved ? (from + to) >> 1 : from;
    const { below, text } = steps[at] as Step;
    return `if(lt(${variable},${below}),${pick(from, at, text)},${pick(at + 1, to, otherwise)})`;
  };
  return pick(0, steps.length, last);
}
