/*
 * Opens the pay page for the current sale, as soon as there is one. The sale's payment categories
 * and taxes are updated first, then RegisterDefaults fills in what is lacking, and the delays it
 * returns are held in a signal. The component provides RegisterDefaults, SalePayment and
 * WorkloadOverlay itself, so they live and end with the page. SalePayment reports missing extra
 * fields through a subject, and the page answers by bringing the extra data into view.
 */
import { Component, effect, ElementRef, inject, signal, untracked, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { NameValue } from '@core/utilities/name-value';
import type { Transaction } from '@model/transaction/transaction';
import { ExtraData } from '@shared/extra-data/extra-data';
import { KIT } from '@shared/kit';
import { TransactService } from '@www/counter/sale/transact-service';
import { TransactionDetailsReview } from '@www/counter/saved-transaction/details-review/transaction-details-review';
import { timer } from 'rxjs';
import { TenderPad } from '../tender/tender-pad';
import { WorkloadOverlay } from '../workload/workload-overlay';
import { PayToolbar } from './pay-toolbar';
import { type OfferedDelays, RegisterDefaults } from './register-defaults';
import { SalePayment } from './sale-payment';
import { SaleSchedule } from './sale-schedule';

/** By then the due picker has applied the register's delay. */
const WORKLOAD_CHECK_DELAY_MS = 200;

/** The pay page: the sale is checked, given what its type needs, and paid or put on account. */
@Component({
  selector: 'transaction-step-two',
  imports: [ExtraData, KIT, PayToolbar, SaleSchedule, TenderPad, TransactionDetailsReview],
  providers: [RegisterDefaults, SalePayment, WorkloadOverlay],
  templateUrl: './transaction-step-two.html',
  styleUrl: './transaction-step-two.scss',
  host: { class: 'page' },
})
export class TransactionStepTwoComponent {
  protected readonly state = inject(StateProvider);
  protected readonly payment = inject(SalePayment);
  protected readonly workload = inject(WorkloadOverlay);
  /**
   * Starts as an empty object, a valid value for the time before the sale has arrived.
   */
  protected readonly delays = signal<OfferedDelays>({});
  protected readonly showsExtraData = signal(false);
  /**
   * Undefined while no such element is rendered. Reading ElementRef yields the DOM element even if
   * the reference sits on a component.
   */
  private readonly extraData = viewChild<unknown, ElementRef<HTMLElement>>('extraData', { read: ElementRef });
  readonly #defaults = inject(RegisterDefaults);
  readonly #log = inject(LogProvider);

  /**
   * The wiring is done here because inject, effect and takeUntilDestroyed without an argument need
   * an injection context.
   */
  constructor() {
    this.#log.log('Pay init...');
    // SalePayment.isBusy reads this flag too, so one left set by an earlier screen would make this
    // page count as busy.
    this.state.IsBusy = false;
    inject(TransactService).isSearchMode.set(false);
    timer(WORKLOAD_CHECK_DELAY_MS)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.workload.dateClicked());

    // On a phone they are shut, below the fold.
    this.payment.fieldsMissing.pipe(takeUntilDestroyed()).subscribe(() => {
      // If the fields are already shown, setting the signal to true again changes nothing, so the
      // scrolling has to be done here.
      if (this.showsExtraData()) this.scrollToExtraData();
      this.showsExtraData.set(true);
    });

    // After a reload the sale comes back from the device a moment later than the page.
    const opening = effect(() => {
      const sale = this.state.currentTransaction;
      if (!sale) return;
      // Ended at the first sale, so the defaults are applied once per page and a later change of
      // the sale does not run them again. Until then the effect returns early and waits.
      opening.destroy();
      untracked(() => this.#open(sale));
    });
  }

  protected get isPhone(): boolean {
    return this.state.currentViewSize === ViewSize.XS;
  }

  protected get isWide(): boolean {
    // An unknown size counts as XS here, so it is not wide; isPhone is false for it as well.
    return (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.MD;
  }

  protected scrollToExtraData(): void {
    this.extraData()?.nativeElement.scrollIntoView({ block: 'center' });
  }

  protected extraEntries({ ExtraDataArray }: Transaction): NameValue[] {
    // Without a current register the test yields undefined for each entry, and the list is empty.
    return ExtraDataArray.filter(({ Key }) => this.state.currentRegister?.RegisterExtraFields.includes(Key));
  }

  #open(sale: Transaction): void {
    sale.updatePaymentCategoriesAndTaxes();
    // The delays must come from this one call. They are worked out before the dates are filled, so
    // after a second call a pickup date would already be set and its delay missing.
    this.delays.set(this.#defaults.setRegisterDefaults(sale));
    this.#log.log(['Current transaction due date time: ', sale.DueDateTime]);
    this.#log.log(['Current transaction payments: ', sale.Payments]);
  }
}
