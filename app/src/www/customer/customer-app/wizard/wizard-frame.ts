/*
 * Frames the booking steps and keeps the list of lines in order while the customer moves through
 * them. The booking itself belongs to the injected BookingWizard; the computed values here read
 * it, and two effects react to the number of its lines. One effect removes left-over lines, the
 * other scrolls the newest line into view after rendering.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  linkedSignal,
  type TemplateRef,
  untracked,
  viewChild,
} from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { LoginComponent } from '@shared/sign-in/login/login';
import { TransactionDetailsSelector } from '@www/counter/sale/item-grid/transaction-details-selector';
import { TransactionDetailsReview } from '@www/counter/saved-transaction/details-review/transaction-details-review';
import { CustomerSignupPage } from '../account/customer-signup-page';
import { StoreTimeNote } from '../store-time-note';
import { leftOversOf } from './booking-lines';
import { BookingWizard } from './booking-wizard';
import { KeptBookings } from './kept-bookings';
import { PayCard } from './pay-card';
import { stepBackByBrowser } from './step-back-by-browser';
import { WizardBar } from './wizard-bar';

/** The screen of both wizards, with the steps that they share. Its content is shown on every other step. */
@Component({
  selector: 'wizard-frame',
  imports: [
    CustomerSignupPage,
    KIT,
    LoginComponent,
    PayCard,
    StoreTimeNote,
    TransactionDetailsReview,
    TransactionDetailsSelector,
    WizardBar,
  ],
  templateUrl: './wizard-frame.html',
  styleUrl: './wizard-frame.scss',
  host: { class: 'page' },
})
export class WizardFrame {
  /** When, where and with whom: shown under the lines. */
  readonly plan = input.required<TemplateRef<unknown>>();
  readonly showDuration = input(false);
  /** Says that there is nothing to book. */
  readonly notSetUp = input('');

  protected readonly kept = inject(KeptBookings);
  protected readonly state = inject(StateProvider);
  protected readonly wizard = inject(BookingWizard);

  /** Who was logged in has an account. */
  protected readonly showSignup = linkedSignal(() => !this.state.currentContact);
  /**
   * A computed number tells its readers of a change only when the count differs, so editing a line
   * does not run the effects below again.
   */
  readonly #lineCount = computed(() => this.wizard.booking.TransactionDetails.length);
  protected readonly hasLines = computed(() => this.#lineCount() > 0);
  /**
   * An offer of a single item leaves nothing to choose, whatever the step.
   */
  protected readonly isChoosingLines = computed(
    () => !this.wizard.offer.onlyItem && ['Select items', 'Booking summary'].includes(this.wizard.currentStep() ?? ''),
  );
  private readonly sidePanel = viewChild<ElementRef<HTMLElement>>('sidePanel');

  constructor() {
    // Must be called in the constructor, since it injects and creates an effect. In a dialog the
    // browser's Back is left alone.
    if (!this.wizard.dialog) stepBackByBrowser(this.wizard);
    effect(() => {
      if (!this.#lineCount()) return;
      // Untracked, so that what is read while looking for and removing lines does not become a
      // trigger. Only the count does.
      untracked(() => {
        const { booking } = this.wizard;
        for (const line of leftOversOf(booking)) booking.removeTransactionDetail(line);
      });
    });
    // Waits for the render, because the list item of a new line is not in the page before. With
    // 'nearest' an item already in view does not move.
    afterRenderEffect(() => {
      if (!this.#lineCount() || !this.isChoosingLines()) return;
      this.sidePanel()?.nativeElement.querySelector('li:last-child')?.scrollIntoView({ block: 'nearest' });
    });
  }
}
