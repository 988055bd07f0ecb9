/** Gives the milliseconds since now. One of the clocks may stand still while the computer sleeps, and the other be put back. */
export function stopwatch(): () => number {
  const started = clocks();
  return () => Math.max(...clocks().map((time, index) => time - started[index]));
}

/** For what has not happened yet. */
export const NEVER_STARTED = () => Infinity;

function clocks(): number[] {
  return [performance.now(), Date.now()];
}
