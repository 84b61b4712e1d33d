/** For keys that make something: a double click counts once, or it would make two, or cancel what it has begun. */
export function countOnce<Key extends HTMLElement>(key: Key): Key {
  const refuseSecond = (event: MouseEvent) => {
    if (event.detail > 1) event.stopImmediatePropagation();
  };
  key.addEventListener('click', refuseSecond, { capture: true });
  return key;
}
