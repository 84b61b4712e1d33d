/** Where Google's services are, as it publishes them. */
export const GOOGLE_HOSTS = {
  /** The user signs in here with the browser. */
  accounts: 'accounts.google.com',
  tokens: 'oauth2.googleapis.com',
  youtubeApi: 'www.googleapis.com',
  models: 'generativelanguage.googleapis.com',
  /** Users make their key for the models here. */
  keys: 'aistudio.google.com',
  studio: 'studio.youtube.com',
  youtube: 'www.youtube.com',
} as const;

export const KEY_PAGE = `https://${GOOGLE_HOSTS.keys}/apikey`;
