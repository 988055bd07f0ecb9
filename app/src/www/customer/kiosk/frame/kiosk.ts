/*
 * Frames the kiosk's pages and steers them by the taps and by the current address. Clicks restart
 * the idle timer, and blank taps feed the exit gesture, which ends in KioskMode. The address tells
 * whether the kiosk is closed or serving someone, and with that which notice is shown and whether
 * a time-out leads back to the menu. KioskService and KioskMode are provided here, so their state
 * lasts only as long as this frame.
 */
import { Component, computed, DestroyRef, DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { BackSteps } from '@core/routing/back-steps';
import { AuthProvider } from '@core/session/auth-provider';
import { KioskWindow } from '@core/session/kiosk-window';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';
import { filter, fromEvent, interval, map, switchMap } from 'rxjs';
import { KioskService } from '../kiosk-service';
import { CountDown } from './count-down';
import { EXIT_TAPS, ExitGesture, isBlankTap } from './exit-gesture';
import { ExitPin } from './exit-pin';
import { KioskMode } from './kiosk-mode';
import { StartCard } from './start-card';

const OPEN_AGAIN_MS = 30_000;

/** The frame of the kiosk's pages. It watches every tap, for the idle time-out and for the exit gesture. */
@Component({
  selector: 'kiosk',
  imports: [CountDown, ExitPin, KIT, RouterOutlet, StartCard],
  providers: [KioskService, KioskMode],
  templateUrl: './kiosk.html',
  styleUrl: './kiosk.scss',
  host: { class: 'page' },
})
export class Kiosk {
  protected readonly kioskService = inject(KioskService);
  protected readonly mode = inject(KioskMode);
  protected readonly state = inject(StateProvider);
  readonly #auth = inject(AuthProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #window = inject(KioskWindow);
  readonly #gesture = new ExitGesture();

  /**
   * The initial value covers the first second, before the interval has emitted.
   */
  readonly #now = toSignal(interval(1000).pipe(map(() => dayjs())), { initialValue: dayjs() });
  protected readonly hour = computed(() => this.#now().format('hh:mm A'));
  protected readonly date = computed(() => this.#now().format('LL'));
  protected readonly shop = computed(() => this.state.Company?.Name ?? this.#window.note.shop);

  /**
   * Only finished navigations arrive here, with the address after redirects. Until the first one
   * the kiosk's own address stands in, so the frame does not start out as closed.
   */
  readonly #currentUrl = toSignal(
    this.#router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map(({ urlAfterRedirects }) => urlAfterRedirects),
    ),
    { initialValue: this.kioskService.addressOf() },
  );
  /** It stands in the place of the log-in page then. */
  readonly #isClosed = computed(() => !this.#currentUrl().startsWith(this.kioskService.addressOf()));
  readonly #isServing = computed(() => this.kioskService.isServing(this.#currentUrl()));
  /**
   * The order decides which notice wins: with the staff there is none, and a kiosk that is both
   * closed and offline says that it is closed.
   */
  protected readonly outOfService = computed(() => {
    if (this.state.isWithStaff) return '';
    if (this.#isClosed()) return 'Sorry, this kiosk is closed.';
    return this.#connection.IsOnline ? '' : 'Sorry, we have no connection at the moment.';
  });
  /**
   * Taps restart the timer on every page, so its progress alone is not enough. The same condition
   * filters timeUp below, and the count-down thus shows only where its end leads home.
   */
  protected readonly isCountingDown = computed(() => this.#isServing() && this.kioskService.idle.timeoutValue() > 0);

  constructor() {
    const { idle } = this.kioskService;
    const page = inject(DOCUMENT);
    // Capturing at the document sees a tap before the handlers of the page's own elements, so none
    // of them can keep it from restarting the idle time by stopping its propagation.
    fromEvent(page, 'click', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((tap) => {
        this.kioskService.restartIdleTime();
        if (!isBlankTap(tap)) this.mode.fillScreen();
      });
    // Of quick taps in one place, not every one becomes a click.
    fromEvent<PointerEvent>(page, 'pointerup', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((tap) => tap.isPrimary && isBlankTap(tap) && this.#countBlankTap(tap));
    // Whoever was served when the line was lost may have left, and the next customer is to find the menu.
    toObservable(computed(() => this.#connection.IsOnline))
      .pipe(
        filter((isOnline) => !isOnline),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.kioskService.restartIdleTime());
    // The signal itself is the filter's predicate, so the address at the moment of the time-out
    // counts.
    idle.timeUp.pipe(filter(this.#isServing), takeUntilDestroyed()).subscribe(() => this.goHome());
    // While closed, this asks every 30 seconds whether the log-in is back, and then opens the
    // menu. An open PIN pad holds that off, so that the page does not change under whoever is
    // typing.
    interval(OPEN_AGAIN_MS)
      .pipe(
        filter(this.#isClosed),
        switchMap(() => this.#auth.checkLogInStatus()),
        filter((isLoggedIn) => isLoggedIn && !this.kioskService.exitPinOpen()),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.goHome());
    const destroyRef = inject(DestroyRef);
    inject(BackSteps).closeFirst({ isOpen: () => !this.state.isWithStaff, close: () => this.goHome() }, destroyRef);
    // The timer keeps its own subscription, which the end of this frame would not cancel by
    // itself.
    destroyRef.onDestroy(() => idle.stop());
  }

  protected goHome(): void {
    this.kioskService.goTo('menu');
  }

  /**
   * Takes the time from the event, so a delay in handling it does not stretch the gaps between
   * taps.
   */
  #countBlankTap({ timeStamp }: Event): void {
    const count = this.#gesture.count(timeStamp);
    this.#log.log(`Blank taps within 3 seconds: ${count}`);
    // Reaching ten does not reset the count, so an eleventh quick tap calls exitKioskMode again;
    // if the PIN pad is open, that restarts its time-out.
    if (count < EXIT_TAPS) return;
    this.#log.log('Exit sequence detected');
    void this.mode.exitKioskMode();
  }
}
