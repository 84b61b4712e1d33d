/**
 * Writes a number that changes all the time, as a timecode does: each character in a cell of its own, so that
 * nothing beside it moves, and the zeros before the first other digit dim.
 */
export function writeFigures(readout: HTMLElement, text: string): void {
  // Read out as one number, not digit by digit.
  readout.role = 'img';
  readout.ariaLabel = text;
  const firstDigit = text.search(/[1-9]/);
  fillCells(readout, text, (at) => {
    const mark = isDigit(text.charAt(at)) ? '' : ' fw-figure--mark';
    return `fw-figure${mark}${at < firstDigit || firstDigit < 0 ? ' fw-figure--idle' : ''}`;
  });
}

/** Writes a number that runs along with a ruler: its digits have cells, so that it doesn't tremble. */
export function writeNumber(readout: HTMLElement, text: string): void {
  fillCells(readout, text, (at) => (isDigit(text.charAt(at)) ? 'fw-figure' : ''));
}

/** Only what has changed is written. */
function fillCells(readout: HTMLElement, text: string, classAt: (at: number) => string): void {
  while (readout.childElementCount > text.length) readout.lastElementChild?.remove();
  while (readout.childElementCount < text.length) readout.append(document.createElement('span'));
  for (const [at, cell] of [...readout.children].entries()) {
    const character = text.charAt(at);
    const className = classAt(at);
    if (cell.textContent !== character) cell.textContent = character;
    if (cell.className !== className) cell.className = className;
  }
}

function isDigit(character: string): boolean {
  return /\d/.test(character);
}
