/*
 * Checks the pure rules behind publishing, thumbnails, captions, sign-in and feedback, with no
 * server, and only texts and objects going in and out. One group shapes what is sent: prompts, the
 * resource of the video, and multipart bodies. Another reads what comes back: answers of the
 * models, errors of Google and the address to which the browser returns. The rest turns markers,
 * captions and file names into words for the user. Many cases sit right at a limit of YouTube,
 * where counting one character wrongly would show.
 */
import { expect, test } from 'vitest';
import { buildMultipart } from '#main/feedback/multipartBody';
import { googleError } from '#main/google/readAnswer';
import { editLanguage } from '#shared/captions/editLanguage';
import { cleanNote, noteProblem, reportText } from '#shared/feedback/feedbackRules';
import { readGeminiText } from '#shared/publish/geminiText';
import { markerChapters } from '#shared/publish/markerChapters';
import { publishPrompt } from '#shared/publish/publishPrompt';
import { parsePublishText, publishFiles } from '#shared/publish/publishText';
import { countTags, tagsLine } from '#shared/publish/tagsLine';
import { timedTranscript } from '#shared/publish/timedTranscript';
import { readNanoBananaResponse } from '#shared/thumbnail/imageAnswer';
import { resolveThumbnailAspect, withImageExtension } from '#shared/thumbnail/pictureFile';
import { redactBody } from '#shared/thumbnail/redactBody';
import { buildThumbnailPrompt, transcriptPart } from '#shared/thumbnail/thumbnailPrompt';
import type { MediaAsset } from '#shared/types/project';
import type { PublishJob, PublishOutcome } from '#shared/types/youtube';
import { multipartBody, pickBoundary } from '#shared/youtube/captionUpload';
import { parseClientJson, readCallback } from '#shared/youtube/oauthSetup';
import { defaultTitle, outcomeWords } from '#shared/youtube/publishReview';
import { nextChunkSize } from '#shared/youtube/uploadMath';
import { parseHooks, parseTags, videoResource } from '#shared/youtube/youtubeMeta';
import { aClip, anAsset, aProject } from '../support/documents';

/**
 * The name is left out entirely when there is none, instead of being set to undefined.
 */
const markers = (...marks: [atSec: number, name?: string][]) =>
  marks.map(([atSec, name], id) => ({ id: String(id), atSec, ...(name && { name }) }));

// Markers are sorted, and "Intro" is added when the first one lies after 0:00; 0.4 s still counts
// as 0:00. An unnamed chapter takes the number of its marker, not counting the added Intro: 2
// after "Hello", but 1 when it is the first marker. Markers past the end are dropped. The last
// chapter is measured to the end of the video: 45 - 40 = 5 s.
test.each([
  [
    'named markers',
    markers([3725, 'Wrap up'], [30, 'The problem'], [83, 'Setup']),
    3800,
    'Chapters\n0:00 Intro\n0:30 The problem\n1:23 Setup\n1:02:05 Wrap up',
  ],
  [
    'unnamed ones',
    markers([0.4, 'Hello'], [20], [40]),
    60,
    'Chapters\n0:00 Hello\n0:20 Chapter 2\n0:40 Chapter 3',
  ],
  [
    'one after the end',
    markers([20], [40], [90]),
    60,
    'Chapters\n0:00 Intro\n0:20 Chapter 1\n0:40 Chapter 2',
  ],
  ['none', [], 60, null],
  ['too few', markers([30]), 60, 'YouTube needs at least 3 chapters and the markers make 2.'],
  [
    'too short a chapter',
    markers([20], [25]),
    60,
    '"Chapter 1" at 0:20 is only 5 s long; YouTube needs 10 s or more per chapter.',
  ],
  [
    'too short an end',
    markers([20], [40]),
    45,
    '"Chapter 2" at 0:40 is only 5 s long; YouTube needs 10 s or more per chapter.',
  ],
])('chapters from %s', (_, marks, durationSec, expected) => {
  // At most one of the two is set; without markers both are null, because having no chapters is
  // not a problem.
  const { text, problem } = markerChapters(marks, durationSec);
  expect(text ?? problem).toBe(expected);
});

test('the text model reads the captions in order and is asked for chapters only where they make sense', () => {
  const cues = [
    { startSec: 65.4, endSec: 67, text: ' Later ' },
    { startSec: 1, endSec: 2, text: 'First' },
  ];
  expect(timedTranscript(cues)).toBe('[0:01] First\n[1:05] Later');
  expect(publishPrompt('a.mp4', 400)).toContain('add a "Chapters" list');
  expect(publishPrompt('a.mp4', 60)).toContain('Do not add chapters (the video is short).');
  // The third argument says that chapters from markers will be added, so the model must not write
  // a second list.
  expect(publishPrompt('a.mp4', 400, true)).toContain('the editor adds its own list after');
});

test('the words of an answer become the files beside the video', () => {
  // The JSON is split over two parts and wrapped in a code fence, and a thought comes before it.
  // The parts must be joined without the thought before they can be parsed.
  const parts = [
    { text: 'Let me think', thought: true },
    { text: '```json\n{"youtube":" Hi ","facebook":"F",' },
  ];
  // List numbers, dashes and quotation marks go, but the 3 of "3.5 million" belongs to the
  // sentence. The number 7 and the blank entry are dropped.
  const hooks = ['1. "Ten robots"', '- Paint', '3.5 million views', 7, ' '];
  // A comma inside a tag would split it in the file, so it is removed. "Gear" repeats "gear", as
  // case does not count.
  parts.push({ text: `"hooks":${JSON.stringify(hooks)},"tags":["#gear","Gear","paint, models"]}\n\`\`\`` });
  const { text } = readGeminiText({ candidates: [{ content: { parts } }] });
  expect(publishFiles(parsePublishText(text))).toEqual({
    youtube: 'Hi\n',
    facebook: 'F\n',
    hooks: 'Ten robots\nPaint\n3.5 million views\n',
    tags: 'gear,paint models\n',
  });
  expect(() => parsePublishText('{"facebook":""}')).toThrow('left out the summaries');
  expect(() => parsePublishText('Sure!')).toThrow('expected form');
});

test('as many tags are taken as YouTube lets in, which counts quotation marks around phrases', () => {
  const phrases = Array.from({ length: 25 }, (_, index) => `paint robot ${String(index).padStart(6, '0')}`);
  const taken = tagsLine(phrases).split(',');
  // A phrase has 18 characters, 20 with quotation marks. 23 of them and 22 commas make 482; a 24th
  // would make 503, past the limit of 500. All 25 would count 500 + 24 = 524.
  expect([taken.length, countTags(taken), countTags(phrases)]).toEqual([23, 22 + 23 * 20, 524]);
  // "Foo-Baz" has no space and counts 7 without quotation marks. "Foo Baz" counts 7 + 2, the comma
  // 1, and the repeated and empty tags nothing.
  expect(countTags(['Foo-Baz', ' #Foo Baz', 'foo baz', ''])).toBe(7 + 1 + 9);
});

// The most telling reason is taken first: the message of an error, then its status, then why the
// model stopped.
test.each([
  [null, 'The answer was not JSON.'],
  [{ error: { message: 'Quota exceeded.' } }, 'Quota exceeded.'],
  [{ error: { status: 'INTERNAL' } }, 'INTERNAL'],
  [{ candidates: [{ finishReason: 'SAFETY' }] }, 'No words came back (it stopped: SAFETY).'],
])('an answer without words says why: %j', (body, error) => {
  expect(readGeminiText(body).error).toBe(error);
});

test('the last picture of an answer is taken, in every form that it comes in', () => {
  // A draft is marked as a thought and must not be taken for the finished picture, though it comes
  // first.
  const draft = { thought: true, inlineData: { mimeType: 'image/png', data: 'DRAFT' } };
  const done = { inlineData: { mimeType: 'image/jpeg', data: 'DONE' } };
  const generated = { candidates: [{ content: { parts: [{ text: 'Here \n you are.' }, draft, done] } }] };
  expect(readNanoBananaResponse(generated)).toEqual({
    picture: { mimeType: 'image/jpeg', base64: 'DONE' },
    words: 'Here you are.',
    error: null,
  });
  // A second form of answer, with steps in place of candidates and mime_type in place of mimeType.
  const steps = { steps: [{ content: [{ type: 'image', data: 'DONE', mime_type: 'image/webp' }] }] };
  expect(readNanoBananaResponse(steps).picture).toEqual({ mimeType: 'image/webp', base64: 'DONE' });
  const blocked = { promptFeedback: { blockReason: 'SAFETY' } };
  expect(readNanoBananaResponse(blocked).error).toBe('The request was blocked (SAFETY).');
  // The model stopped normally and only talked. That is no error here; the caller gets its words
  // to explain the lacking picture.
  const talk = { candidates: [{ finishReason: 'STOP', content: { parts: [{ text: 'No.' }] } }] };
  expect(readNanoBananaResponse(talk)).toEqual({ picture: null, words: 'No.', error: null });
});

test('the image model gets the shape, the direction and both ends of a long transcript', () => {
  // The notes are trimmed and stand last. Blank notes leave out the whole DIRECTION part, as the
  // tall prompt shows.
  const wide = buildThumbnailPrompt('16:9', 3, '  Big robot  ');
  expect(wide).toMatch(/16:9 landscape.*3 reference images .*168 x 94.*\(follow this first\): Big robot$/s);
  const tall = buildThumbnailPrompt('9:16', 1, ' ');
  expect(tall).toMatch(/9:16 portrait.*1 reference image of.*108 x 192/s);
  expect(tall).not.toContain('DIRECTION');
  // About 120,000 characters are cut to some 60,000 by taking out the middle, so that both the
  // opening and the ending of the video reach the model.
  const long = transcriptPart(`START${'a'.repeat(60_000)}MIDDLE${'b'.repeat(60_000)}END`);
  expect(long).toMatch(/START.*\n\.\.\.\n.*END$/s);
  expect([long.includes('MIDDLE'), long.length < 60_100]).toEqual([false, true]);
  // "match" follows the shape of the canvas, while a named shape wins over it.
  expect(['match', '16:9'].map((choice) => resolveThumbnailAspect(choice, { width: 9, height: 16 }))).toEqual(
    ['9:16', '16:9'],
  );
  // Only the last ending is replaced; the dots in the folder and inside the name stay.
  expect(withImageExtension('/a.b/Movie.thumbnail.png', 'image/jpeg')).toBe('/a.b/Movie.thumbnail.jpg');
});

test('the log shows an answer whole but for its pictures', () => {
  const words = 'many words '.repeat(200);
  // 4096 characters of base64 hold 4096 x 3 / 4 = 3072 bytes, shown as 3 KB. The longer run of
  // ordinary words stays whole, because length alone does not make it a picture.
  const shown = redactBody(JSON.stringify({ data: 'A'.repeat(4096), words }));
  expect(JSON.parse(shown)).toEqual({ data: '<3 KB of base64 data>', words });
  expect([redactBody(' '), redactBody('<html>')]).toEqual(['(empty answer)', '<html>']);
  // Text that is not JSON is cut after 40,000 characters, and the rest is counted: 40,040 - 40,000
  // = 40.
  expect(redactBody('x'.repeat(40_040))).toMatch(/^x{40000}\n\.\.\. \(40 more characters not shown\)$/);
});

test('YouTube is told only what it takes, and the video stays private', () => {
  const job = {
    videoPath: '',
    categoryId: '22',
    madeForKids: true,
    tags: ['paint', '#mecha', 'Paint'],
    thumbnailPath: null,
    captionsPath: null,
    captionsLanguage: 'en',
  };
  const resource = (changes: Partial<PublishJob>) =>
    videoResource({ ...job, title: 'My <best> \n take', description: 'é'.repeat(3000), ...changes });
  const { snippet, status } = resource({});
  expect(snippet).toMatchObject({ title: 'My (best) take', tags: ['paint', 'mecha'], categoryId: '22' });
  // The description is limited in bytes, not letters: each é takes two, so 3000 of them are cut to
  // 2500.
  expect(new TextEncoder().encode(snippet.description)).toHaveLength(5000);
  expect(status).toEqual({ privacyStatus: 'private', selfDeclaredMadeForKids: true, embeddable: true });
  // The title is limited in characters, and spreading counts an emoji as one where length would
  // count two.
  expect([...resource({ title: '🤖'.repeat(150) }).snippet.title]).toHaveLength(100);

  // What is too long ends with a whole letter.
  const long = resource({ title: `${'x'.repeat(98)}👩‍🍳!`, description: `${'x'.repeat(4998)}e\u0301` });
  expect(long.snippet).toMatchObject({ title: 'x'.repeat(98), description: 'x'.repeat(4998) });
});

test('the review begins with what lies beside the video', () => {
  expect(parseHooks('One\r\n\n Two \nThree')).toEqual(['One', 'Two', 'Three']);
  // Tags may be parted by the Chinese, Japanese and Arabic commas as well as by the Latin one.
  expect(parseTags('料理、旅行，ロボット, طبخ، سفر')).toEqual(['料理', '旅行', 'ロボット', 'طبخ', 'سفر']);
  // The first hook has 120 characters, more than a title may have, so the next one is taken.
  // Without hooks the file name serves, freed from its folder, its ending and its joining signs.
  expect(defaultTitle(['x'.repeat(120), 'Short one'], 'a.mp4')).toBe('Short one');
  expect(defaultTitle([], 'C:\\v\\my_talk-2.mp4')).toBe('my talk 2');
  const outcome: PublishOutcome = { status: 'done', videoId: 'a', studioUrl: 'b', notes: ['Thumb failed.'] };
  expect(outcomeWords(outcome, 'Me')).toBe(
    'Uploaded as Private on Me. Check it and make it public in YouTube Studio. Thumb failed.',
  );
  // Without a video id nothing has reached YouTube, so the user is not sent to look for it there.
  expect(outcomeWords({ ...outcome, status: 'canceled', videoId: null }, '')).toBe(
    'Cancelled. Nothing was uploaded.',
  );
});

test('captions go up unchanged, parted by what they do not contain', () => {
  // The text already contains the first choice of boundary, which would end the part too early, so
  // the boundary grows until it is not found.
  expect(pickBoundary('a sorvane-1 b', 1)).toBe('sorvane-1x');
  expect(multipartBody('B', { a: 1 }, '1\r\nHi')).toBe(
    '--B\r\nContent-Type: application/json; charset=UTF-8\r\n\r\n{"a":1}\r\n' +
      '--B\r\nContent-Type: application/octet-stream\r\n\r\n1\r\nHi\r\n--B--\r\n',
  );
});

test('no piece of an upload takes minutes, however slow the line', () => {
  const [unit, mb] = [256 * 1024, 1024 ** 2];
  // 1 MB in 47 s leads to the smallest piece, 256 KB, since Google takes pieces only in multiples
  // of that. 1 MB in 5 s leads to 4 MB, which is 20 s at the same pace. A time of zero must not
  // divide, and gives the upper limit of 8 MB.
  expect([nextChunkSize(mb, 47), nextChunkSize(mb, 5), nextChunkSize(mb, 0)]).toEqual([unit, 4 * mb, 8 * mb]);
});

test('captions go up in the language that most of them are in, which is English when nobody has told it', () => {
  const said = (id: string, text: string, captionsLanguage?: string) =>
    anAsset({
      id,
      captions: [{ startSec: 0, endSec: 1, text }],
      ...(captionsLanguage && { captionsLanguage }),
    });
  const languageOf = (...assets: MediaAsset[]) => {
    const clips = assets.map(({ id }, at) => aClip({ assetId: id, trackId: 'a1', timelineStartSec: 4 * at }));
    return editLanguage({ ...aProject(clips), assets });
  };
  const [german, english] = [said('a', 'Zehn Roboter', 'de'), said('b', 'Ten', 'en')];
  const untold = said('c', 'Somebody says something');
  // The captions all last one second, so the amount of text decides: "Zehn Roboter" outweighs
  // "Ten" whichever clip comes first. Captions without a language count as English, and so does an
  // edit without captions.
  expect([languageOf(english, german), languageOf(untold, german), languageOf()]).toEqual(['de', 'en', 'en']);
});

// Valid JSON is not enough: null and an empty secret are refused too. A client of the web kind
// gets its own message, since the user has picked the wrong type in Google's console.
test.each([
  ['nope', /not JSON/],
  ['null', /No Desktop app client/],
  ['{"web":{"client_id":"a"},"installed":{}}', /"Web application" client/],
  ['{"installed":{"client_id":"a","client_secret":""}}', /No Desktop app client/],
])('a client file is refused with what to do: %s', (text, message) => {
  expect(() => parseClientJson(text)).toThrow(message);
});

// A null means that the request does not belong to this sign-in and the wait goes on. The state is
// compared before anything else, so the words of a stranger are not shown. A broken escape such as
// %zz stays as it is instead of throwing.
test.each([
  ['/?code=a%2Fb&state=s', { ok: true, code: 'a/b' }],
  ['/?code=a&state=other', null],
  ['/', null],
  ['/?error=Call+this+number&state=other', null],
  ['/?state=s', { ok: false, why: 'Google sent no sign-in code.' }],
  ['/?error=access_denied&state=s', { ok: false, why: 'Sign-in was cancelled in the browser.' }],
  ['/?error=bad%zz&state=s', { ok: false, why: 'Google said: bad%zz' }],
])('the browser comes back with %s', (path, expected) => {
  expect(readCallback(path, 's')).toEqual(expected);
});

// Google reports errors in several forms: an object with reasons, a bare code with a description,
// or a page that is not JSON. Markup is removed, as the line is shown as plain text.
test.each([
  [
    403,
    { error: { message: 'Over your <a href="/quota">quota</a>.', errors: [{ reason: 'quotaExceeded' }] } },
    '403 quotaExceeded: Over your quota.',
  ],
  [400, { error: 'invalid_grant', error_description: 'Bad Request' }, '400 invalid_grant: Bad Request'],
  [502, { raw: '<html>' }, '502 <html>'],
  [500, {}, '500 no details'],
])('a refusal of Google in one line: %d %j', (status, body, line) => {
  expect(googleError(status, body)).toBe(line);
});

test('feedback holds the note, the version and the system, and no more', () => {
  // Line ends become \n and the outer blanks go. A note of nothing but blanks must give a problem,
  // so that no empty report is sent.
  expect([cleanNote('  hi\r\nthere\r\n '), noteProblem(' \r\n ') !== '']).toEqual(['hi\nthere', true]);
  const meta = { version: '0.1.0', build: '2026-12-05_1302', platform: 'win32', arch: 'x64' };
  const report = reportText('  The scrubber jumps  ', meta);
  expect(report).toBe(
    'App: Sorvane\nVersion: 0.1.0 (build 2026-12-05_1302)\nOS: win32 x64\n----\nThe scrubber jumps\n',
  );
  const image = {
    name: 'image',
    fileName: 'report.jpg',
    type: 'image/jpeg',
    content: Buffer.from('ffd8ffd9', 'hex'),
  };
  const body = buildMultipart([image, { name: 'report', content: 'hello' }], 'BOUND');
  // latin1 turns each byte into exactly one character, so the picture's bytes can be compared
  // inside a string; UTF-8 would replace them. Only the part with a file name carries its own
  // content type.
  expect(body.toString('latin1')).toBe(
    '--BOUND\r\nContent-Disposition: form-data; name="image"; filename="report.jpg"\r\nContent-Type: image/jpeg\r\n\r\n' +
      '\xff\xd8\xff\xd9\r\n--BOUND\r\nContent-Disposition: form-data; name="report"\r\n\r\nhello\r\n--BOUND--\r\n',
  );
});
