import { GOOGLE_HOSTS } from '#shared/google/hosts';

/** The address of a service of Google's. `VELLOC_GOOGLE` names one server that stands in for them all. */
export function googleAddress(host: keyof typeof GOOGLE_HOSTS, path: string): string {
  return (process.env.VELLOC_GOOGLE || `https://${GOOGLE_HOSTS[host]}`) + path;
}
