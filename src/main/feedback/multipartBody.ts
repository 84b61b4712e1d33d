/** One field of a web form. */
export interface FormPart {
  readonly name: string;
  readonly fileName?: string;
  readonly type?: string;
  readonly content: string | Uint8Array;
}

/** The body of a form that is sent with files in it. */
export function buildMultipart(parts: readonly FormPart[], boundary: string): Buffer {
  const pieces = parts.flatMap(({ name, fileName, type, content }) => {
    const file = fileName === undefined ? '' : `; filename="${fileName}"`;
    const head = [
      `--${boundary}`,
      `Content-Disposition: form-data; name="${name}"${file}`,
      ...(type === undefined ? [] : [`Content-Type: ${type}`]),
      '',
      '',
    ];
    return [Buffer.from(head.join('\r\n')), Buffer.from(content), Buffer.from('\r\n')];
  });
  return Buffer.concat([...pieces, Buffer.from(`--${boundary}--\r\n`)]);
}

export function makeBoundary(): string {
  return `----SorvaneFeedback${Date.now().toString(16)}${Math.random().toString(16).slice(2)}`;
}
