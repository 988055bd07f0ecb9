import type { NameValue } from '@core/utilities/name-value';
import type { TimeSlot } from '@model/staff/user-schedule-range';

/** One of those who are free in the slot, each with the same chance. */
export function drawStaff({ AvailableUsers }: TimeSlot): NameValue {
  return AvailableUsers[Math.floor(Math.random() * AvailableUsers.length)];
}
