import { prompterWords } from '../../capture/prompterScript';
import { recordAssist } from '../../capture/recordSettings';
import type { PlaybackClock } from '../../playback/playbackClock';
import type { ProjectStore } from '../../state/projectStore';
import { PrompterView } from './prompterView';

/** What helps whoever records: it begins with the take and ends with it. */
export interface TakeAssist {
  begin(): void;
  end(): void;
  readonly playsEdit: boolean;
  /** A sentence for the status line, after a blank; may be empty. */
  readonly say: string;
}

const NOTHING: TakeAssist = { begin: () => {}, end: () => {}, playsEdit: false, say: '' };

/** The help that the user has chosen, or why the take can't have it. */
export async function prepareAssist(store: ProjectStore, clock: PlaybackClock): Promise<TakeAssist | string> {
  switch (recordAssist()) {
    case 'none':
      return NOTHING;
    case 'play':
      return {
        begin: () => clock.play(),
        end: () => clock.pause(),
        playsEdit: true,
        say: ' The edit is playing.',
      };
    case 'prompter':
      return preparePrompter(store);
  }
}

async function preparePrompter(store: ProjectStore): Promise<TakeAssist | string> {
  const script = await prompterWords(store);
  if (typeof script === 'string') return script;
  const host = document.getElementById('preview');
  if (!host) return 'the teleprompter has nowhere to show (no preview).';
  let view: PrompterView | null = null;
  return {
    begin() {
      view = new PrompterView(host, script.text);
    },
    end: () => view?.remove(),
    playsEdit: false,
    say: ` Teleprompter: ${script.from}.`,
  };
}
