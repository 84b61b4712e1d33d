import type { Desktop, HiddenPage } from '#desktop/host/types';
import { SCREEN_RECORDER, type ScreenRecorder, WRITE_CALL } from '#shared/capture/screenPage';
import type { CaptureSource, CaptureState } from '#shared/types/capture';

/** Asking for a screen that is not there is never answered. */
const OPEN_LIMIT_MS = 10_000;
const USER_ANSWERS_MS = 120_000;
/** The browser would leave out pictures of the screen rather than use more than half a core for them. */
const EVERY_PICTURE = '--webrtc-max-cpu-consumption-percentage=100';
/** Stands for whichever screen the user names in the system's own dialog. */
const ASKED_BY_SYSTEM: CaptureSource = {
  id: 'system',
  name: 'Your system asks which screen',
  thumbnailDataUrl: '',
};

interface OpenScreen {
  readonly source: CaptureSource;
  readonly page: HiddenPage;
  /** The file that takes what the page records. */
  rawPath: string;
}

/**
 * Each screen is recorded by a hidden page of its own: in the editor's window the browser would lay its bar over
 * the screen. The pages open for the dialog, where their first frames show which screen is which.
 */
export class Screens {
  readonly #desktop: Desktop;
  readonly #append: (rawPath: string, data: Uint8Array) => Promise<void>;
  #open: OpenScreen[] = [];
  #chosen: OpenScreen | null = null;

  constructor(desktop: Desktop, append: (rawPath: string, data: Uint8Array) => Promise<void>) {
    this.#desktop = desktop;
    this.#append = append;
  }

  async list(screenCount: number): Promise<CaptureSource[]> {
    await this.close();
    if (systemAsks()) return [ASKED_BY_SYSTEM];
    const titles = Array.from({ length: screenCount }, (_, index) => `Screen ${index + 1}`);
    const opened = await Promise.allSettled(
      titles.length > 1
        ? titles.map((title) => this.#openScreen(title, title, OPEN_LIMIT_MS))
        : [this.#openScreen('Screen', null, OPEN_LIMIT_MS)],
    );
    this.#open = opened.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []));
    for (const one of opened) if (one.status === 'rejected') console.warn('Recording:', one.reason);
    return this.#open.map(({ source }) => source);
  }

  /** Answers whether the screen is still there. The others are let go. */
  async choose(id: string): Promise<boolean> {
    if (id === ASKED_BY_SYSTEM.id && systemAsks()) {
      this.#open = await this.#openScreen(ASKED_BY_SYSTEM.id, null, USER_ANSWERS_MS).then(
        (screen) => [screen],
        () => [],
      );
    }
    const chosen = this.#open.find(({ source }) => source.id === id);
    const others = this.#open.filter((one) => one !== chosen);
    this.#open = chosen ? [chosen] : [];
    this.#chosen = chosen ?? null;
    void Promise.all(others.map(({ page }) => page.close()));
    return chosen !== undefined && (await this.state().catch(() => null))?.isLive === true;
  }

  async start(rawPath: string, startAtMs: number): Promise<void> {
    if (this.#chosen) this.#chosen.rawPath = rawPath;
    await this.#ask('start', startAtMs);
  }

  state(): Promise<CaptureState> {
    return this.#ask('state');
  }

  async stop(): Promise<void> {
    await this.#ask('stop');
  }

  async close(): Promise<void> {
    const open = this.#open;
    this.#open = [];
    this.#chosen = null;
    await Promise.all(open.map(({ page }) => page.close()));
  }

  /** Without a title the browser takes the only screen there is. */
  async #openScreen(name: string, title: string | null, limitMs: number): Promise<OpenScreen> {
    const choice = title
      ? `--auto-select-desktop-capture-source=${title}`
      : '--auto-select-screen-capture-source';
    const page = await this.#desktop.openHiddenPage({
      page: '/screen.html',
      browserSwitches: [choice, EVERY_PICTURE],
      call: async (call, [data]) => {
        if (call === WRITE_CALL && data instanceof Uint8Array) await this.#append(screen.rawPath, data);
      },
    });
    const screen: OpenScreen = { source: { id: name, name, thumbnailDataUrl: '' }, page, rawPath: '' };
    try {
      screen.source.thumbnailDataUrl = await askPage(page, 'open', limitMs);
      return screen;
    } catch (error) {
      await page.close();
      throw error;
    }
  }

  async #ask<Name extends keyof ScreenRecorder>(
    name: Name,
    ...args: Parameters<ScreenRecorder[Name]>
  ): Promise<Awaited<ReturnType<ScreenRecorder[Name]>>> {
    if (!this.#chosen) throw new Error('No screen is being recorded.');
    return askPage(this.#chosen.page, name, ...args);
  }
}

async function askPage<Name extends keyof ScreenRecorder>(
  page: HiddenPage,
  name: Name,
  ...args: Parameters<ScreenRecorder[Name]>
): Promise<Awaited<ReturnType<ScreenRecorder[Name]>>> {
  const answer = await page.evaluate(`${SCREEN_RECORDER}.${name}(${args.map(String).join()})`);
  return answer as Awaited<ReturnType<ScreenRecorder[Name]>>;
}

/** Under Wayland no program may look at a screen that the user has not named. */
function systemAsks(): boolean {
  return process.platform === 'linux' && Boolean(process.env.WAYLAND_DISPLAY);
}
