const HIDE_AFTER_MS = 1800;

/** Shows the groups while the pointer moves over the area, and as long as one of them or of the menus is in use. */
export function attachOverlayReveal(
  area: HTMLElement,
  groups: readonly HTMLElement[],
  menus: readonly HTMLElement[],
): void {
  let timer = 0;
  const show = (isShown: boolean) => {
    for (const group of groups) group.classList.toggle('is-shown', isShown);
  };
  const isHeld = () =>
    groups.some((group) => group.matches(':hover, :has(:focus-visible)')) ||
    menus.some((menu) => menu.classList.contains('is-open'));
  const hideLater = () => {
    window.clearTimeout(timer);
    timer = window.setTimeout(hideUnlessHeld, HIDE_AFTER_MS);
  };
  const hideUnlessHeld = () => {
    window.clearTimeout(timer);
    if (isHeld()) hideLater();
    else show(false);
  };

  area.addEventListener('pointermove', ({ buttons }) => {
    // Whoever drags a picture under them wants to see where it goes.
    show(buttons === 0 || isHeld());
    hideLater();
  });
  area.addEventListener('pointerleave', hideUnlessHeld);
  for (const group of groups) {
    group.addEventListener('focusin', () => {
      if (isHeld()) show(true);
    });
    group.addEventListener('focusout', hideLater);
  }
}
