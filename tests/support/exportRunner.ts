import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { ExportRunner } from '#main/export/exportRunner';
import { EffectStems } from '#main/fx/effectStems';
import { PluginList } from '#main/fx/pluginList';

/** Sounds that an earlier run has cleaned would hide a fault of this one. */
const OWN_FOLDER = join(tmpdir(), `velloc-test-data-${randomUUID()}`);
process.once('exit', () => rmSync(OWN_FOLDER, { recursive: true, force: true }));

/** The program's own, without its window. */
export function newExportRunner(dataFolder = OWN_FOLDER): ExportRunner {
  const cleanCopies = new CleanCopies(dataFolder, () => {});
  return new ExportRunner({
    cleanCopies,
    effectStems: new EffectStems(dataFolder, new PluginList(dataFolder), cleanCopies),
  });
}
