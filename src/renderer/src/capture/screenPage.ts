/*
 * Records one screen in a page that is driven from outside, through an object put on the global
 * scope. `open` has to come first: it gets the screen's stream, takes a thumbnail and builds the
 * recorder. `start`, `state` and `stop` then act on that one recorder, and fail as long as there
 * is none. What is recorded leaves over the connection, piece by piece.
 */
import { connect, readBootData } from '#desktop/page/connection';
import { SCREEN_RECORDER, type ScreenRecorder, WRITE_CALL } from '#shared/capture/screenPage';
import { TrackRecorder, untilTime } from './trackRecorder';

// The hidden page that records one screen. Which one was settled when its browser started.

const THUMBNAIL = { width: 320, height: 200 };
const JPEG_QUALITY = 0.8;

const connection = connect(readBootData());
let recorder: TrackRecorder | null = null;

const screenRecorder: ScreenRecorder = {
  async open(limitMs) {
    // The limit holds for each wait by itself, so with the thumbnail below `open` can take nearly
    // twice `limitMs`.
    const stream = await inTime(navigator.mediaDevices.getDisplayMedia(displayConstraints()), limitMs);
    const [track] = stream.getVideoTracks();
    if (!track) throw new Error('the screen gave no picture');
    const thumbnail = await inTime(firstFrame(stream), limitMs);
    // Only now does the track know its real size, which the recorder goes by.
    recorder = new TrackRecorder(track, async (data) => {
      await connection.call(WRITE_CALL, [data]);
    });
    return thumbnail;
  },
  async start(startAtMs) {
    await untilTime(startAtMs);
    opened().start();
  },
  state: () => opened().state(),
  stop: () => opened().stop(),
};

Object.assign(globalThis, { [SCREEN_RECORDER]: screenRecorder });

function opened(): TrackRecorder {
  if (!recorder) throw new Error('the screen gave no picture');
  return recorder;
}

function displayConstraints(fps = 30): DisplayMediaStreamOptions {
  // Ideal values are wishes, so a smaller screen gives the size it has instead of failing the
  // request.
  return {
    video: { width: { ideal: 7680 }, height: { ideal: 4320 }, frameRate: { ideal: fps } },
    audio: false,
  };
}

/** As a small picture, a data URL. */
async function firstFrame(stream: MediaStream): Promise<string> {
  const video = document.createElement('video');
  Object.assign(video, { muted: true, srcObject: stream });
  // Asked for before `play`, so that the first picture can't slip by unseen.
  const frame = new Promise((resolve) => video.requestVideoFrameCallback(resolve));
  await video.play();
  await frame;
  const { videoWidth, videoHeight } = video;
  // The smaller ratio fits both sides: 1920 x 1080 gives min(0.167, 0.185), a thumbnail of 320 x
  // 180.
  const scale = Math.min(THUMBNAIL.width / videoWidth, THUMBNAIL.height / videoHeight);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(videoWidth * scale);
  canvas.height = Math.round(videoHeight * scale);
  canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height);
  video.srcObject = null;
  return canvas.toDataURL('image/jpeg', JPEG_QUALITY);
}

async function inTime<T>(answer: Promise<T>, limitMs: number): Promise<T> {
  const tooLate = new Promise<never>((_, fail) => {
    setTimeout(() => fail(new Error('there is no such screen')), limitMs);
  });
  // The timer is not cleared. When it fires after the answer, the race is long settled and its
  // error goes nowhere.
  return Promise.race([answer, tooLate]);
}
