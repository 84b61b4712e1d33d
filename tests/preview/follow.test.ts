/*
 * Tests how a media player is kept in step with the playhead. planSync is asked directly what to
 * do about a given drift, while MediaSync drives a pretend player whose seeks end when the test
 * calls land. The pretend player's time does not run by itself, so each drift is exactly what the
 * test sets. The last test connects MediaSync to a real store and clock and counts the seeks.
 */
import { expect, test } from 'vitest';
import { planSync } from '#window/playback/follow';
import { MediaSync } from '#window/playback/mediaFollower';
import { newEditor } from '../support/editor';

// A positive drift means that the player is behind. The speed changes by half the drift, so 0.3 s
// gives 1.15 and 0.85 s at speed 4 gives 4.425, but by no more than a fifth of the speed: 0.74 s
// gives 1.2, not 1.37. With silent pictures the change is larger, 0.04 s giving 1.4, and may reach
// half the speed.
test.each([
  ['waits for a running seek, however far off', 5, 1, true, 'wait'],
  ['leaves a small drift alone', 0.02, 1, false, 1],
  ['leaves a small drift alone at double speed', 0, 2, false, 2],
  ['hurries when it is behind', 0.3, 1, false, 1.15],
  ['slows down when it is ahead', -0.3, 1, false, 0.85],
  ['hurries by a fifth at most', 0.74, 1, false, 1.2],
  ['jumps when it is far off', 0.85, 1, false, 'seek'],
  ['bears more at four times the speed', 0.85, 4, false, 4.425],
  ['jumps at four times the speed', 3.1, 4, false, 'seek'],
  ['never passes the fastest rate', 1, 16, false, 16],
  ['never passes the slowest rate', -0.7, 0.065, false, 0.0625],
  ['hurries more when only its pictures are wanted', 0.04, 1, false, 1.4, true],
  ['hurries by half at most when only its pictures are wanted', 0.3, 2, false, 3, true],
])('a player %s', (_name, driftSec, speed, seeking, wanted, isSilent = false) => {
  const plan = planSync(driftSec, speed, seeking, isSilent);
  // A number in the table stands for a rate, a word for the kind of plan.
  if (plan.kind === 'rate') expect(plan.rate).toBeCloseTo(wanted as number);
  else expect(plan.kind).toBe(wanted);
});

/** A loaded media element whose seeks end when the test says so. */
class PretendPlayer extends EventTarget {
  readonly HAVE_NOTHING = 0;
  readonly HAVE_CURRENT_DATA = 2;
  readonly duration = 10;
  readonly readyState = 4;
  /**
   * Each place that was set through currentTime, whether by MediaSync or by the test itself.
   */
  readonly soughtSec: number[] = [];
  playbackRate = 1;
  paused = true;
  seeking = false;
  ended = false;
  #sec = 0;

  get currentTime(): number {
    return this.#sec;
  }

  /**
   * As in a browser, the new time can be read at once while the seek still runs, and going
   * elsewhere clears the ended state.
   */
  set currentTime(sec: number) {
    this.#sec = sec;
    this.seeking = true;
    this.ended = false;
    this.soughtSec.push(sec);
  }

  land(): void {
    // Cleared before the event goes out, so a listener finds the seek finished and may start the
    // next one.
    this.seeking = false;
    this.dispatchEvent(new Event('seeked'));
  }

  end(): void {
    // Sets the time directly, so reaching the end is not recorded as a seek.
    this.#sec = this.duration;
    this.ended = true;
    this.paused = true;
  }

  pause(): void {
    this.paused = true;
  }

  async play(): Promise<void> {
    this.paused = false;
  }
}

function pretendPlayer(): { player: PretendPlayer; sync: MediaSync } {
  const player = new PretendPlayer();
  return { player, sync: new MediaSync(player as unknown as HTMLMediaElement) };
}

test('scrubbing runs one seek at a time and ends on the last asked moment', () => {
  const { player, sync } = pretendPlayer();
  for (const sec of [1, 2, 3, 4]) sync.park(sec);
  // The first place is sought at once; 2, 3 and 4 come in while that seek runs, and just the last
  // is kept. Landing starts the seek to 4, and after that neither a second landing nor asking for
  // 4 again may cause another.
  expect(player.soughtSec).toEqual([1]);
  player.land();
  player.land();
  sync.park(4);
  expect(player.soughtSec).toEqual([1, 4]);
});

test('a player that is shorter than its file was measured stands on its end', () => {
  const { player, sync } = pretendPlayer();
  sync.park(10.03);
  expect(player.soughtSec).toEqual([10]);
});

test('a player that reached its end is not started again until it has gone back', () => {
  const { player, sync } = pretendPlayer();
  player.end();
  sync.follow(9.98, 1);
  sync.follow(10, 1);
  // No seek and no start: playing an ended media element would begin again at its start.
  expect([player.paused, player.soughtSec]).toEqual([true, []]);

  sync.follow(5, 1);
  // The seek back has begun but not landed, so the player still rests.
  expect([player.paused, player.soughtSec.length]).toEqual([true, 1]);
  player.land();
  sync.follow(player.currentTime, 1);
  expect(player.paused).toBe(false);
});

test('a player that is ahead waits until the playhead comes by', () => {
  const { player, sync } = pretendPlayer();
  // Puts the player at 2 s without MediaSync; landing then ends that seek.
  player.currentTime = 2;
  player.land();
  sync.follow(1.9, 1);
  expect(player.paused).toBe(true);
  sync.follow(2, 1);
  expect([player.paused, player.playbackRate]).toEqual([false, 1]);
});

test('a player that starts late stays within its clip', () => {
  const { player, sync } = pretendPlayer();
  const clip = { fromSec: 2, toSec: 3 };
  // Elsewhere in the file it goes to its clip, however little is left of that.
  sync.follow(2.95, 1, clip);
  // The player stands at 0, outside the clip, so it seeks although just 0.05 s of the clip are
  // left.
  expect(player.soughtSec).toEqual([2.95]);
  player.currentTime = 2;
  player.land();
  // A second jump would get there when the clip is over.
  sync.follow(2.98, 1, clip);
  // It is 0.98 s behind, which would otherwise be far enough for a jump, but the clip ends in 0.02
  // s. So it hurries at the highest rate instead. The 2 in the list is the test's own.
  expect([player.soughtSec, player.paused, player.playbackRate]).toEqual([[2.95, 2], false, 1.2]);
});

test('a player that starts late at double speed hurries until it is in step', () => {
  const { player, sync } = pretendPlayer();
  player.currentTime = 2;
  player.land();
  // The player stays at 2 s, so it is behind by 0.03 and 0.01 s, then level, then ahead by 0.01 s.
  // It hurries even for the 0.01 s until it has once been in step; after that a small drift is
  // left alone.
  const rates = [2.03, 2.01, 2, 1.99].map((sec) => {
    sync.follow(sec, 2);
    return player.playbackRate;
  });
  expect(rates).toEqual([2.4, 2.4, 2, 2]);
});

test('a small jump while playing takes one seek, and a drag of the playhead one when the hand rests', async () => {
  const edit = newEditor();
  const photo = edit.insert('photo', 1);
  const film = edit.insert('film', 10);
  edit.playhead(1);
  const { player, sync } = pretendPlayer();
  // Each change in the store asks the player to follow, so a moved playhead and the running clock
  // reach it the same way.
  edit.store.subscribe(() => sync.follow(edit.store.playheadSec - edit.clip(film).timelineStartSec, 1));
  const seeksAfter = async (ms: number) => {
    await edit.pass(ms);
    // Lets a running seek land after each wait, and counts all seeks so far, not those of this
    // wait.
    if (player.seeking) player.land();
    return player.soughtSec.length;
  };
  edit.clock.play();
  // However late the player is: nobody has moved the playhead.
  expect(await seeksAfter(300)).toBe(0);
  // A ripple delete takes the playhead along with its picture.
  edit.store.deleteClipIds([photo], true);
  expect([edit.store.playheadSec < 1, await seeksAfter(20)]).toEqual([true, 0]);
  edit.playhead(0.6);
  // The jump is answered within 20 ms, and the 200 ms after it bring no second seek.
  expect([await seeksAfter(20), await seeksAfter(200)]).toEqual([1, 1]);

  edit.playhead(0.2);
  expect(await seeksAfter(20)).toBe(2);
  for (const sec of [0.3, 0.4, 0.5, 0.6]) {
    edit.playhead(sec);
    // The first move of the drag has already led to a seek; moves that follow 20 ms apart must not
    // add any.
    expect(await seeksAfter(20)).toBe(2);
  }
  // Once the playhead has rested, one seek goes to where it was left, and a further wait adds
  // none. The two waits run one after the other, as each is awaited in turn.
  expect([await seeksAfter(200), await seeksAfter(200)]).toEqual([3, 3]);
});
