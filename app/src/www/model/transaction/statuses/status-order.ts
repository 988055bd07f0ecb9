import { dayjs } from '@core/utilities/dates';
import type { ConfigType } from 'dayjs';

export interface DatedStatus {
  Status?: number;
  StatusDateTime: ConfigType;
}

/** Rows this close were written by one action, on clocks that need not agree. */
const TOGETHER_SECONDS = 120;

/** Oldest first; among rows recorded together the higher code counts as later. */
export function compareStatuses(a: DatedStatus, b: DatedStatus): number {
  const seconds = dayjs(a.StatusDateTime).diff(b.StatusDateTime, 'second');
  return Math.abs(seconds) < TOGETHER_SECONDS ? (a.Status ?? 0) - (b.Status ?? 0) : seconds;
}
