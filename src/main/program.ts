import type { Desktop } from '#desktop/host/types';
import type { Bridge } from './bridge';
import type { CleanCopies } from './denoise/cleanCopies';
import type { ProjectVersions } from './files/projectVersions';

/** What every group of bridge operations is given to work with. */
export interface Program {
  readonly bridge: Bridge;
  readonly desktop: Desktop;
  readonly dataFolder: string;
  readonly projectVersions: ProjectVersions;
  readonly cleanCopies: CleanCopies;
}
