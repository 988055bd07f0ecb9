/*
 * Opens the workload card when a due date is picked, if the register asks for it, the till is
 * online and the sale is editable work with a due time. Each card gets its own overlay and
 * injector, and goes when it is replaced, closed, timed out, navigated away from or its owner is
 * destroyed.
 */
import { Overlay, type OverlayRef } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import { inject, Injectable, Injector, type OnDestroy } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import { takeUntil, timer } from 'rxjs';
import { DAILY_SUMMARY_DATA, DailyStatus } from './daily-status';

/** Floats the workload of the due day over the pay page, one card at a time. */
@Injectable()
export class WorkloadOverlay implements OnDestroy {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #injector = inject(Injector);
  readonly #overlay = inject(Overlay);
  readonly #state = inject(StateProvider);
  #dailySummaryRef: OverlayRef | undefined;

  dateClicked(): void {
    const { currentTransaction: sale, currentRegister } = this.#state;
    if (!currentRegister?.DueDateSummaryOnSelection || !this.#connection.IsOnline || !sale?.DueDateTime) return;
    const isWork =
      sale.TransactionType === TransactionType.Invoice && sale.ProgressTracking && sale.DueDateTimeTracking;
    if (isWork && sale.IsEditable) this.#openDailySummary(sale.DueDateTime);
  }

  /**
   * The overlay is attached outside the owner's view, so it would stay on screen without this.
   */
  ngOnDestroy(): void {
    this.#dailySummaryRef?.dispose();
  }

  #openDailySummary(selectedDate: Dayjs): void {
    // Disposing of the previous card first keeps two from lying on top of each other.
    this.#dailySummaryRef?.dispose();
    const position = this.#overlay.position().global().centerHorizontally();
    const overlay = this.#overlay.create({
      positionStrategy: position.top('calc(env(safe-area-inset-top, 0px) + 16px)'),
      panelClass: 'daily-summary-overlay-pane',
      disposeOnNavigation: true,
    });
    this.#dailySummaryRef = overlay;
    // A child injector adds the card's data and leaves the other services to the parent.
    const providers = [{ provide: DAILY_SUMMARY_DATA, useValue: { selectedDate, overlay } }];
    overlay.attach(new ComponentPortal(DailyStatus, null, Injector.create({ providers, parent: this.#injector })));

    const seconds = this.#state.currentRegister?.DueDateSummaryPopupTimeoutSecs;
    // Without a timeout, or with 0, the card stays until something else closes it.
    if (!seconds) return;
    // A card that goes earlier also ends its timer. 5 seconds become 5000 milliseconds.
    timer(seconds * 1000)
      .pipe(takeUntil(overlay.detachments()))
      .subscribe(() => overlay.dispose());
  }
}
