import type { Size } from './types';

export interface SwitchOptions {
  readonly profileFolder: string;
  /** The first window opens on this address. */
  readonly address: string;
  readonly size: Size;
  readonly headless: boolean;
  readonly debugPort?: number | undefined;
}

/** Whatever would slow down a recording or playback while another program is in front. */
const DISABLED_FEATURES = [
  'IntensiveWakeUpThrottling',
  'CalculateNativeWinOcclusion',
  'MediaFoundationD3D11VideoCapture',
  'MediaFoundationD3D11VideoCaptureZeroCopy',
];

const FULL_SPEED_IN_BACKGROUND = [
  '--disable-renderer-backgrounding',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
];

const NO_QUESTIONS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-search-engine-choice-screen',
  '--password-store=basic',
  '--use-mock-keychain',
  '--test-type',
];

const NO_CALLS_HOME = [
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-domain-reliability',
  '--disable-breakpad',
  '--disable-sync',
  '--no-pings',
];

/** Features that look for devices in the network or talk to their makers. */
const CHATTY_FEATURES = ['MediaRouter', 'OptimizationHints', 'Translate'];

export function browserSwitches(options: SwitchOptions): string[] {
  const { profileFolder, address, size, headless, debugPort } = options;
  return [
    '--remote-debugging-pipe',
    ...(debugPort === undefined ? [] : [`--remote-debugging-port=${debugPort}`]),
    ...windowSwitches(profileFolder, address),
    `--window-size=${size.width},${size.height}`,
    ...(headless ? ['--headless=new'] : []),
    ...NO_QUESTIONS,
    ...NO_CALLS_HOME,
    ...FULL_SPEED_IN_BACKGROUND,
    // A second list would replace the first.
    `--disable-features=${[...DISABLED_FEATURES, ...CHATTY_FEATURES].join()}`,
    '--disable-extensions',
    '--autoplay-policy=no-user-gesture-required',
    '--enable-unsafe-swiftshader',
    // What the window shows before the page has painted.
    '--force-dark-mode',
  ];
}

/** Enough to open one more window in a browser that already runs on this profile. */
export function windowSwitches(profileFolder: string, address: string): string[] {
  const isRoot = process.getuid?.() === 0;
  return [`--user-data-dir=${profileFolder}`, `--app=${address}`, ...(isRoot ? ['--no-sandbox'] : [])];
}
