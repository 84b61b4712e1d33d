// The recogniser and its speech models are fetched when they are first needed.

import type { WhisperModel } from '#shared/types/captions';

/** A file on the net. Only one with this sum is ever used. */
export interface Download {
  readonly url: string;
  readonly sha256: string;
}

export const WHISPER_VERSION = '1.9.2';

const ENGINE: Download = {
  url: `https://github.com/ggml-org/whisper.cpp/releases/download/v${WHISPER_VERSION}/whisper-bin-x64.zip`,
  sha256: '49dcc16de826f20bd53d44f947a1ae49dfa81f86cad67a64d80820cb192d674a',
};

const MODELS_URL = 'https://huggingface.co/ggerganov/whisper.cpp/resolve/main/';
const MODEL_SUMS: Readonly<Record<string, string>> = {
  'base.en': 'a03779c86df3323075f5e796cb2ce5029f00ec8869eee3fdfb897afe36c6d002',
  'small.en': 'c6138d6d58ecc8322097e0f987c32f1be8bb0a18532a3f88f734d1bbf9c41e5d',
  'medium.en': 'cc37e93478338ec7700281a7ac30a10128929eb8f427dda2e865faa8f6da4356',
  'large-v3-turbo': '1fc70f774d38eb169993ac391eea357ef47c88757ef72ee5943879b7e8e2bc69',
};

export function engineDownload(): Download {
  return setting('WHISPER_ENGINE', ENGINE);
}

export function modelFileName({ id }: WhisperModel): string {
  return `ggml-${id}.bin`;
}

export function modelDownload(model: WhisperModel): Download {
  const name = `WHISPER_${model.id.replace(/\W/g, '_').toUpperCase()}`;
  return setting(name, { url: MODELS_URL + modelFileName(model), sha256: MODEL_SUMS[model.id] ?? '' });
}

/** The usual download, unless the environment names another address and the sum of what lies there. */
function setting(name: string, usual: Download): Download {
  const { [`VELLOC_${name}_URL`]: url, [`VELLOC_${name}_SHA256`]: sha256 } = process.env;
  if (!url) return usual;
  if (!sha256) throw new Error(`VELLOC_${name}_URL is not set up: VELLOC_${name}_SHA256 is missing.`);
  return { url, sha256: sha256.toLowerCase() };
}
