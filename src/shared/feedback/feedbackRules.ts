import { FEEDBACK_MAX_NOTE } from '../types/feedback';

export const NO_ADDRESS = 'this copy of Sorvane has no address to send feedback to';

export function cleanNote(raw: string): string {
  return raw.replace(/\r\n?/g, '\n').trim().slice(0, FEEDBACK_MAX_NOTE);
}

/** Why a note can't be sent; empty when it can. */
export function noteProblem(note: string): string {
  return cleanNote(note) === '' ? 'Write a note first, so the screenshot makes sense.' : '';
}

export interface ReportMeta {
  readonly version: string;
  readonly build: string;
  /** As the platform names itself, as does its processor. */
  readonly platform: string;
  readonly arch: string;
}

/** All that the makers are told: nothing in it names the user. */
export function reportText(note: string, { version, build, platform, arch }: ReportMeta): string {
  const lines = [
    'App: Sorvane',
    `Version: ${version} (build ${build})`,
    `OS: ${platform} ${arch}`,
    '----',
    cleanNote(note),
  ];
  return lines.map((line) => `${line}\n`).join('');
}
