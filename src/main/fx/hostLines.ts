// What the plug-in host prints.

export type HostLine =
  /** The answer of a scan. */
  | { readonly kind: 'json'; readonly text: string }
  | { readonly kind: 'progress'; readonly fraction: number }
  /** A plug-in's two saved states as Base64 text; empty for none. */
  | { readonly kind: 'state'; readonly component: string; readonly controller: string }
  /** The plug-in has the states that it was told to take. */
  | { readonly kind: 'taken' }
  | { readonly kind: 'other' };

const NO_STATE = '-';

export function parseHostLine(line: string): HostLine {
  const text = line.trim();
  if (text.startsWith('{')) return { kind: 'json', text };
  if (text === 'TAKEN') return { kind: 'taken' };
  const [word, ...values] = text.split(' ');
  const [first = '', second = ''] = values;
  if (word === 'PROGRESS' && first !== '' && Number.isFinite(Number(first))) {
    return { kind: 'progress', fraction: Math.min(1, Math.max(0, Number(first))) };
  }
  if (
    word === 'STATE' &&
    values.length === 2 &&
    values.every((value) => value === NO_STATE || isState(value))
  ) {
    return { kind: 'state', component: readState(first), controller: readState(second) };
  }
  return { kind: 'other' };
}

/** Why the host failed, for the user: plug-ins write there as well. */
export function hostError(errorText: string): string {
  const lines = errorText.split(/\r?\n/).map((line) => line.trim());
  const error = lines.findLast((line) => line.startsWith('ERROR '))?.slice('ERROR '.length);
  return error ?? lines.findLast(Boolean) ?? 'The plug-in host stopped without saying why.';
}

export function isState(text: string): boolean {
  return /^[A-Za-z0-9+/=]+$/.test(text);
}

export function writeState(state: string): string {
  return state || NO_STATE;
}

function readState(text: string): string {
  return text === NO_STATE ? '' : text;
}
