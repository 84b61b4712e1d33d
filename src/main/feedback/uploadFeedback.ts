import { request as requestPlain } from 'node:http';
import { request as requestSecure } from 'node:https';
import { NO_ADDRESS } from '#shared/feedback/feedbackRules';
import type { FeedbackSendResult } from '#shared/types/feedback';
import { buildMultipart, makeBoundary } from './multipartBody';

const FEEDBACK_PATH = '/bug/catcher.php';
const FEEDBACK_TIMEOUT_MS = 30_000;

/** The makers' server; null when this copy of the program was given none. */
export function feedbackHost(): string | null {
  return process.env.VELLOC_FEEDBACK || null;
}

/** Sends a report to the makers. Every failure is an answer. */
export async function uploadFeedback(
  report: string,
  jpg: Uint8Array | null,
  timeoutMs = FEEDBACK_TIMEOUT_MS,
): Promise<FeedbackSendResult> {
  const host = feedbackHost();
  if (host === null) return { ok: false, why: NO_ADDRESS };
  const image = { name: 'image', fileName: 'report.jpg', type: 'image/jpeg' };
  const boundary = makeBoundary();
  const body = buildMultipart(
    [...(jpg ? [{ ...image, content: jpg }] : []), { name: 'report', content: report }],
    boundary,
  );
  try {
    const status = await post(new URL(FEEDBACK_PATH, host), boundary, body, timeoutMs);
    return status >= 200 && status < 300 ? { ok: true } : { ok: false, why: `the server answered ${status}` };
  } catch (error) {
    return { ok: false, why: (error as Error).message };
  }
}

/** Answers the status, once the whole answer has come. Only an idle connection is given up. */
function post(address: URL, boundary: string, body: Buffer, timeoutMs: number): Promise<number> {
  const open = address.protocol === 'http:' ? requestPlain : requestSecure;
  const headers = {
    'Content-Type': `multipart/form-data; boundary=${boundary}`,
    'Content-Length': body.length,
  };
  return new Promise((resolve, reject) => {
    const sent = open(address, { method: 'POST', headers }, (answer) => {
      answer.on('error', reject).on('end', () => resolve(answer.statusCode ?? 0));
      answer.resume();
    });
    sent.setTimeout(timeoutMs, () => sent.destroy(new Error('the server did not answer in time')));
    sent.on('error', reject).end(body);
  });
}
