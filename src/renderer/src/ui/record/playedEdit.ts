import { audioContext } from '../../playback/audioChain';
import type { PlaybackClock } from '../../playback/playbackClock';
import type { ProjectStore } from '../../state/projectStore';
import type { TakeAssist } from './takeAssist';

const LISTEN_MS = 1000;

/** The edit plays from the playhead while a take records, and is listened to: sound takes a while to the speakers. */
export function playedEdit(store: ProjectStore, clock: PlaybackClock): TakeAssist {
  let startSec = 0;
  let heardSec = 0;
  let timer = 0;
  /** When the first second was heard, as each look at the sound tells. A busy machine lets them differ. */
  const firstHeardMs: number[] = [];

  function listen(): void {
    const sec = clock.soundSec();
    // The edit may have come to its end and stand still, or have started over.
    if (!clock.isPlaying || sec <= heardSec) return;
    heardSec = sec;
    const { baseLatency, outputLatency } = audioContext();
    firstHeardMs.push(Date.now() + (baseLatency + outputLatency - (sec - startSec)) * 1000);
  }

  return {
    begin() {
      startSec = store.playheadSec;
      heardSec = startSec;
      clock.play();
      timer = window.setInterval(listen, LISTEN_MS);
    },
    end() {
      listen();
      window.clearInterval(timer);
      clock.pause();
    },
    heardFromMs: () => firstHeardMs.sort((a, b) => a - b)[firstHeardMs.length >> 1] ?? null,
    say: ' The edit is playing.',
  };
}
