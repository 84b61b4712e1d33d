import { existsSync } from 'node:fs';
import { mkdir, rm, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import type {} from '#window/startup/debugHandle';
import { clip } from '../support/clips';
import { keptFolder } from '../support/keptFolder';

const FOLDER = keptFolder('velloc-look');

/** Real films, photos and voices, where Debian's forensics-samples-files are installed. */
const SAMPLES = '/usr/share/forensics-samples/original-files';

interface SampleFile {
  readonly name: string;
  readonly sample: string;
  readonly otherwise: () => Promise<string>;
}

const FILES: readonly SampleFile[] = [
  {
    name: 'Road.mp4',
    sample: 'movie1/VID_20191220_170832.mp4',
    otherwise: () => clip('h264', { seconds: 9 }),
  },
  { name: 'Hello.mp4', sample: 'movie2/movie-hello.mp4', otherwise: () => clip('h264', { seconds: 7 }) },
  { name: 'Harbour.jpg', sample: 'pic2/IMG_20200608_111614.jpg', otherwise: () => clip('png') },
  { name: 'Evening.jpg', sample: 'pic1/IMG_20200827_231612.jpg', otherwise: () => clip('jpeg') },
  { name: 'Slow morning.wav', sample: 'audio1/debian.wav', otherwise: () => clip('wav', { seconds: 30 }) },
];

/** A short edit with a little of everything, made by the same operations that a user's hands reach. */
export async function arrangeSampleEdit(page: Page): Promise<void> {
  await rm(FOLDER, { recursive: true, force: true });
  await mkdir(FOLDER, { recursive: true });
  const paths: string[] = [];
  for (const { name, sample, otherwise } of FILES) {
    const path = join(FOLDER, name);
    const real = join(SAMPLES, sample);
    await symlink(existsSync(real) ? real : await otherwise(), path);
    paths.push(path);
  }
  await page.evaluate(async (files) => {
    const { store } = vellocDebug;
    const assets = [];
    for (const path of files) assets.push(store.addAssetFromProbe(await velloc.probeMedia(path)));
    const [road, hello, harbour, evening, music] = assets.map((asset) => asset.id);
    if (!road || !hello || !harbour || !evening || !music) return;
    store.insertAssetAt(road, 0, 'v1');
    store.insertAssetAt(hello, store.timelineDurationSec(), 'v1');
    store.insertAssetAt(harbour, store.timelineDurationSec(), 'v1');
    store.insertAssetAt(evening, 2, 'v2');
    store.insertAssetAt(music, 0, 'a2');
    const lines = ['Good morning, everybody.', 'This is the road to the harbour,', 'and it is cold.'];
    const captions = lines.map((text, at) => ({ startSec: 0.5 + 3 * at, endSec: 3.2 + 3 * at, text }));
    store.setAssetCaptions(road, captions, [{ startSec: 3.3, endSec: 3.6, kind: 'heard', text: 'um' }]);
    store.setPlayhead(3);
    store.cutAtPlayhead('selected');
    store.selectClip(store.topVideoClipAt(4)?.id ?? null);
    store.setPlayhead(4.4);
  }, paths);
}
