const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** In local time: "today 09:05", "yesterday 23:59", "Nov 27 18:12". */
export function recoveryTimeLabel(savedAtMs: number, nowMs: number): string {
  const saved = new Date(savedAtMs);
  const midnight = new Date(nowMs);
  midnight.setHours(0, 0, 0, 0);
  const time = [saved.getHours(), saved.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
  if (savedAtMs >= midnight.getTime()) return `today ${time}`;
  // Where clocks are changed, not every day has 24 hours.
  midnight.setDate(midnight.getDate() - 1);
  if (savedAtMs >= midnight.getTime()) return `yesterday ${time}`;
  return `${MONTHS[saved.getMonth()]} ${saved.getDate()} ${time}`;
}
