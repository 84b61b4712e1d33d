// Feedback to the makers: a note, with a screenshot of the window if the user wants one.

export type FeedbackShot =
  | {
      ok: true;
      /** A JPEG. */
      dataUrl: string;
      /** Pixels. */
      width: number;
      height: number;
    }
  | { ok: false; why: string };

export type FeedbackSendResult = { ok: true } | { ok: false; why: string };

/** The longest note, in UTF-16 units. */
export const FEEDBACK_MAX_NOTE = 8000;
