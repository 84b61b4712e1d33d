import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { ExportRunner } from '#main/export/exportRunner';

/** The program's own, without its window. */
export function newExportRunner(dataFolder = join(tmpdir(), 'velloc-test-data')): ExportRunner {
  return new ExportRunner(new CleanCopies(dataFolder, () => {}));
}
