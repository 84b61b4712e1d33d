/*
 * Follows the preview's choice of what to play for a file: the original, a copy, or a copy with
 * stored colours. Stubs given to newEditor answer in place of the program's backend, and a
 * captured listener lets a test push progress by hand. The results are read from the URLs, from
 * the calls the stubs received, and from edit.said(), which answers the messages since it was last
 * asked. playableUrl and reportUnplayable are given paths and no editor, so each test uses paths
 * of its own.
 */
import { expect, test, vi } from 'vitest';
import { DISK_FAULTS } from '#shared/diskFaults';
import { fillGrade } from '#shared/grade/cleanGrade';
import type { PlaybackState, ProxyProgress } from '#shared/types/media';
import { reportSoundUnplayable, soundUrl } from '#window/playback/filmSounds';
import { mediaSrc, playableUrl } from '#window/playback/mediaUrls';
import {
  noteSeek,
  playableCopyOf,
  reportUnplayable,
  retryCopies,
  watchPlayback,
} from '#window/playback/playableCopies';
import { aClip, anAsset, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

const why = 'the player cannot read ProRes';

test('a file that the player cannot read plays from its copy as soon as that is ready', async () => {
  // Looked up at every call, so that a test can change an answer later and then have the copy
  // tried again.
  const answers: Record<string, PlaybackState> = {
    '/media/plain clip.mp4': { kind: 'native' },
    '/media/film.mov': { kind: 'making', why },
    '/media/broken.mov': { kind: 'failed', why: DISK_FAULTS.isFull },
  };
  const preparePlayback = vi.fn(async (path: string) => answers[path] ?? { kind: 'native' as const });
  let push = (_progress: ProxyProgress) => {};
  const edit = newEditor({
    preparePlayback,
    prepareStoredColors: async () => ({ kind: 'proxy', proxyPath: '/copies/stored.mp4' }),
    onProxyProgress: (listener) => {
      push = listener;
      return () => {};
    },
  });
  const { store } = edit;
  watchPlayback(store);
  store.project.assets.push(
    ...Object.keys(answers).map((path) => anAsset({ id: path, path })),
    anAsset({ id: 'photo', path: '/media/photo.png', kind: 'image' }),
  );
  // Two notifications in a row must not ask twice. Of the four assets the image is left out, hence
  // three calls.
  store.notify();
  store.notify();
  await expect.poll(() => preparePlayback).toHaveBeenCalledTimes(3);
  expect(edit.said()).toEqual([
    `Making a preview copy of film.mov (${why}). The export uses the original.`,
    'Preview copy of broken.mov failed: The disk is full. It may not play in the preview; the export still reads ' +
      'the original.',
  ]);

  const film = { path: '/media/film.mov', name: 'film.mov' };
  // Progress is said in steps of 5: 7, 8 and 9 all count as 5% and are said once, then comes 10%.
  for (const percent of [7, 8, 9, 10]) push({ ...film, percent, state: { kind: 'making', why } });
  expect(playableUrl(film.path)).toBe('/media/%2Fmedia%2Ffilm.mov');
  // Subscribed only after the progress above, so that the single notification counted here is the
  // one for the finished copy.
  const listener = vi.fn();
  store.subscribe(listener);
  push({ ...film, percent: 100, state: { kind: 'proxy', proxyPath: '/copies/1.mp4' } });
  expect(listener).toHaveBeenCalledExactlyOnceWith('window');
  expect(mediaSrc({ path: film.path, version: 3 })).toBe('/media/%2Fcopies%2F1.mp4?v=3');
  expect(edit.said()).toEqual([
    'Making a preview copy of film.mov: 5%',
    'Making a preview copy of film.mov: 10%',
    'Preview copy of film.mov ready: it plays in the preview now.',
  ]);

  // Two reports at the same time lead to one request. Its second argument is the file that would
  // not play, here the original itself; the first three calls belong to the start.
  await Promise.all([1, 2].map(() => reportUnplayable('/media/plain clip.mp4')));
  expect(preparePlayback.mock.calls.slice(3)).toEqual([Array(2).fill('/media/plain clip.mp4')]);

  // Both kinds of copy are now to be made anew: the usual one of broken.mov, and the one with
  // stored colours of film.mov, whose failure isStored marks. The usual copy of film.mov stays
  // ready.
  answers['/media/broken.mov'] = { kind: 'proxy', proxyPath: '/copies/2.mp4' };
  push({ ...film, percent: 0, state: { kind: 'failed', why: DISK_FAULTS.isFull }, isStored: true });
  retryCopies(store.project);
  await expect.poll(() => playableUrl('/media/broken.mov')).toBe('/media/%2Fcopies%2F2.mp4');
  expect(playableCopyOf(film.path, true)).toBe('/copies/stored.mp4');
});

test('a copy that was damaged plays once it is made anew, that of stored colours, too', async () => {
  const path = '/media/log film.mov';
  const proxy = (proxyPath: string): PlaybackState => ({ kind: 'proxy', proxyPath });
  const preparePlayback = vi.fn(async () => proxy('/copies/usual.mp4'));
  const prepareStoredColors = vi.fn(async () => proxy('/copies/log.mp4'));
  const { store } = newEditor({
    preparePlayback,
    prepareStoredColors,
    onProxyProgress: () => () => {},
  });
  watchPlayback(store);
  store.project.assets.push(anAsset({ path }));
  store.project.clips.push(aClip());
  for (const track of store.project.tracks) track.grade = fillGrade({ camera: 'sony-slog3' });
  store.notify();
  await expect.poll(() => playableUrl(path, true)).toBe('/media/%2Fcopies%2Flog.mp4');
  await reportUnplayable(path, true);
  expect(prepareStoredColors).toHaveBeenLastCalledWith(path, '/copies/log.mp4');
  // The new copy has the same path as the damaged one, so the URL needs a version to differ; under
  // an unchanged URL a browser may go on using what it has loaded. The usual copy has a count of
  // its own and is untouched.
  expect(playableUrl(path, true)).toBe('/media/%2Fcopies%2Flog.mp4?v=1');
  expect(playableUrl(path)).toBe('/media/%2Fcopies%2Fusual.mp4');
  await reportUnplayable(path);
  expect(playableUrl(path)).toBe('/media/%2Fcopies%2Fusual.mp4?v=1');
});

test('a film whose sound was damaged is heard itself, and gets no copy, however many clips of it were about to play', async () => {
  const preparePlayback = vi.fn(async (): Promise<PlaybackState> => ({ kind: 'native' }));
  newEditor({ preparePlayback, getFilmSound: async () => '/sounds/1.mp4' });
  const film = anAsset({ path: '/media/talk.mp4' });
  await expect.poll(() => soundUrl(film)).toBe('/media/%2Fsounds%2F1.mp4');
  // The URL is read once, so both reports name the damaged sound. When the second comes, the film
  // already plays its own sound, and the late report must not be taken as a fault of the film.
  // Only the report further down, with the film's own URL, asks for a copy.
  for (const url of Array(2).fill(soundUrl(film))) reportSoundUnplayable(film, url);
  expect(soundUrl(film)).toBe(playableUrl(film.path));
  expect(preparePlayback).not.toHaveBeenCalled();
  reportSoundUnplayable(film, soundUrl(film));
  await expect.poll(() => preparePlayback).toHaveBeenCalledWith(film.path, film.path);
});

test('a film with which the player cannot keep up gets a lighter copy, once there is room for it', async () => {
  const preparePlayback = vi.fn(
    async (): Promise<PlaybackState> => ({ kind: 'making', why: 'it is too heavy' }),
  );
  preparePlayback.mockResolvedValueOnce({ kind: 'failed', why: DISK_FAULTS.isFull });
  const edit = newEditor({ preparePlayback });
  // Slow seeks alone are not enough: with a quick one of 0.2 between them, these four ask for
  // nothing. The next round ends in 0.6, 0.7, 0.8 and has led to a request by then.
  const tookSecs = [0.6, 0.7, 0.2, 0.6, 0.7];
  for (const sec of tookSecs) noteSeek('/media/heavy.mp4', sec);
  expect(preparePlayback).not.toHaveBeenCalled();
  for (const sec of [0.8, 0.1, 0.6, 0.7, 0.8]) noteSeek('/media/heavy.mp4', sec);
  await expect.poll(() => edit.said()).toEqual([expect.stringContaining('failed: The disk is full.')]);
  // While another project is open, nobody needs it.
  retryCopies(aProject());
  retryCopies({ ...aProject(), assets: [anAsset({ path: '/media/heavy.mp4' })] });
  // One call came from the seeks and one from the retry with the film in the project. The true
  // sets these requests apart from those for files that do not play.
  expect(preparePlayback.mock.calls).toEqual(Array(2).fill(['/media/heavy.mp4', '/media/heavy.mp4', true]));
});

test('that the disk has no room for a copy is said once, until the copy is ready', async () => {
  const film = anAsset({ path: '/media/long.mov' });
  let push = (_progress: ProxyProgress) => {};
  const preparePlayback = vi.fn(async (): Promise<PlaybackState> => ({ kind: 'making', why }));
  const edit = newEditor({
    preparePlayback,
    onProxyProgress: (listener) => {
      push = listener;
      return () => {};
    },
  });
  watchPlayback(edit.store);
  edit.store.project.assets.push(film);
  edit.store.notify();
  const end = (state: PlaybackState) => push({ path: film.path, name: 'long.mov', percent: 0, state });
  // Each round waits for the request, lets it fail for want of room and tries again. The stub
  // answers 'making' every time, yet both the start and the failure are said just once.
  for (const returns of [1, 2, 3]) {
    await expect.poll(() => preparePlayback).toHaveBeenCalledTimes(returns);
    end({ kind: 'failed', why: DISK_FAULTS.isFull });
    retryCopies(edit.store.project);
  }
  end({ kind: 'proxy', proxyPath: '/copies/3.mp4' });
  expect(edit.said()).toEqual([
    `Making a preview copy of long.mov (${why}). The export uses the original.`,
    expect.stringContaining('failed: The disk is full.'),
    'Preview copy of long.mov ready: it plays in the preview now.',
  ]);
});
