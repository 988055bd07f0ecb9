/*
 * Runs the signed-in customer's page, from loading the account to booking and logging out. The
 * account reply installs the store and the contact, which the later steps read from the shared
 * state. Then load() reopens an unfinished booking and fetches the upcoming ones for the cards. A
 * booking wizard opens as a dialog over the page, and its closing clears the transaction in hand
 * and refreshes both the cards and the list that is shown. The page's own tabs are a signal, not
 * routes, since leaving the page logs the customer out.
 */
import { Location } from '@angular/common';
import { Component, computed, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { MatBadge } from '@angular/material/badge';
import { MatDialog } from '@angular/material/dialog';
import { Title } from '@angular/platform-browser';
import { ActivatedRoute } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { BackSteps } from '@core/routing/back-steps';
import { AuthProvider } from '@core/session/auth-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { ViewSize } from '@core/state/view-size';
import { Utilities } from '@core/utilities/utilities';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { PublicStore } from '@shared/sign-in/public-store';
import { firstValueFrom } from 'rxjs';
import { type CustomerAppReply, CustomerSession } from '../customer-session';
import { Embedding } from '../embedding';
import { StoreTimeNote } from '../store-time-note';
import { CustomerAppTransactions, FutureType, importList } from './customer-app-transactions';
import type { BookingWizard } from '../wizard/booking-wizard';
import { KeptBookings } from '../wizard/kept-bookings';
import { keepBackWithin } from './keep-back-within';
import { NextUpCard } from './next-up-card';
import { nextAppointment, nextTrip } from './upcoming';
import { WelcomeCard } from './welcome-card';

/**
 * Row is a plain object as the server sends it, and a Transaction once #getUpcomingBookings has
 * filled it.
 */
type Upcoming<Row> = Record<'Bookings' | 'PickupDeliveries', Row[]>;

/**
 * Called both to warm up after loading and when a dialog is opened; the module itself is loaded
 * once.
 */
const importDialogs = () => import('./home-dialogs');

/** A signed-in customer's page. Leaving it logs the customer out. */
@Component({
  selector: 'customercustomer',
  imports: [CustomerAppTransactions, KIT, MatBadge, NextUpCard, StoreTimeNote, WelcomeCard],
  templateUrl: './customer-home.html',
  styleUrl: './customer-home.scss',
  host: { class: 'page', '[style]': 'embedding.style()' },
})
export class CustomerHome {
  readonly #busy = inject(Busy);
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #openDialogs = inject(MatDialog);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #kept = inject(KeptBookings);
  readonly #location = inject(Location);
  readonly #log = inject(LogProvider);
  readonly #publicStore = inject(PublicStore);
  readonly #route = inject(ActivatedRoute).snapshot;
  protected readonly embedding = inject(Embedding);
  protected readonly session = inject(CustomerSession);
  protected readonly state = inject(StateProvider);

  protected readonly FutureType = FutureType;
  protected readonly account = new LatestLoad();
  protected readonly template = signal<string | undefined>(undefined);
  /** The list that is shown; none on the Home tab. */
  protected readonly currentPage = signal<FutureType | undefined>(undefined);
  protected readonly upcoming = signal<Upcoming<Transaction>>({ Bookings: [], PickupDeliveries: [] });
  /**
   * Recomputed whenever upcoming is set, so a refresh after a booking also changes the card.
   */
  protected readonly nextAppointment = computed(() => nextAppointment(this.upcoming().Bookings));
  protected readonly nextTrip = computed(() => nextTrip(this.upcoming().PickupDeliveries));
  protected readonly settings = computed(() => this.state.Company?.CustomerAppSettings);
  /**
   * Follows the link's width as well as the screen: a width of 800 allows at most SM, which is
   * below MD, so the tabs stretch on a desktop too.
   */
  protected readonly stretchesTabs = computed(() => this.embedding.viewSize() < ViewSize.MD);
  protected readonly tabs = computed(() => {
    // Before the company is loaded there are no settings, which leaves just Home and History.
    const { EnableBooking, EnablePickupDelivery } = this.settings() ?? {};
    return [
      { label: 'Home', icon: 'home', page: undefined, isShown: true },
      { label: 'Appointments', icon: 'event', page: FutureType.Appointments, isShown: EnableBooking },
      { label: 'Pickup & Delivery', icon: 'local_shipping', page: FutureType.Trips, isShown: EnablePickupDelivery },
      { label: 'History', icon: 'history', page: FutureType.History, isShown: true },
    ].filter(({ isShown }) => isShown);
  });
  /**
   * Undefined while no list is rendered, as on the Home tab.
   */
  private readonly list = viewChild(CustomerAppTransactions);

  constructor() {
    const auth = inject(AuthProvider);
    inject(Title).setTitle(`${this.state.appName} - Customer app`);
    // Comes before load(), so that the size from the link is known before a resumed booking can
    // open its wizard.
    this.embedding.follow(this.#route.queryParams);
    this.#goHomeFirst(inject(BackSteps));
    // Covers every way of leaving, as it hangs on the destruction of the page. Nobody awaits the
    // log-out, because a destroy callback can't wait.
    this.#destroyRef.onDestroy(() => auth.IsLoggedIn && void this.session.logOut());
    void this.load();
  }

  protected async load(): Promise<void> {
    const reply = await this.account.run(this.#loadAccount());
    // Without an account there is no customer to resume or fetch bookings for.
    if (!reply) return;
    // Decides on the unfinished booking first, but doesn't wait for its wizard to close, so the
    // upcoming bookings load behind the open dialog.
    await this.#resumeBooking();
    await this.#getUpcomingBookings();
    // A failure is met again, and reported, by whoever needs the code.
    void Promise.allSettled([importDialogs(), importList()]);
  }

  /** Bookings that the staff made are also counted while their tab is switched off. */
  protected viewFutureTransactions(page: FutureType): void {
    // With EnableBooking off, a request for Appointments finds no such tab and shows History
    // instead.
    this.currentPage.set(this.tabs().some((tab) => tab.page === page) ? page : FutureType.History);
  }

  protected newAppointment(): Promise<void> {
    return this.#openWizard('AppointmentBookings', 'New appointment');
  }

  protected newPickupDelivery(): Promise<void> {
    return this.#openWizard('PickupDeliveryBookings', 'New pickup & delivery');
  }

  protected async viewManageAccount(): Promise<void> {
    // Undefined when the customer has moved on during the import, and then nothing opens.
    const code = await this.#loadDialogs();
    if (code) this.#dialogs.openMediumSizeVariableHeight(code.ManageAccount, { disableClose: true, width: '640px' });
  }

  /** Back from another tab, or from an order, would otherwise log the customer out. */
  #goHomeFirst(backSteps: BackSteps): void {
    backSteps.watch(this.#destroyRef);
    // Compared with undefined because History is 0: a truthiness test would take that tab for
    // Home, and Back would leave the page.
    const isOpen = () => this.currentPage() !== undefined;
    backSteps.closeFirst({ isOpen, close: () => this.currentPage.set(undefined) }, this.#destroyRef);
  }

  async #loadAccount(): Promise<CustomerAppReply | null> {
    // Taken before the request and given to putInHand with the reply, so that it describes the
    // state from before the wait.
    const inHand = this.state.inHand();
    const reply = await this.session.fetchAccount();
    // A reply that arrives after the page is gone must not install its store or put its contact in
    // hand.
    if (!reply || this.#destroyRef.destroyed) return null;
    // The store has to be installed before the caller goes on, as #resumeBooking reads Store from
    // the state.
    const { StoreId } = await this.#publicStore.install(reply);
    // The log-out builds its log-in path from this id.
    this.state.currentStoreId = StoreId;
    this.state.putInHand({ currentContact: filled(this.#factory.createContact(), reply.Customer) }, inHand);
    this.template.set(reply.PageTemplate?.Template);
    // Not a navigation, which would leave this page.
    if (Utilities.normalizeGuidParam(this.#route.paramMap.get('storeId')) !== StoreId)
      this.#location.replaceState(`customerapp/${Utilities.shortenGuid(StoreId)}`, '', this.#location.getState());
    return reply;
  }

  /** A wizard that sent its visitor to log in has left the booking in the state, and a reload one that had reached its payment. */
  async #resumeBooking(): Promise<void> {
    const { currentTransaction, Store } = this.state;
    // A transaction already in hand goes before a kept one, which is looked up just when a store
    // is loaded.
    const booking = currentTransaction ?? (Store && (await this.#kept.findUnplaced(Store)));
    // An appointment booking without lines has nothing to finalize, so it doesn't open the wizard.
    if (booking?.TransactionType === TransactionType.Booking && booking.TransactionDetails.length) {
      this.#log.log('New booking... Opening the app to finalize');
      // Not awaited: the promise settles after the dialog has closed, and load() would hang until
      // then.
      void this.newAppointment();
    } else if (booking?.TransactionType === TransactionType.PickupDelivery) {
      // No lines are required here, because this wizard asks for addresses and times before items.
      this.#log.log('New pickup & delivery... Opening the app to finalize');
      void this.newPickupDelivery();
    }
  }

  /** Nothing for whoever has gone on to something else meanwhile, or has pressed twice. */
  async #loadDialogs(): Promise<Awaited<ReturnType<typeof importDialogs>> | undefined> {
    // Noted before the import starts, so that the check afterwards can tell whether the moment has
    // passed.
    const stillFits = this.#dialogs.noteOccasion();
    const code = await this.#busy.during(importDialogs());
    return stillFits() ? code : undefined;
  }

  async #openWizard(name: 'AppointmentBookings' | 'PickupDeliveryBookings', ariaLabel: string): Promise<void> {
    // The wizard's code may still have to load, and nothing opens if the occasion is over by then.
    const code = await this.#loadDialogs();
    if (!code) return;
    // Either can be undefined, and each then falls back to the full viewport on its own. One given
    // side is enough for the variable-height panel class.
    const [width, height] = [this.embedding.width(), this.embedding.height()];
    const dialog = this.#dialogs.open<BookingWizard>(code[name], {
      width: '100vw',
      height: '100dvh',
      maxWidth: width ?? '100vw',
      maxHeight: height ?? '100dvh',
      panelClass: (width ?? height) ? 'full-screen-dialog-variable-height' : 'full-screen-dialog',
      position: { top: '0' },
      ariaLabel,
      // A card may be under way.
      disableClose: true,
      closeOnNavigation: false,
    });
    // Attached as soon as the dialog is open, so that Back is a step in the wizard from its first
    // moment.
    keepBackWithin(dialog, this.#openDialogs, this.#location);
    await firstValueFrom(dialog.afterClosed());
    // A log-out from within the wizard has cleared the contact. Going on would ask for bookings
    // without a customer.
    if (!this.state.currentContact) return;
    // The booking is placed or given up by now; left in hand, it would be resumed at the next
    // load.
    this.state.putInHand({ currentTransaction: undefined });
    // The cards and the list don't depend on each other, so they refresh together. On the Home tab
    // there is no list to reload.
    await Promise.all([this.#getUpcomingBookings(), this.list()?.reload()]);
  }

  async #getUpcomingBookings(): Promise<void> {
    const call = { method: 'GET', path: 'CustomerApp/GetUpcomingBookings', reportFailure: false } as const;
    const { reply } = await firstValueFrom(this.#http.send<Upcoming<object>>(call));
    // After a failed call the cards keep what they showed before.
    if (!reply?.Bookings) return;
    const { createTransaction } = this.#factory;
    this.upcoming.set({
      Bookings: fillAll(createTransaction, reply.Bookings),
      PickupDeliveries: fillAll(createTransaction, reply.PickupDeliveries),
    });
  }
}
