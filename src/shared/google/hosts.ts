/** Where Google's services are, as it publishes them. */
export const GOOGLE_HOSTS = {
  /** The user signs in here with the browser. */
  accounts: 'accounts.google.com',
  tokens: 'oauth2.googleapis.com',
  youtubeApi: 'www.googleapis.com',
  models: 'generativelanguage.googleapis.com',
  studio: 'studio.youtube.com',
  youtube: 'www.youtube.com',
} as const;
