import { Component, computed, DestroyRef, DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';
import { filter, fromEvent, interval, map } from 'rxjs';
import { KioskService } from '../kiosk-service';
import { EXIT_TAPS, ExitGesture, isBlankTap } from './exit-gesture';
import { ExitPin } from './exit-pin';
import { IdleTimer } from './idle-timer';
import { KioskMode } from './kiosk-mode';
import { StartCard } from './start-card';

/** The frame of the kiosk's pages. It watches every tap, for the idle time-out and for the exit gesture. */
@Component({
  selector: 'kiosk',
  imports: [ExitPin, KIT, RouterOutlet, StartCard],
  providers: [KioskService, KioskMode],
  templateUrl: './kiosk.html',
  styleUrl: './kiosk.scss',
  host: { class: 'page' },
})
export class Kiosk {
  protected readonly kioskService = inject(KioskService);
  protected readonly mode = inject(KioskMode);
  protected readonly state = inject(StateProvider);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #gesture = new ExitGesture();
  readonly #idle = new IdleTimer(() => !this.kioskService.exitPinOpen());

  readonly #now = toSignal(interval(1000).pipe(map(() => dayjs())), { initialValue: dayjs() });
  protected readonly hour = computed(() => this.#now().format('hh:mm A'));
  protected readonly date = computed(() => this.#now().format('LL'));

  readonly #currentUrl = toSignal(
    this.#router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map(({ urlAfterRedirects }) => urlAfterRedirects),
    ),
  );
  readonly #isMenuPage = computed(() => this.#currentUrl() === this.kioskService.addressOf('menu'));
  readonly #isKioskPage = computed(() => this.#currentUrl() === this.kioskService.addressOf());
  readonly #isServing = computed(() => !this.#isMenuPage() && !this.#isKioskPage());

  protected readonly timeoutValue = computed(() => (this.#isServing() ? this.#idle.timeoutValue() : 0));
  protected readonly timeLeft = computed(() => {
    const seconds = Math.round(10 - this.timeoutValue() / 10);
    return `Timing out in ${seconds} second${seconds === 1 ? '' : 's'}`;
  });

  constructor() {
    fromEvent(inject(DOCUMENT), 'click', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((tap) => {
        this.#restartTimers();
        if (isBlankTap(tap)) this.#countBlankTap(tap);
      });
    this.#idle.timeUp.pipe(filter(this.#isServing), takeUntilDestroyed()).subscribe(() => this.goHome());
    inject(DestroyRef).onDestroy(() => this.#idle.stop());
  }

  protected goHome(): void {
    this.kioskService.goTo('menu');
  }

  #restartTimers(): void {
    if (this.#isServing()) return this.#idle.restart(this.kioskService.settings.timeoutSecs);
    this.#idle.stop();
    this.#log.log('Timers not started as the user is on the menu or home page.');
  }

  #countBlankTap({ timeStamp }: Event): void {
    const count = this.#gesture.count(timeStamp);
    this.#log.log(`Blank taps within 3 seconds: ${count}`);
    if (count < EXIT_TAPS) return;
    this.#log.log('Exit sequence detected');
    this.mode.exitKioskMode();
  }
}
