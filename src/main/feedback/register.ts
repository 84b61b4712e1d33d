/*
 * Answers the feedback requests that come over the bridge: whether there is a server, taking a
 * picture of the window, sending a note and discarding the picture. The JPEG is held here between
 * calls; the caller gets a data URL of it and later says only whether to send it along.
 */
import type { DesktopWindow } from '#desktop/host/types';
import { cleanNote, noteProblem, reportText } from '#shared/feedback/feedbackRules';
import type { FeedbackShot } from '#shared/types/feedback';
import { jpegSize } from '../media/jpegSize';
import type { Program } from '../program';
import { programVersion } from '../version';
import { feedbackHost, uploadFeedback } from './uploadFeedback';

const FEEDBACK_JPEG_QUALITY = 75;

export function registerFeedbackIpc({ bridge, buildStamp: build }: Program): void {
  /** The picture of the window, until it is sent or thrown away. */
  let heldShot: Uint8Array | null = null;

  async function takeShot(window: DesktopWindow): Promise<FeedbackShot> {
    // Dropped before the capture, so that after a failed one no older picture can go out with the
    // next report.
    heldShot = null;
    try {
      const jpg = Buffer.from(await window.capture(FEEDBACK_JPEG_QUALITY));
      const size = jpegSize(jpg);
      if (!size) return { ok: false, why: 'The screenshot came back empty.' };
      heldShot = jpg;
      return { ok: true, dataUrl: `data:image/jpeg;base64,${jpg.toString('base64')}`, ...size };
    } catch (error) {
      return { ok: false, why: `The screenshot failed: ${(error as Error).message}` };
    }
  }

  bridge.install({
    feedbackHasAddress: () => feedbackHost() !== null,
    feedbackShot: ({ window }) => takeShot(window),
    feedbackSend: async (_caller, rawNote, withShot) => {
      const note = cleanNote(rawNote);
      const problem = noteProblem(note);
      if (problem) return { ok: false, why: problem };
      const { platform, arch } = process;
      const report = reportText(note, { version: programVersion(), build, platform, arch });
      // With no picture held, the note goes alone even if one was asked for.
      const shot = withShot ? heldShot : null;
      const result = await uploadFeedback(report, shot);
      // A failed upload keeps the picture for another try; a successful one drops it, even when
      // the note went without it.
      if (result.ok) heldShot = null;
      return result;
    },
    feedbackDiscard: () => {
      heldShot = null;
    },
  });
}
