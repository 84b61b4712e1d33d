const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** In local time: "today 09:05", "yesterday 23:59", "Nov 27 18:12". */
export function recoveryTimeLabel(savedAtMs: number, nowMs: number): string {
  const saved = new Date(savedAtMs);
  const midnightMs = new Date(nowMs).setHours(0, 0, 0, 0);
  const time = [saved.getHours(), saved.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
  if (savedAtMs >= midnightMs) return `today ${time}`;
  if (savedAtMs >= midnightMs - 24 * 3600 * 1000) return `yesterday ${time}`;
  return `${MONTHS[saved.getMonth()]} ${saved.getDate()} ${time}`;
}
