type Headers = Readonly<Record<string, string | readonly string[] | undefined>>;

const THIS_MACHINE = /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/;

/** Web pages send an Origin, and one that has pointed its own name at this machine still names itself as the host. */
export function allowedMcpRequest({ origin, host }: Headers): boolean {
  return !origin && typeof host === 'string' && THIS_MACHINE.test(host.toLowerCase());
}
