/*
 * Two pure template pipes: one shifts a date by minutes, the other adds up places.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import type { Dayjs } from '@core/utilities/dates';
import { sumOf } from '@model/transaction/line-amounts';

@Pipe({ name: 'dateoffset' })
export class DateOffsetPipe implements PipeTransform {
  transform(date: Dayjs, minutes = 0): Dayjs {
    return date.add(minutes, 'minute');
  }
}

/** The free places of a slot. */
@Pipe({ name: 'capacitytotal' })
export class CapacityTotalPipe implements PipeTransform {
  transform(users: readonly { NumberValue?: number }[]): number {
    // An entry without a NumberValue counts as one place, while 0 stays 0: 3, none and 0 give 4.
    return sumOf(users, ({ NumberValue }) => NumberValue ?? 1);
  }
}
