/*
 * Leads a customer from loading the store to the confirmation, while subclasses supply the type,
 * the settings and the steps around choosing items. Starting loads the offer, recognises the
 * customer, resumes or creates the booking and goes to the first step that lacks a choice. The
 * booking lives in the shared state as the current transaction. Steps change through goTo, which
 * drops automatic lines and saves; asking for "Payment" runs the final checks instead, and these
 * may lead elsewhere. Placing ends in the confirmation, a return to an earlier step, a log-out, a
 * fresh start or a notice.
 */
import {
  afterNextRender,
  computed,
  DestroyRef,
  Directive,
  inject,
  Injector,
  linkedSignal,
  type OnInit,
  signal,
} from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { ActivatedRoute } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider, type ToastRef } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { ViewSize } from '@core/state/view-size';
import { Utilities } from '@core/utilities/utilities';
import { takesTooLong } from '@model/booking/openings';
import {
  ACCOUNT_CLOSED,
  MUST_BE_PAID,
  NEGATIVE_TOTAL,
  OFFER_CHANGED,
  TIME_TAKEN,
  TOO_LONG,
} from '@model/booking/refusals';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { BookingSettings } from '@model/settings/booking-settings';
import type { Store } from '@model/store/store';
import type { Transaction } from '@model/transaction/transaction';
import type { LoadStatus } from '@shared/load-state/load-state';
import type { Selection } from '@www/counter/sale/item-grid/item-picks';
import { PaymentListener } from '@www/customer/pay-links/payment-listener';
import { PaymentGuard } from '@www/payments/charging/payment-guard';
import { CustomerSession } from '../customer-session';
import { Embedding } from '../embedding';
import { addLines, isSameBooking, isStillOffered, servicesOf, setAutomaticLines } from './booking-lines';
import { BookingOffer } from './booking-offer';
import { BookingPlacer } from './booking-placer';
import { BookingWeek, type WeekSearch } from './booking-week';
import { KeptBookings } from './kept-bookings';

export type Step =
  | 'Select location'
  | 'Schedule pickup'
  | 'Schedule delivery'
  | 'Select items'
  | 'Booking summary'
  | 'Booking with'
  | 'Scheduling'
  | 'Payment'
  | 'Authenticate'
  | 'Confirmation';

/**
 * BookingOffer and BookingWeek are not provided in root, so a wizard has to provide them itself.
 * BookingOffer also relies on being destroyed with the wizard to stop a running load.
 */
export const WIZARD_PROVIDERS = [BookingOffer, BookingWeek, PaymentListener];

const TWO_PANES_ABOVE_PX = 650;
const NOTICE_MS = 8000;

/** The way through a booking, as a page or as a dialog of the home page. `<wizard-frame>` shows what both kinds share. */
@Directive({ host: { class: 'page', '[style]': 'dialog ? null : embedding.style()' } })
export abstract class BookingWizard implements OnInit {
  protected abstract readonly type: TransactionType;
  protected abstract readonly setUpAction: 'GetBookingApp' | 'GetPickupDeliveryApp';
  /** Where a time is chosen anew. */
  abstract readonly schedulingStep: Step;
  abstract readonly settings: BookingSettings;

  readonly #busy = inject(Busy);
  readonly #destroyRef = inject(DestroyRef);
  readonly #guard = inject(PaymentGuard);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #listener = inject(PaymentListener);
  readonly #placer = inject(BookingPlacer);
  readonly #route = inject(ActivatedRoute).snapshot;
  readonly #session = inject(CustomerSession);
  readonly #toasts = inject(ToastProvider);
  readonly #week = inject(BookingWeek);
  #isLeavingStep = false;
  #notice?: ToastRef;
  protected readonly dialogs = inject(DialogProvider);
  protected readonly embedding = inject(Embedding);
  protected readonly factory = inject(ModelFactory);
  protected readonly kept = inject(KeptBookings);
  protected readonly state = inject(StateProvider);
  /**
   * Null when the wizard is a page. Then the store comes from the route, and cancelling starts a
   * new booking instead of closing.
   */
  readonly dialog = inject(MatDialogRef, { optional: true });
  readonly offer = inject(BookingOffer);

  readonly status = signal<LoadStatus | 'unknown'>('loading');
  /** Why the chosen time was not given. */
  readonly refusal = signal('');
  /** Its reply was lost, and the customer has then changed it. The first version stands. */
  readonly wasPlacedBefore = signal(false);
  readonly showMobilePayForm = signal(false);
  readonly isPaid = computed(() => !!this.state.currentTransaction?.isPaidOnline);
  readonly showSmallCalendar = computed(() => this.embedding.viewSize() <= ViewSize.SM);
  /**
   * An unknown width counts as infinite, which leaves the decision to the view size alone. At 650
   * pixels there is one pane, at 651 there can be two.
   */
  readonly bigViewSize = computed(
    () => this.embedding.viewSize() > ViewSize.XS && (this.embedding.width() ?? Infinity) > TWO_PANES_ABOVE_PX,
  );
  readonly paymentMethod = computed(() =>
    this.state.Store?.PaymentMethods.find((method) => method.EcommerceRegisterId),
  );
  readonly chargesNow = computed(() => this.settings.ChargeInAdvance && !this.isPaid() && this.booking.TotalDue > 0);

  /** The steps before "Payment". What is paid for cannot change. */
  readonly bookingSteps = computed(() => {
    if (this.status() !== 'ready') return [];
    const items: Step[] = this.offer.onlyItem ? [] : ['Select items'];
    const summary: Step[] = this.state.currentViewSize === ViewSize.XS ? ['Booking summary'] : [];
    return this.stepsAround(this.isPaid() ? [] : [...items, ...summary]);
  });
  /**
   * Keeps its value when the steps change, also for "Payment", "Authenticate" and "Confirmation",
   * which are not among bookingSteps. Only "Booking summary" is left when it drops out of the
   * list, as it does when the view grows.
   */
  readonly currentStep = linkedSignal<Step[], Step | undefined>({
    source: this.bookingSteps,
    computation: (steps, before) => {
      if (before?.value !== 'Booking summary' || steps.includes(before.value)) return before?.value;
      // From "Scheduling", "Select items", "Booking summary" the summary at index 2 gives way to
      // "Select items" at index 1. Without a step before it, the first of the new steps is taken.
      return before.source[before.source.indexOf(before.value) - 1] ?? steps[0];
    },
  });

  /** There is no step before this one. */
  readonly isAtAnEnd = computed(() =>
    [undefined, this.bookingSteps().at(0), 'Confirmation'].includes(this.currentStep()),
  );

  /**
   * While there is no current transaction, each read creates another one and does not put it into
   * the state, so changes to it would be lost.
   */
  get booking(): Transaction {
    return this.state.currentTransaction ?? this.factory.createTransaction(this.type);
  }

  /** The wizard's own steps, with those that choose the lines in their place. */
  protected abstract stepsAround(choosingLines: Step[]): Step[];
  /** Takes up the booking's earlier choices, and gives the first step whose choice is missing. */
  protected abstract restore(): Step;
  /** Forgets what is chosen from this step on. */
  protected abstract entering(step: Step): void;
  /** Nothing on a step without times. */
  protected abstract weekSearch(): WeekSearch | undefined;

  ngOnInit(): void {
    if (!this.dialog) {
      this.embedding.follow(this.#route.queryParams);
      this.state.currentStoreId = Utilities.normalizeGuidParam(this.#route.paramMap.get('storeId') ?? undefined);
    }
    void this.initBooking();
  }

  async initBooking(): Promise<void> {
    this.status.set('loading');
    const store = await this.offer.load(this.setUpAction);
    // Null becomes "failed", while "unknown" is passed on as it is.
    if (!store || store === 'unknown') return this.status.set(store ?? 'failed');
    this.#listener.setupRealtimeListenner(store.CompanyId.toUpperCase());
    // Has to come before the kept booking is looked up, because KeptBookings picks its rows by the
    // current contact.
    await this.#recogniseCustomer();
    const kept = await this.#keptBooking(store);
    // Closed meanwhile: the state may be in use by the next wizard.
    if (!this.#destroyRef.destroyed) await this.#start(kept);
  }

  addTdsToTransaction(selection: Selection): void {
    // A selection can be a single line, a list of lines or nothing; all three become a flat list.
    const lines = [selection ?? []].flat();
    for (const line of lines) {
      this.#log.log(['Adding following transaction detail to the order: ', line]);
    }
    addLines(this.booking, lines);
    void this.kept.keep(this.booking);
  }

  /** A double tap on a slow phone comes through before the next step is drawn, and would pass over it. */
  async forward(): Promise<void> {
    if (this.#isLeavingStep) return;
    this.#isLeavingStep = true;
    afterNextRender(() => (this.#isLeavingStep = false), { injector: this.#injector });
    const steps = this.bookingSteps();
    // On the last step the index runs past the end, which gives "Payment". A current step outside
    // the list has index -1 and leads to the first step.
    await this.goTo(steps.at(steps.findIndex((step) => step === this.currentStep()) + 1) ?? 'Payment');
  }

  async back(): Promise<void> {
    if (this.isAtAnEnd()) return this.dialog?.close();
    // Going back would change the booking's lines and step under a charge that is still running.
    if (this.#guard.isInFlight || this.state.IsBusy) return;
    // On a small view the pay form is left first, and the step stays the same.
    if (this.showMobilePayForm() && !this.bigViewSize()) return this.showMobilePayForm.set(false);
    const steps = this.bookingSteps();
    const position = steps.findIndex((step) => step === this.currentStep());
    // "Payment" and "Authenticate" are not in the list and lead back to its last step: with three
    // steps, index 2. From index 2 it goes to index 1.
    await this.goTo(steps[(position < 0 ? steps.length : position) - 1]);
  }

  /** Every way to "Payment" passes the final step. */
  async goTo(step: Step): Promise<void> {
    this.showMobilePayForm.set(false);
    if (step === 'Payment') return this.#selectFinalStep();
    // Automatic lines belong to the final step only, which adds them again. The lines of a paid
    // booking stay untouched.
    if (!this.isPaid()) setAutomaticLines(this.booking, this.state.Store, []);
    this.booking.isAtPayment = false;
    this.entering(step);
    this.currentStep.set(step);
    // The step is set by now, since weekSearch gives nothing on a step without times.
    await Promise.all([this.loadStoreSchedule(), this.kept.keep(this.booking)]);
  }

  async loadStoreSchedule(): Promise<void> {
    const search = this.weekSearch();
    if (search) await this.#week.load(search);
  }

  async paymentSucceeded(processorRef: string): Promise<void> {
    const method = this.paymentMethod();
    // A second report of success for the same booking ends here, or its payment could be entered
    // twice.
    if (this.isPaid() || !method) return;
    await this.#busy.during(this.#placer.markPaid(this.booking, method, processorRef).then(() => this.#place()));
  }

  async placeBooking(): Promise<void> {
    if (!this.state.IsBusy) await this.#busy.during(this.#place());
  }

  async cancelBooking(): Promise<void> {
    if (this.#guard.isInFlight) return;
    const text = 'Are you sure you want to cancle this booking?';
    if (!(await this.dialogs.confirm({ title: 'Confirm cancellation', text, yes: 'Yes, cancel', no: 'No' }))) return;
    await this.kept.forget(this.booking);
    // A page goes on with an empty booking for the same store, without loading the offer again.
    if (this.dialog) this.dialog.close();
    else await this.#start();
  }

  async #keptBooking(store: Store): Promise<Transaction | undefined> {
    const kept = await this.kept.resume(this.factory.createTransaction(this.type), store);
    // An unpaid booking loses all its lines as soon as one service is gone or has another price. A
    // paid one keeps them, whatever the store offers now.
    if (kept && !kept.isPaidOnline && !isStillOffered(kept, store)) kept.TransactionDetails = [];
    return kept;
  }

  async #start(kept?: Transaction): Promise<void> {
    // KeptBookings finds and removes only rows marked isOnlineBooking, so a booking without the
    // mark would not be resumed after a reload.
    const booking = kept ?? Object.assign(this.factory.createTransaction(this.type), { isOnlineBooking: true });
    booking.CustomerId = this.state.currentContact?.ContactId ?? booking.CustomerId;
    this.state.putInHand({ currentTransaction: booking });
    // Also what they chose before they signed in.
    const taxes = this.state.currentContact?.ContactPreferences.ownTaxes;
    booking.customerTerms = { taxes };
    for (const line of booking.TransactionDetails) line.taxAs(taxes);
    const only = this.offer.onlyItem;
    if (only && !servicesOf(booking).length) addLines(booking, [only.makeTransactionDetail()]);
    // Has to precede goTo: bookingSteps is empty until the status is "ready", and #chooseAnew,
    // which goTo can reach, takes its target from there.
    this.status.set('ready');
    await this.goTo(this.restore());
  }

  /** Anew for whoever comes from the home page: the store may tax them otherwise by now. */
  async #recogniseCustomer(): Promise<void> {
    // Read before the waiting, so that putInHand gets what was in hand when the look-up began.
    const inHand = this.state.inHand();
    if (!(await this.#session.isCustomerLoggedIn())) return;
    const account = await this.#session.fetchAccount();
    const currentContact = account && filled(this.factory.createContact(), account.Customer);
    if (currentContact) this.state.putInHand({ currentContact }, inHand);
  }

  /**
   * Adds the automatic lines before looking at the total, as they count towards it. A booking that
   * passes the checks is saved with its customer before the log-in is dealt with, because logging
   * in or out may leave the wizard.
   */
  async #selectFinalStep(): Promise<void> {
    const { booking, settings, state } = this;
    const isSignedIn = await this.#session.isCustomerLoggedIn();
    if (!this.isPaid()) setAutomaticLines(booking, state.Store, settings.AutoAddItems);
    if (booking.TotalDue < 0) return this.#chooseAnew(NEGATIVE_TOTAL);
    if (this.type === TransactionType.Booking && !this.isPaid() && takesTooLong(servicesOf(booking)))
      return this.#chooseAnew(TOO_LONG);
    booking.Confirmed = !settings.Confirmation;
    // Without a valid log-in the booking carries no Customer, yet it keeps the CustomerId it had,
    // by which it is found again later.
    booking.Customer = (isSignedIn && state.currentContact) || null;
    booking.CustomerId = booking.Customer?.ContactId ?? booking.CustomerId;
    // Also when the log-in has run out: the home page goes on with the booking after the next one.
    booking.isAtPayment = !!state.currentContact;
    await this.kept.keep(booking);
    this.refusal.set('');
    if (!isSignedIn && state.currentContact) this.#session.sayExpired();
    // A dialog does not show "Authenticate"; it hands over to the log-out, with the booking
    // already saved.
    if (!isSignedIn && this.dialog) return this.#session.logOut();
    this.currentStep.set(isSignedIn ? 'Payment' : 'Authenticate');
    if (isSignedIn && this.chargesNow() && !this.paymentMethod())
      this.#toasts.toastError('Payments not setup. Cannot proceed.');
  }

  /** A service may be a discount, but the store never comes to owe for a booking. */
  #chooseAnew(reason: string): Promise<void> {
    this.#toasts.toastError(reason, 'OK', NOTICE_MS);
    const steps = this.bookingSteps();
    // "Select items" is missing when the store has a single item, and then the first step is
    // taken.
    return this.goTo(steps.find((step) => step === 'Select items') ?? steps[0]);
  }

  /** Whatever has changed about them, they are chosen anew. */
  #dropServices(): Promise<void> {
    this.booking.TransactionDetails = [];
    return this.kept.keep(this.booking);
  }

  /**
   * Every refusal but a taken time is shown as a toast. The customer stays on the step after an
   * ordinary failure and can try again. Only a refusal that asks for a new start, a changed offer
   * or a missing payment loads the store and the booking afresh.
   */
  async #place(): Promise<void> {
    this.#notice?.dismiss();
    const inHand = this.state.inHand();
    const result = await this.#placer.place(this.booking, this.settings.Actions);
    if ('placed' in result) {
      // Compared before the state changes, because this.booking reads the current transaction and
      // would otherwise be compared with itself.
      this.wasPlacedBefore.set(!isSameBooking(this.booking, result.placed, this.settings.Interval));
      // When putInHand declines, the wizard leaves its step alone.
      if (!this.state.putInHand({ currentTransaction: result.placed }, inHand)) return;
      if (this.wasPlacedBefore()) this.restore();
      this.currentStep.set('Confirmation');
      return;
    }
    if (result.Error === TIME_TAKEN) {
      // The text outlasts the step change, as goTo does not clear it; the next pass through the
      // final step does.
      this.refusal.set(result.Error);
      return this.goTo(this.schedulingStep);
    }
    this.#notice = this.#toasts.toastError(result.Error, 'OK', NOTICE_MS);
    // Removed before initBooking, which would otherwise resume the same paid booking.
    if (result.StartAnew) await this.kept.forget(this.booking);
    if (result.Error.startsWith(ACCOUNT_CLOSED)) return this.#session.logOut();
    // The emptied booking is saved first, since initBooking reads it back from the browser's
    // storage.
    if (result.Error === OFFER_CHANGED) await this.#dropServices();
    else if (!result.StartAnew && result.Error !== MUST_BE_PAID) return;
    await this.initBooking();
  }
}
