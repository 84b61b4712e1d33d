/*
 * Lists the plug-ins found on this computer and offers two keys: one scans again, the other adds a
 * folder and then scans. Both wait for scanPlugins and hand its result to #tell, which refuses or
 * reports. The text itself is drawn by show() from the shared scan state, not from the result of
 * the key press.
 */
import type { PluginScan } from '#shared/types/fx';
import { plural } from '#shared/words';
import { complete, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { bezel, make, setText } from '../../parts/make';
import { isScanning, pluginScan, scanPlugins } from '../../state/pluginList';
import { ports } from '../../state/ports';
import { installedLines } from './fxWords';

/** Which plug-ins this computer has, as far as they were looked for. */
export class FxPluginsColumn {
  readonly el: HTMLElement;
  readonly #text = make('div', 'fw-well fx-installed');

  constructor() {
    const keys = make(
      'div',
      'fw-irow',
      smallKey(
        'fx-rescan',
        'Rescan Plug-ins',
        'Look through the plug-in folders again, every plug-in, for ones installed or updated since.',
        (pressed) => void this.#rescan(pressed),
      ),
      smallKey(
        'fx-folder',
        'Add Plug-in Folder',
        'Pick a folder with VST3 plug-ins outside the usual places. It is searched from now on.',
        (pressed) => void this.#addFolder(pressed),
      ),
    );
    this.el = make(
      'section',
      'fx-plugins',
      make('div', 'fw-label', 'Installed'),
      bezel('', this.#text),
      keys,
    );
  }

  show(): void {
    // One line of text for each entry; the folders and the failures stand on lines of their own.
    setText(this.#text, installedLines(pluginScan(), isScanning()).join('\n'));
  }

  async #rescan(key: HTMLElement): Promise<void> {
    // Turns away a second press while a scan is under way, before the status line is overwritten.
    if (isScanning()) {
      refuse(key, 'Rescan Plug-ins: a scan is already running.');
      return;
    }
    status('Scanning every VST3 plug-in again...');
    // Asks for all plug-ins, where adding a folder asks just for what changed.
    const scan = await scanPlugins('all');
    const { plugins, failed } = scan;
    // Stays empty when all of them loaded. With 2 failures the message ends in ", 2 would not
    // load".
    const lost = failed.length > 0 ? `, ${failed.length} would not load` : '';
    this.#tell(key, 'Rescan Plug-ins', scan, `Rescan: ${plural(plugins.length, 'effect')} found${lost}.`);
  }

  async #addFolder(key: HTMLElement): Promise<void> {
    const folder = await ports.main.fxAddFolder();
    // Null means that no folder was added, so nothing is scanned or said.
    if (folder === null) return;
    status(`Looking for VST3 effects in ${folder}...`);
    const scan = await scanPlugins('changed');
    // Counts the whole list after the scan, not just what the new folder brought.
    const found = `Folder added: ${plural(scan.plugins.length, 'effect')} found in all.`;
    this.#tell(key, 'Add Plug-in Folder', scan, found);
  }

  /**
   * Without a ready host the count says nothing about what is installed, so the reason is told
   * instead of the words in `found`.
   */
  #tell(key: HTMLElement, what: string, { hostReady, why }: PluginScan, found: string): void {
    if (!hostReady) {
      refuse(key, `${what}: ${why}`);
      return;
    }
    complete(this.el, 'fw-drop');
    status(found);
  }
}
