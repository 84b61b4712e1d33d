/** "0:05", "12:30", and from an hour on "1:02:05". */
export function clock(sec: number): string {
  const wholeSec = Math.floor(Math.max(0, sec));
  const hours = Math.floor(wholeSec / 3600);
  // Minutes within the hour: 3725 s are 62 whole minutes, which leaves 2 and gives "1:02:05".
  const minutes = Math.floor(wholeSec / 60) % 60;
  const seconds = String(wholeSec % 60).padStart(2, '0');
  return hours > 0 ? `${hours}:${String(minutes).padStart(2, '0')}:${seconds}` : `${minutes}:${seconds}`;
}
