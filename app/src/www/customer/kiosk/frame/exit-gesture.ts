export const EXIT_TAPS = 10;
const WITHIN_MS = 3000;

export function isBlankTap({ target }: Event): boolean {
  return !(target instanceof Element && target.closest('button, input, textarea'));
}

/** Counts the blank taps by which the staff ask to leave the kiosk. */
export class ExitGesture {
  #clickTimestamps: number[] = [];

  /** The taps of the last three seconds, with this one. */
  count(time: number): number {
    this.#clickTimestamps = [...this.#clickTimestamps.filter((earlier) => time - earlier <= WITHIN_MS), time];
    return this.#clickTimestamps.length;
  }
}
