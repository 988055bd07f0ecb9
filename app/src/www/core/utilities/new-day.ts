import { defer, filter, interval, map, type Observable } from 'rxjs';
import { dayjs, type Dayjs } from './dates';

const CHECK_MS = 30_000;

/** Gives each day once it is over in the shop. A device may have slept through midnight. */
export const endedDays: Observable<Dayjs> = defer(() => {
  let today = dayjs().startOf('day');
  return interval(CHECK_MS).pipe(
    filter(() => !dayjs().isSame(today, 'day')),
    map(() => {
      const ended = today;
      today = dayjs().startOf('day');
      return ended;
    }),
  );
});
