import './segSlider.css';
import { make } from '../../parts/make';

/**
 * Gives a segmented control of the kit one plate that glides to the pressed key, also when the choice was changed
 * from elsewhere.
 */
export function attachSegSlider(box: HTMLElement): void {
  const plate = make('span', 'seg-plate');
  plate.ariaHidden = 'true';
  box.classList.add('has-seg-plate');
  box.prepend(plate);

  let glides = false;
  const place = () => {
    const key = box.querySelector<HTMLElement>('[aria-pressed="true"]');
    if (!key) plate.style.opacity = '0';
    if (!key?.offsetWidth) {
      glides = false;
      return;
    }
    plate.classList.toggle('is-gliding', glides);
    Object.assign(plate.style, {
      opacity: '1',
      width: `${key.offsetWidth}px`,
      height: `${key.offsetHeight}px`,
      translate: `${key.offsetLeft}px ${key.offsetTop}px`,
    });
    glides = true;
  };
  new MutationObserver(place).observe(box, { subtree: true, attributeFilter: ['aria-pressed'] });
  new ResizeObserver(() => {
    glides = false;
    place();
  }).observe(box);
  place();
}
