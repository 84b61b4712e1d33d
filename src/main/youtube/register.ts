/*
 * Connects the window's requests to one account, one kept upload and one publisher, which live as
 * long as the program's registration. The publisher and the handlers share the same kept upload,
 * so what a publish leaves undone is what the unfinished request finds. Progress goes back to the
 * caller that asked for the publish.
 */
import { GOOGLE_HOSTS } from '#shared/google/hosts';
import { parseClientJson } from '#shared/youtube/oauthSetup';
import { endWithWindow, finishBeforeEnd } from '../closing';
import { readTextFile } from '../files/textFile';
import type { Program } from '../program';
import { YouTubeAccount } from './account';
import { KeptUpload } from './keptUpload';
import { Publisher } from './publisher';
import { readPublishFiles } from './publishFiles';

const CLIENT_FILE = {
  title: 'Load the OAuth client file',
  filters: [{ name: 'OAuth client JSON', extensions: ['json'] }],
};

export function registerYouTubeIpc({ bridge, desktop, dataFolder, sealer }: Program): void {
  const account = new YouTubeAccount(dataFolder, sealer, desktop.openAddress);
  const kept = new KeptUpload(dataFolder, sealer);
  const publisher = new Publisher(account, kept);

  // An interrupt and not a cancel: the upload keeps its job and can be offered at the next start.
  endWithWindow(() => publisher.interrupt());

  bridge.install({
    youtubeState: () => account.state(),
    youtubeLoadClient: async ({ window }) => {
      const path = await desktop.dialogs.openFile(CLIENT_FILE, window);
      // Without a chosen file the saved client stays as it was.
      if (path === null) return null;
      await account.saveClient(parseClientJson(await readTextFile(path)));
      return account.state();
    },
    youtubeCheck: () => account.check(),
    youtubeSignIn: async () => ((await account.signIn()) ? account.state() : null),
    youtubeSignOut: async () => {
      await account.signOut();
      return account.state();
    },
    youtubeFiles: (_caller, ...video) => readPublishFiles(...video),
    youtubePublish: (caller, job) =>
      finishBeforeEnd(publisher.publish(job, (progress) => caller.push('onYouTubeProgress', progress))),
    youtubeUnfinished: () => kept.offered(),
    youtubeGiveUp: () => kept.offerNoMore(),
    youtubeCancel: () => publisher.cancel(),
    youtubeOpen: async (_caller, url) => {
      // The closing slash belongs to the test: without it, a longer host name with the same
      // beginning would match too.
      const places = [GOOGLE_HOSTS.studio, GOOGLE_HOSTS.youtube].map((host) => `https://${host}/`);
      if (places.some((place) => url.startsWith(place))) await desktop.openAddress(url);
    },
  });
}
