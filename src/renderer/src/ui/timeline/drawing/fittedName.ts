const MAX_KNOWN = 10_000;

/** By font, then by room and name: while the view moves, the names of all clips in it are drawn at every refresh. */
const known = new Map<string, Map<string, string>>();

/** Letters have other widths once their font has been loaded. */
export function forgetFittedNames(): void {
  known.clear();
}

/** Answers names as they fit into their room in the font that is set now. */
export function nameFitter(ctx: CanvasRenderingContext2D): (name: string, roomPx: number) => string {
  const { font } = ctx;
  const inFont = known.get(font);
  const fitted = inFont && inFont.size < MAX_KNOWN ? inFont : new Map<string, string>();
  known.set(font, fitted);
  return (name, roomPx) => {
    const wholePx = Math.floor(roomPx);
    const key = `${wholePx} ${name}`;
    const text = fitted.get(key) ?? fittedName(name, wholePx, (part) => ctx.measureText(part).width);
    fitted.set(key, text);
    return text;
  };
}

/** A name that is too wide loses letters from its end and ends in two dots, which replace the last one left. */
export function fittedName(name: string, roomPx: number, widthOf: (text: string) => number): string {
  if (widthOf(name) <= roomPx) return name;
  const letters = [...name];
  let fits = 1;
  for (let tooMany = letters.length; tooMany - fits > 1; ) {
    const middle = (fits + tooMany) >> 1;
    if (widthOf(letters.slice(0, middle).join('')) <= roomPx) fits = middle;
    else tooMany = middle;
  }
  return letters.length > 1 ? `${letters.slice(0, fits - 1).join('')}..` : name;
}
