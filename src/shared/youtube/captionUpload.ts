/** What YouTube is told of a caption track. */
export function captionResource(videoId: string, language: string) {
  return { snippet: { videoId, language, name: 'Sorvane', isDraft: false } };
}

/** A separator that the text does not contain. */
export function pickBoundary(text: string, nowMs = Date.now()): string {
  let boundary = `sorvane-${nowMs.toString(36)}`;
  while (text.includes(boundary)) boundary += 'x';
  return boundary;
}

/** The track's description and its SRT text in one request. */
export function multipartBody(boundary: string, resource: object, srtText: string): string {
  const lines = [
    `--${boundary}`,
    'Content-Type: application/json; charset=UTF-8',
    '',
    JSON.stringify(resource),
    `--${boundary}`,
    'Content-Type: application/octet-stream',
    '',
    srtText,
    `--${boundary}--`,
  ];
  return lines.map((line) => `${line}\r\n`).join('');
}
