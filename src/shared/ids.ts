/** The clock and the random digits keep ids apart, also between documents. */
export function newId(prefix: string): string {
  const random = Math.floor(Math.random() * 36 ** 6);
  return `${prefix}_${Date.now().toString(36)}${random.toString(36).padStart(6, '0')}`;
}
