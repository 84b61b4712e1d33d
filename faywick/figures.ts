/**
 * Writes a number that changes all the time, as a timecode does: each character in a cell of its own, so that
 * nothing beside it moves, and the zeros before the first other digit dim. Only what has changed is written.
 */
export function writeFigures(readout: HTMLElement, text: string): void {
  // Read out as one number, not digit by digit.
  readout.role = 'img';
  readout.ariaLabel = text;
  while (readout.childElementCount > text.length) readout.lastElementChild?.remove();
  while (readout.childElementCount < text.length) readout.append(document.createElement('span'));
  const firstDigit = text.search(/[1-9]/);
  for (const [at, cell] of [...readout.children].entries()) {
    const character = text.charAt(at);
    const classes = ['fw-figure'];
    if (!/\d/.test(character)) classes.push('fw-figure--mark');
    if (at < firstDigit || firstDigit < 0) classes.push('fw-figure--idle');
    const className = classes.join(' ');
    if (cell.textContent !== character) cell.textContent = character;
    if (cell.className !== className) cell.className = className;
  }
}
