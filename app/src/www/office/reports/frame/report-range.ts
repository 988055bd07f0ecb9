import { signal, type WritableSignal } from '@angular/core';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { DayLimit } from '@shared/dates/day-limit';
import { shortDate } from '@shared/dates/short-date';

export interface Days {
  from: Dayjs;
  to: Dayjs;
}

export const aWeekAgo = () => dayjs().subtract(1, 'week');

/** The days that a report covers. They end today at first, and never start before the role may look. */
export class ReportRange {
  readonly fromDate: WritableSignal<Dayjs>;
  readonly toDate = signal(dayjs());

  readonly #limit = new DayLimit();

  constructor(firstDay = dayjs()) {
    this.fromDate = signal(this.#limit.earliest(firstDay));
  }

  /** From the start of the first day to the end of the last. */
  get whole(): Days {
    return { from: this.fromDate().startOf('day'), to: this.toDate().endOf('day') };
  }

  /** As queries name them. */
  days() {
    return queryDays(this.whole);
  }

  /** The days of a period that the role may see. */
  visible({ from, to }: Days): Days {
    return { from: this.#limit.earliest(from), to };
  }
}

export function queryDays({ from, to }: Days) {
  return { fromDateString: shortDate(from), toDateString: shortDate(to) };
}

/** The days that both have. */
export function overlap(a: Days, b: Days): Days {
  return {
    from: (a.from.isAfter(b.from) ? a : b).from.startOf('day'),
    to: (a.to.isBefore(b.to) ? a : b).to.endOf('day'),
  };
}
