import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';

const NO_DAY_LIMIT = -1;

/** How far back the user's role may look on the page that is open. Make it in a field. */
export class DayLimit {
  readonly #state = inject(StateProvider);
  readonly #router = inject(Router);

  applies(): boolean {
    return this.#days() !== NO_DAY_LIMIT;
  }

  allows(date: Dayjs): boolean {
    return !this.applies() || date.isAfter(dayjs().subtract(this.#days(), 'day'));
  }

  /** The start of that day, or of the first day that may be seen if that is later. */
  earliest(date: Dayjs): Dayjs {
    const day = date.startOf('day');
    return this.allows(day)
      ? day
      : dayjs()
          .startOf('day')
          .subtract(this.#days() - 1, 'day');
  }

  /** Tabs share one date picker, and each has a limit of its own: what reads this is told of every navigation. */
  #days(): number {
    this.#router.lastSuccessfulNavigation();
    return this.#state.currentStoreUser?.getDaysAccess(this.#router.url.split(/[?#;]/)[0]) ?? NO_DAY_LIMIT;
  }
}
