import { toQuery, withQuery } from '@core/http/backend-call';
import { ISO_WITH_OFFSET } from '@core/utilities/dates';
import type { CalendarView, EventType } from '../calendar-request';
import type { Period } from './period';

export interface CalendarReply {
  Transactions?: object[];
  Schedules?: object[];
}

export interface Question {
  eventType: EventType;
  view: CalendarView;
  period: Period;
  /** When the calendar is another store's. */
  outsourceStoreId?: string;
}

/** The call that loads a calendar. Only a day of bookings is asked for up to the next midnight. */
export function calendarPath({ eventType, view, period, outsourceStoreId }: Question): string {
  const last = eventType === 'booking' && view === 'day' ? period.end : period.end.subtract(1, 'day').endOf('day');
  const dates = { fromDate: period.start.format(ISO_WITH_OFFSET), toDate: last.format(ISO_WITH_OFFSET) };
  const call = (path: string, more?: object) => withQuery(path, toQuery({ ...dates, ...more }));

  if (eventType === 'booking') return call('TransactionsReport/GetBookingSummary');
  if (eventType === 'due')
    return call('TransactionsReport/GetByDueDate/', outsourceStoreId ? { outsourceStoreId } : {});
  const side = eventType === 'pickup & delivery' ? {} : { isPickup: eventType === 'pickup' };
  return call('Transactions/ByPickupDeliveryDate/', side);
}
