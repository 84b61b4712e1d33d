import type { PublishJob } from '#shared/types/youtube';
import { dialogKey, dialogText, openDialog } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';
import { ports } from '../../state/ports';
import { reviewPublish } from './publishFlow';

/** Offers to go on with an upload that an earlier run has left undone, once other questions have been answered. */
export async function offerUnfinishedUpload(otherQuestions: Promise<void>): Promise<void> {
  // Asked at once: from now on another upload may begin.
  const job = await ports.main.youtubeUnfinished().catch(() => null);
  await otherQuestions;
  if (job) ask(job);
}

function ask(job: PublishJob): void {
  const answer = (act?: () => Promise<unknown>) => () => {
    close();
    act?.().catch(({ message }: Error) => ports.feedback.refuse(null, `Publish: ${message}`));
  };
  const goOnKey = dialogKey(
    'Go On',
    answer(() => reviewPublish(job)),
    'gateway',
  );
  const notNow = answer();
  const close = openDialog({
    role: 'dialog',
    tone: 'plain',
    icon: 'yt-publish',
    title: `Go on with the upload of\n${job.title}?`,
    body: [dialogText('Sorvane closed before the video and all that belongs to it were on YouTube.')],
    keys: [dialogKey('Give Up', answer(ports.main.youtubeGiveUp)), dialogKey('Not Now', notNow), goOnKey],
    defaultKey: goOnKey,
    onKey: (event) => {
      if (event.key !== 'Escape') return;
      swallow(event);
      notNow();
    },
  });
}
