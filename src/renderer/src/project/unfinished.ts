/** Answers whether the work may be left: it is done, or the user let it go. */
type Check = () => Promise<boolean>;

const checks = new Set<Check>();

/** For work that is in no project yet, such as lines on an open page. Answers how to take the check back. */
export function askBeforeLeaving(check: Check): () => void {
  checks.add(check);
  return () => checks.delete(check);
}

export async function mayLeaveUnfinished(): Promise<boolean> {
  for (const check of [...checks]) if (!(await check())) return false;
  return true;
}
