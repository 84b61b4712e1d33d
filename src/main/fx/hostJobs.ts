// The files that tell the plug-in host what to do. What projects store may come from anybody, so whatever would add
// a line or a field is refused.

import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inRunFolder } from '#desktop/host/runFolders';
import type { FxEditorRequest, FxSlot } from '#shared/types/fx';
import { isState, writeState } from './hostLines';

const BLOCK_SAMPLES = 1024;

type StoredPlugin = Pick<FxSlot, 'plugin' | 'component' | 'controller'>;

export function renderJobText(input: string, output: string, slots: readonly StoredPlugin[]): string {
  const plugins = slots.map((slot) => `plugin=${fieldsOf(slot).join('|')}`);
  return linesOf(`input=${input}`, `output=${output}`, `block=${BLOCK_SAMPLES}`, ...plugins);
}

/** `owner`: the process in front of whose window the plug-in's one stays. */
export function editJobText(request: Omit<FxEditorRequest, 'trackId' | 'slotId'>, owner = 0): string {
  const [modulePath, classId, component, controller] = fieldsOf(request);
  return linesOf(
    ...[`module=${modulePath}`, `classId=${classId}`, `component=${component}`, `controller=${controller}`],
    `title=${request.title.replace(/\r\n|[\r\n]/g, ' ')}`,
    `owner=${owner}`,
  );
}

/** The order by which an open window takes other states. */
export function statesOrder(component: string, controller: string): string {
  if (![component, controller].every((state) => state === '' || isState(state))) {
    throw new Error('These settings are damaged.');
  }
  return `state ${writeState(component)} ${writeState(controller)}\n`;
}

/** Gives `work` the path of a file with this text, for its time. */
export function withJobFile<T>(text: string, work: (path: string) => Promise<T>): Promise<T> {
  return inRunFolder('velloc-effects', async (folder) => {
    const path = join(folder, 'job.txt');
    await writeFile(path, text);
    return await work(path);
  });
}

function fieldsOf({ plugin, component, controller }: StoredPlugin): [string, string, string, string] {
  const { modulePath, classId, name } = plugin;
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for.
  if ([modulePath, classId].some((text) => /[\u0000-\u001f|]/.test(text))) {
    throw new Error(`${name} can't be loaded: its path or id holds a line break or a bar.`);
  }
  if ([component, controller].some((state) => state !== '' && !isState(state))) {
    throw new Error(`The saved settings of ${name} are damaged. Press Defaults to start anew.`);
  }
  return [modulePath, classId, writeState(component), writeState(controller)];
}

function linesOf(...lines: readonly string[]): string {
  return lines.map((line) => `${line}\n`).join('');
}
