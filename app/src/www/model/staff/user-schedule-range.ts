/*
 * Models the weekly working hours of staff and adds up their length. A rebuild converts the stored
 * day values into dates and parses the shifts from their JSON text.
 */
import type { Dayjs } from '@core/utilities/dates';
import type { NameValue } from '@core/utilities/name-value';
import { fromUtcDayAnchor } from '@core/utilities/stored-days';
import { Entity } from '../entity';
import { parseList } from '../json-twins';

export interface Shift {
  FromHour: number;
  FromMin: number;
  ToHour: number;
  ToMin: number;
}

/** A free start time for a booking, with the staff who can take it. */
export interface TimeSlot {
  Time: Dayjs;
  AvailableUsers: NameValue[];
}

/** One weekday of a user's weekly schedule. */
export class UserScheduleRange extends Entity {
  override Controller = 'UserScheduleRanges';
  UserScheduleRangeId?: string;
  CompanyId?: string;
  UserId?: string;
  /**
   * The current store at creation is only a default; a source that names a store replaces it.
   */
  StoreId = this.services.stateProvider.Store?.StoreId;
  /** 0 is Sunday. */
  DayOfWeek?: number;
  DayName?: string;
  DayShortName?: string;
  IsWorking = true;
  StartDate?: Dayjs | null;
  EndDate?: Dayjs | null;
  Shifts?: string;
  ShiftsList: Shift[] = [];
  TimeSlots: TimeSlot[] = [];

  protected override rebuild(source: Partial<UserScheduleRange>): void {
    // Taken from the source, so the conversion below works on the stored values and not on what
    // copyFrom made of them.
    const { StartDate, EndDate } = source;
    this.copyFrom(source);
    // Slots from an earlier calculation do not survive a rebuild.
    this.TimeSlots = [];
    this.StartDate = fromUtcDayAnchor(StartDate);
    if (EndDate) this.EndDate = fromUtcDayAnchor(EndDate);
    this.ShiftsList = parseList<Shift>(source.Shifts);
  }
}

/**
 * A shift from 9:00 to 17:30 gives 60 * 8 + 30 - 0 = 510 minutes. Missing schedules or shift lists
 * count as 0.
 */
export function workingMinutes(schedules: readonly { ShiftsList?: readonly Shift[] }[] | undefined): number {
  return (schedules ?? [])
    .flatMap((schedule) => schedule.ShiftsList ?? [])
    .reduce((sum, shift) => sum + 60 * (shift.ToHour - shift.FromHour) + shift.ToMin - shift.FromMin, 0);
}
