import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { ExportRunner } from '#main/export/exportRunner';
import { EffectStems } from '#main/fx/effectStems';
import { PluginList } from '#main/fx/pluginList';

/** The program's own, without its window. */
export function newExportRunner(dataFolder = join(tmpdir(), 'velloc-test-data')): ExportRunner {
  const cleanCopies = new CleanCopies(dataFolder, () => {});
  return new ExportRunner({
    cleanCopies,
    effectStems: new EffectStems(dataFolder, new PluginList(dataFolder), cleanCopies),
  });
}
