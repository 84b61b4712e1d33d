import { copyPlan, type MediaFacts } from '#shared/media/playability';
import { findCopy } from '../files/copyFolder';
import { SharedJobs } from '../files/fileCache';
import { anewIfReplaced } from '../files/replaced';
import { factsOf, hasSoundGap } from './facts';
import { copyPathOf, writeCopy } from './writeCopy';

/**
 * The sound of films in files of its own, kept in a folder. In a film it lies scattered among pictures of hundreds of
 * times its size, which a player has to read as well before anything is heard.
 */
export class FilmSounds {
  readonly #folder: string;
  readonly #jobs = new SharedJobs<string>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** For whoever can also read the film: nothing for other files, and where no copy can be made. */
  async find(path: string): Promise<string | undefined> {
    const { video, audio } = (await factsOf(path)).facts;
    return video && audio ? await this.get(path).catch(() => undefined) : undefined;
  }

  /** Answers the path of a file that the player reads, with the film's time line. */
  get(path: string): Promise<string> {
    return anewIfReplaced(() => this.#make(path));
  }

  async #make(path: string): Promise<string> {
    const found = await factsOf(path);
    const { video: _pictures, ...heard } = found.facts;
    if (!heard.audio) throw new Error(`${path} has no sound.`);
    const sound: MediaFacts = (await hasSoundGap(path)) ? { ...heard, fault: 'gaps in its sound' } : heard;
    const plan = copyPlan(sound);
    const inFilm = { ...found, facts: sound, movie: undefined };
    const copyPath = await copyPathOf(this.#folder, path, inFilm, plan);
    return await this.#jobs.run(copyPath, async () => {
      if (!(await findCopy(copyPath))) await writeCopy(inFilm, plan, copyPath, { urgency: 'soon' });
      return copyPath;
    });
  }
}
