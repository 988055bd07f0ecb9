import { dayjs, type Dayjs } from '@core/utilities/dates';

/** The day as the store's culture writes it, which is also how report queries name it. */
export function shortDate(date: Dayjs): string {
  return date.locale(dayjs.locale()).format('L');
}
