import type { Desktop } from '#desktop/host/types';
import type { Bridge } from './bridge';
import type { CleanCopies } from './denoise/cleanCopies';
import type { ProjectVersions } from './files/projectVersions';
import type { EffectStems } from './fx/effectStems';
import type { PluginList } from './fx/pluginList';
import type { GoogleApiKey } from './google/apiKey';
import type { Sealer } from './secrets/sealer';

/** What every group of bridge operations is given to work with. */
export interface Program {
  readonly bridge: Bridge;
  readonly desktop: Desktop;
  readonly dataFolder: string;
  /** When it was built, as the window's title says. */
  readonly buildStamp: string;
  readonly projectVersions: ProjectVersions;
  readonly cleanCopies: CleanCopies;
  readonly sealer: Sealer;
  readonly apiKey: GoogleApiKey;
  readonly plugins: PluginList;
  readonly effectStems: EffectStems;
}
