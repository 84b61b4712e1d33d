import type { Stats } from 'node:fs';
import { join } from 'node:path';
import { statsInTime } from '#desktop/host/mediaDisks';
import type { PublishJob } from '#shared/types/youtube';
import { videoResource } from '#shared/youtube/youtubeMeta';
import { isAlive, LifeMark } from '../files/lifeMark';
import type { Sealer } from '../secrets/sealer';
import { SecretFile, type Texts } from '../secrets/secretFile';

const MARK = 'youtube-upload';

/** An upload that has begun. */
type Upload = Texts<
  /** The file and what is said of it. */
  | 'what'
  /** Google keeps what it has of the file for days, under this address. Whoever knows it can add to the file. */
  | 'address'
  /** Empty until the video is up. */
  | 'videoId'
  /** As JSON; empty for an upload that the user has stopped. */
  | 'job'
>;

/** The upload that is not done yet, on the disk: it goes on where it was, also in a later run of the program. */
export class KeptUpload {
  readonly #file: SecretFile<keyof Upload>;
  /** Tells other running copies of the program that this one has an upload. */
  readonly #mark = new LifeMark(MARK);
  readonly #markPath: string;

  constructor(dataFolder: string, sealer: Sealer) {
    this.#markPath = join(dataFolder, 'youtube-upload.alive');
    this.#file = new SecretFile(
      join(dataFolder, 'youtube-upload.json'),
      {
        members: ['encrypted', 'what', 'address', 'videoId', 'job'],
        secrets: ['address'],
        required: 'what',
        keepsTheRest: true,
      },
      sealer,
    );
  }

  /** Null when the last upload was another one. */
  async find(what: string): Promise<Upload | null> {
    const upload = await this.#file.read();
    return upload?.what === what ? upload : null;
  }

  async keep(job: PublishJob, upload: Omit<Upload, 'job'>): Promise<void> {
    await this.#quietly(this.#mark.write(this.#markPath));
    await this.#quietly(this.#file.write({ ...upload, job: JSON.stringify(job) }));
  }

  async forget(): Promise<void> {
    await this.#quietly(this.#file.remove());
  }

  /** The upload still goes on when the user asks for the same again. */
  async offerNoMore(): Promise<void> {
    const upload = await this.#file.read();
    if (upload?.job) await this.#quietly(this.#file.write({ ...upload, job: '' }));
  }

  /** What a run that has ended left undone; null when there is nothing, or the video is another one by now. */
  async offered(): Promise<PublishJob | null> {
    const upload = await this.#file.read();
    if (!upload?.job || (await isAlive(this.#markPath, MARK))) return null;
    const job = JSON.parse(upload.job) as PublishJob;
    const found = await statsInTime(job.videoPath);
    return found && found !== 'asleep' && whatOf(job, found) === upload.what ? job : null;
  }

  /** An upload that can't be kept is no worse for it. */
  async #quietly(change: Promise<void>): Promise<void> {
    await change.catch((error: Error) => console.warn('Velloc: could not note the upload:', error.message));
  }
}

export function whatOf(job: PublishJob, { size, mtimeMs }: Pick<Stats, 'size' | 'mtimeMs'>): string {
  return JSON.stringify([job.videoPath, size, mtimeMs, videoResource(job)]);
}
