import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** What the user chooses: a path, several, yes or no; null cancels. */
export type DialogAnswer = string | readonly string[] | boolean | null;

/** Stands in for the system's dialog program: takes the next answer and notes how it was called. */
const ZENITY = `#!/usr/bin/env node
const { readFileSync, writeFileSync } = require('node:fs');
const read = (name) => JSON.parse(readFileSync(__dirname + '/' + name, 'utf8'));
const write = (name, value) => writeFileSync(__dirname + '/' + name, JSON.stringify(value));
const args = process.argv.slice(2);
write('asked.json', [...read('asked.json'), args]);
const [answer, ...rest] = read('answers.json');
if (answer === undefined) {
  console.error('The test holds no answer for this dialog.');
  process.exit(2);
}
write('answers.json', rest);
if (answer === null || answer === false) process.exit(1);
const separator = args.find((arg) => arg.startsWith('--separator='))?.slice(12) ?? '|';
if (answer !== true) console.log([answer].flat().join(separator));
`;

export interface StandInDialogs {
  /** To be put first on the program's search path. */
  readonly folder: string;
  /** Answers for the next dialogs, in their order. */
  answer(...answers: DialogAnswer[]): Promise<void>;
  /** The arguments of every dialog so far: title, filters, start folder. */
  asked(): Promise<string[][]>;
}

export async function standInDialogs(folder: string): Promise<StandInDialogs> {
  const answers = join(folder, 'answers.json');
  const asked = join(folder, 'asked.json');
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'zenity'), ZENITY, { mode: 0o755 });
  await writeFile(answers, '[]');
  await writeFile(asked, '[]');
  return {
    folder,
    answer: async (...more) => {
      const waiting = JSON.parse(await readFile(answers, 'utf8')) as DialogAnswer[];
      await writeFile(answers, JSON.stringify([...waiting, ...more]));
    },
    asked: async () => JSON.parse(await readFile(asked, 'utf8')) as string[][],
  };
}
