import { PassThrough } from 'node:stream';
import { setTimeout } from 'node:timers/promises';
import { hasScreen } from '#desktop/host/screen';
import type { Desktop } from '#desktop/host/types';
import type { FxEditorRequest, FxEditorResult } from '#shared/types/fx';
import type { Caller } from '../bridge';
import { editJobText, statesOrder, withJobFile } from './hostJobs';
import { findPluginHost } from './hostProgram';
import type { PluginList } from './pluginList';
import { runHost } from './runHost';

const CLOSE_LIMIT_MS = 5000;

interface Editor {
  /** Lines for the host. */
  readonly orders: PassThrough;
  readonly stop: AbortController;
  /** How many orders to take other states it has not carried out yet. */
  statesDue: number;
}

/** The plug-ins' own windows, one for each slot at most. */
export class PluginEditors {
  readonly #plugins: PluginList;
  readonly #desktop: Desktop;
  readonly #open = new Map<string, Editor>();

  constructor(plugins: PluginList, desktop: Desktop) {
    this.#plugins = plugins;
    this.#desktop = desktop;
  }

  /** Answers before the window has appeared. The caller hears of every change of the states, and of the end. */
  async open(caller: Caller, request: FxEditorRequest): Promise<FxEditorResult> {
    const { slotId } = request;
    const open = this.#open.get(slotId);
    if (open) {
      open.orders.write('front\n');
      return { ok: true };
    }
    const editor = { orders: new PassThrough(), stop: new AbortController(), statesDue: 0 };
    this.#open.set(slotId, editor);
    try {
      if (process.platform === 'darwin') {
        throw new Error('Plug-in editor windows are Windows-only for now.');
      }
      if (!hasScreen()) throw new Error('There is no screen here on which its window could open.');
      await findPluginHost();
      await this.#plugins.requireInstalled(request.plugin);
      const browser = (await this.#desktop.processes()).find(({ type }) => type === 'browser');
      void this.#run(caller, request, editor, editJobText(request, browser?.id));
      return { ok: true };
    } catch (error) {
      this.#open.delete(slotId);
      return { ok: false, why: (error as Error).message };
    }
  }

  /** What its window shows is what is heard: for states that have changed elsewhere, as by an undo. */
  show(slotId: string, component: string, controller: string): void {
    const editor = this.#open.get(slotId);
    if (!editor) return;
    editor.orders.write(statesOrder(component, controller));
    editor.statesDue += 1;
  }

  close(slotId: string): void {
    const editor = this.#open.get(slotId);
    if (!editor) return;
    editor.orders.write('close\n');
    // A plug-in that hangs never reads it.
    void setTimeout(CLOSE_LIMIT_MS, undefined, { ref: false }).then(() => editor.stop.abort());
  }

  async #run(
    caller: Caller,
    { trackId, slotId }: FxEditorRequest,
    editor: Editor,
    jobText: string,
  ): Promise<void> {
    const { orders, stop } = editor;
    let why = '';
    try {
      await withJobFile(jobText, (path) =>
        runHost('edit', path, {
          signal: stop.signal,
          inputs: [orders],
          onLine: (line) => {
            if (line.kind === 'taken') editor.statesDue -= 1;
            // One that was on its way meanwhile would bring back what has been undone.
            if (line.kind !== 'state' || editor.statesDue > 0) return;
            const { component, controller } = line;
            caller.push('onFxEditorState', { trackId, slotId, component, controller });
          },
        }),
      );
    } catch (error) {
      if (!stop.signal.aborted) why = (error as Error).message;
    }
    orders.destroy();
    this.#open.delete(slotId);
    caller.push('onFxEditorClosed', { trackId, slotId, why });
  }
}
