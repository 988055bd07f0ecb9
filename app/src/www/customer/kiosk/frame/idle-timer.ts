import { signal } from '@angular/core';
import { filter, interval, type Observable, Subject, Subscription, switchMap, take, timer } from 'rxjs';

const DEFAULT_SECS = 50;
const COUNT_DOWN_MS = 10_000;
const STEPS = 100;

/** Tells when the customer has walked away, and counts down the last ten seconds. */
export class IdleTimer {
  readonly #timeUp = new Subject<void>();
  #running = Subscription.EMPTY;

  readonly timeUp: Observable<void> = this.#timeUp;
  /** The count-down's progress, to 100. At 0 none is shown. */
  readonly timeoutValue = signal(0);

  /** Until then the customer is waiting for something, and so uses the kiosk without a touch. */
  busyUntil = 0;

  constructor(private readonly mayCountDown: () => boolean) {}

  restart(timeoutSecs: number | null | undefined): void {
    this.stop();
    const wait = Math.max(0, this.busyUntil - performance.now());
    const timeout = wait + 1000 * (timeoutSecs && timeoutSecs > 0 ? timeoutSecs : DEFAULT_SECS);
    this.#running = timer(timeout).subscribe(() => {
      this.stop();
      this.#timeUp.next();
    });
    const countDown = timer(Math.max(0, timeout - COUNT_DOWN_MS)).pipe(
      filter(this.mayCountDown),
      switchMap(() => interval(COUNT_DOWN_MS / STEPS).pipe(take(STEPS))),
    );
    this.#running.add(countDown.subscribe((step) => this.timeoutValue.set(step + 1)));
  }

  stop(): void {
    this.#running.unsubscribe();
    this.timeoutValue.set(0);
  }
}
