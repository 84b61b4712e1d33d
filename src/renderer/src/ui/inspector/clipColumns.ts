/**
 * The clip's stacks stand side by side: what it is, then what is set all day. In a panel too narrow for that they
 * dissolve. The settings then come first, and every column goes where there is room for it.
 */
export function clipColumns(block: HTMLElement, widthPx: number, gapPx: number): readonly Element[] {
  const stacks = [...block.children];
  const neededPx = stacks.reduce((sum, stack) => sum + gapPx + widestPartPx(stack), -gapPx);
  const isDissolved = neededPx > widthPx;
  block.classList.toggle('is-dissolved', isDissolved);
  return isDissolved ? stacks.reverse().flatMap(({ children }) => [...children]) : stacks;
}

function widestPartPx({ children }: Element): number {
  return Math.max(0, ...Array.from(children, (part) => (part as HTMLElement).offsetWidth));
}
