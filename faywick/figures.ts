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

/** Numbers that a line must not end in: "16.0 s", "1080 x 1920". */
const AMOUNTS = /(\d+ x \d+|\d[\d.,]* (?:s|ms|px|fps|Hz|kHz|dB|LUFS|MB|GB)\b)/;

/** Writes text that may run over several lines. What is left of an earlier one stays, empty. */
export function writeWords(element: Element, text: string): void {
  const parts = text.split(AMOUNTS);
  while (element.childNodes.length < parts.length) {
    element.append(element.childNodes.length % 2 === 0 ? '' : emptyAmount());
  }
  for (const [at, node] of element.childNodes.entries()) writeText(node, parts[at] ?? '');
}

function emptyAmount(): HTMLElement {
  const amount = document.createElement('span');
  amount.className = 'fw-amount';
  return amount;
}

/** Only what has changed is written. */
function fillCells(readout: HTMLElement, text: string, classAt: (at: number) => string): void {
  while (readout.childElementCount > text.length) readout.lastElementChild?.remove();
  while (readout.childElementCount < text.length) readout.append(document.createElement('span'));
  for (const [at, cell] of [...readout.children].entries()) {
    const className = classAt(at);
    writeText(cell, text.charAt(at));
    if (cell.className !== className) cell.className = className;
  }
}

/**
 * Whenever something leaves the page, the browser begins a new undo step in the field that is typed in: so nothing takes
 * the place of a text that is there.
 */
function writeText(node: Node, text: string): void {
  const words = node instanceof Text ? node : (node.firstChild ?? node.appendChild(new Text()));
  if (words instanceof Text && words.data !== text) words.data = text;
}

function isDigit(character: string): boolean {
  return /\d/.test(character);
}
