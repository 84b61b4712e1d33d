import { rename, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, vi } from 'vitest';
import { exists } from '#main/files/exists';

/** Lets `work` begin, and puts another file in the place of this one right before FFmpeg reads it. At the end it is back. */
export async function whileOtherFile<T>(path: string, other: string, work: () => Promise<T>): Promise<T> {
  const [ffmpeg = '', begun = '', go = '', aside = ''] = ['ffmpeg', 'begun', 'go', 'aside'].map((name) =>
    join(dirname(path), name),
  );
  const wait = `touch "${begun}"; while [ ! -e "${go}" ]; do sleep 0.05; done`;
  const lines = ['#!/bin/sh', `case "$*" in *"${path}"*) ${wait};; esac`, 'exec ffmpeg "$@"', ''];
  await writeFile(ffmpeg, lines.join('\n'), { mode: 0o755 });
  vi.stubEnv('VELLOC_FFMPEG', ffmpeg);
  const answer = work();
  await expect.poll(() => exists(begun)).toBe(true);
  await rename(path, aside);
  await rename(other, path);
  await writeFile(go, '');
  await answer;
  await rename(path, other);
  await rename(aside, path);
  return await answer;
}
