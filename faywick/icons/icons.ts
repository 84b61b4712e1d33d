import { KIT_ICONS } from './kitIcons';

/** The dashed square with a question mark that stands in for a name no table holds. */
const PLACEHOLDER =
  '<rect x="3" y="3" width="18" height="18" rx="4" stroke-dasharray="3 3.2"/>' +
  '<path d="M9.5 9.5a2.5 2.5 0 0 1 4.9.7c0 1.7-2.4 1.9-2.4 3.8M12 17h.01"/>';

/** Icon name to its shapes. The program adds its own set at load. */
export const icons: Record<string, string> = { ...KIT_ICONS };

/** Markup of a drawing in the control's text colour; its size comes from the place it stands in. */
export function icon(name: string, extraClass = ''): string {
  const shapes = Object.hasOwn(icons, name) ? icons[name] : undefined;
  if (shapes === undefined) console.warn(`Faywick: no icon named '${name}'`);
  const classes = extraClass ? `fw-glyph ${extraClass}` : 'fw-glyph';
  return (
    `<svg class="${classes}" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" ` +
    `stroke-linecap="round" stroke-linejoin="round" pointer-events="none" aria-hidden="true">` +
    `${shapes ?? PLACEHOLDER}</svg>`
  );
}
