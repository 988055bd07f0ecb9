/*
 * Lists a customer's stored cards and hands the chosen one to the host through outputs. The
 * customer comes from an input and later, if the host gives one, from a stream; both lead to
 * `#show`, which empties the list and fills it again from the wallet. Each processor's cards are
 * appended as they arrive. All changes to the list go through `#list`, which keeps the signal and
 * the customer's own `CreditCards` alike.
 */
import { TitleCasePipe } from '@angular/common';
import {
  booleanAttribute,
  Component,
  computed,
  effect,
  inject,
  input,
  model,
  output,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Contact, CreditCard } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { KIT } from '@shared/kit';
import { EMPTY, type Observable, type Subscription, switchMap, timer } from 'rxjs';
import { CardWallet } from './card-wallet';

/** The host's stream first repeats the customer that is shown already. */
const FOLLOW_AFTER_MS = 1000;

/** A customer's stored cards. Its content stands above the list; the host does the paying, editing and deleting. */
@Component({
  selector: 'saved-cards',
  imports: [KIT, TitleCasePipe],
  templateUrl: './saved-cards.html',
  styleUrl: './saved-cards.scss',
  host: { '[hidden]': 'creditCards().length === 0' },
})
export class SavedCards {
  readonly customer = input<Contact | null>();
  readonly paymentMethod = input<PaymentMethod>();
  readonly expandable = input(true, { transform: booleanAttribute });
  readonly expanded = model(false);
  readonly showPay = input(false, { transform: booleanAttribute });
  readonly showEdit = input(false, { transform: booleanAttribute });
  readonly showDelete = input(false, { transform: booleanAttribute });
  /** Another submission is under way, so a click would be ignored. */
  readonly payDisabled = input(false);
  readonly customerChanged = input<Observable<Contact>>();
  readonly onPay = output<CreditCard>();
  readonly onEdit = output<CreditCard>();
  readonly onDelete = output<CreditCard>();

  /** The list shown, which is also the customer's `CreditCards`. */
  readonly creditCards = signal<CreditCard[]>([]);

  protected readonly state = inject(StateProvider);
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #wallet = inject(CardWallet);
  #holder?: Contact | null;
  #loading?: Subscription;

  constructor() {
    effect((onCleanup) => {
      const customer = this.customer();
      // Only `customer` may rerun the effect. `#show` can also read `paymentMethod` and the card
      // list, and it writes that list itself.
      untracked(() => this.#show(customer, { load: this.#connection.IsOnline }));
      onCleanup(() => this.#loading?.unsubscribe());
    });
    // `customerChanged` is read once, when the timer fires, so a stream bound after that is not
    // followed.
    timer(FOLLOW_AFTER_MS)
      .pipe(
        switchMap(() => this.customerChanged() ?? EMPTY),
        takeUntilDestroyed(),
      )
      .subscribe((customer) => this.#show(customer, { load: true }));
  }

  /** For a host that has deleted the card at its processor. */
  remove({ PayLoad }: CreditCard): void {
    this.#list(this.creditCards().filter((card) => card.PayLoad !== PayLoad));
  }

  protected pay(card: CreditCard): void {
    if (card.disablePay) return;
    // The mark sits on the card object and is not cleared in this class, so a second click on it
    // emits nothing. A reload from the wallet brings new objects without the mark.
    card.disablePay = true;
    this.onPay.emit(card);
  }

  #show(customer: Contact | null | undefined, { load }: { load: boolean }): void {
    // The order matters. The old load is stopped first, or its cards could be added to the new
    // customer's. The holder changes before the list is emptied, so the former customer keeps the
    // cards already found.
    this.#loading?.unsubscribe();
    this.#holder = customer;
    this.#list([]);
    if (!customer || !load) return;
    // Two cards from one processor followed by one from the other make the list grow from 2 to 3.
    this.#loading = this.#wallet
      .cardsOf(customer, this.paymentMethod())
      .subscribe((cards) => this.#list([...this.creditCards(), ...cards]));
  }

  #list(cards: CreditCard[]): void {
    // The customer and the signal share one array, so callers pass a new array and do not alter
    // the old one.
    if (this.#holder) this.#holder.CreditCards = cards;
    this.creditCards.set(cards);
  }
}
