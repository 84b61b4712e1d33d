import { existsSync, readFileSync } from 'node:fs';
import { findProgram } from '#desktop/host/programs';

/** The compilers are asked for only by those who want captions or use plug-ins, the hidden screen by tests. */
export type Need =
  'browser' | 'ffmpeg' | 'dialogs' | 'typefaces' | 'compiler' | 'hostCompiler' | 'hiddenScreen';

interface PackageManager {
  readonly install: string;
  /** The command that asks nothing, where the program may install by itself. */
  readonly installUnasked?: string;
  /** What has to be done before its FFmpeg can be installed. */
  readonly beforeFfmpeg?: string;
  readonly packages: Readonly<Partial<Record<Need, string>>>;
}

const BREW: PackageManager = {
  install: 'brew install',
  packages: { browser: 'google-chrome', ffmpeg: 'ffmpeg', compiler: 'cmake' },
};
const WINGET: PackageManager = {
  install: 'winget install',
  packages: { browser: 'Google.Chrome', ffmpeg: 'Gyan.FFmpeg' },
};
/** A package source that does not answer fails the update, but others may still have what is needed. */
const APT_UNASKED = `env DEBIAN_FRONTEND=noninteractive sh -c 'apt-get update -qq
  apt-get install -qq --no-install-recommends -o DPkg::Lock::Timeout=300 "$@"' sh`;
const APT_PACKAGES = {
  ffmpeg: 'ffmpeg',
  dialogs: 'zenity',
  compiler: 'cmake g++ make',
  hostCompiler: 'g++ libx11-dev',
  hiddenScreen: 'xvfb',
  typefaces: 'fontconfig fonts-noto-core fonts-noto-cjk fonts-noto-color-emoji',
};
const APT: PackageManager = {
  install: 'apt-get install',
  installUnasked: APT_UNASKED,
  packages: { ...APT_PACKAGES, browser: 'chromium' },
};
/** Ubuntu's own browser packages hold no browser, only a pointer to the snap. */
const UBUNTU_APT: PackageManager = { ...APT, packages: APT_PACKAGES };
const SNAP: PackageManager = {
  install: 'snap install',
  installUnasked: 'snap install',
  packages: { browser: 'chromium' },
};
const DNF: PackageManager = {
  // Parts of the system's own FFmpeg are often there already, and give way only so.
  install: 'dnf install --allowerasing',
  beforeFfmpeg:
    'Turn on the package source RPM Fusion first: the FFmpeg of Fedora itself cannot write H.264 video.',
  packages: {
    browser: 'chromium',
    ffmpeg: 'ffmpeg',
    dialogs: 'zenity',
    compiler: 'cmake gcc-c++ make',
    hostCompiler: 'gcc-c++ libX11-devel',
    hiddenScreen: 'xorg-x11-server-Xvfb',
  },
};
const PACMAN: PackageManager = {
  install: 'pacman -S',
  packages: {
    browser: 'chromium',
    ffmpeg: 'ffmpeg',
    dialogs: 'zenity',
    compiler: 'cmake gcc make',
    hostCompiler: 'gcc libx11',
    hiddenScreen: 'xorg-server-xvfb',
    typefaces: 'fontconfig noto-fonts noto-fonts-cjk noto-fonts-emoji',
  },
};

function packageManagers(): PackageManager[] {
  if (process.platform === 'darwin') return [BREW];
  if (process.platform === 'win32') return [WINGET];
  if (findProgram('apt-get')) {
    return isUbuntu() ? [UBUNTU_APT, ...(findProgram('snap') ? [SNAP] : [])] : [APT];
  }
  if (findProgram('dnf')) return [DNF];
  return findProgram('pacman') ? [PACMAN] : [];
}

function isUbuntu(): boolean {
  return existsSync('/etc/os-release') && /^ID=ubuntu$/m.test(readFileSync('/etc/os-release', 'utf8'));
}

/** What the user types to get these programs; empty where no packages are known. */
export function installCommand(needs: readonly Need[]): string {
  const asRoot = process.platform === 'linux' && process.getuid?.() !== 0 ? 'sudo ' : '';
  return findPackages(needs)
    .map(({ install, names }) => `${asRoot}${install} ${names}`)
    .join(' && ');
}

/** Where this system has packages for these programs, and their names there; nowhere when it has none. */
export function findPackages(needs: readonly Need[]): (PackageManager & { readonly names: string })[] {
  return packageManagers()
    .map((manager) => ({
      ...manager,
      names: needs.flatMap((need) => manager.packages[need] ?? []).join(' '),
    }))
    .filter((manager) => manager.names !== '');
}
