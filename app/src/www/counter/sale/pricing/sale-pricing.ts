import { inject, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { type PriceBook, termsIn } from '@model/catalogue/price-book';
import type { ContactPreferences } from '@model/contact/contact-preferences';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import {
  hasAgreedLine,
  isAgreed,
  isFixed,
  isForNewGoods,
  mayCome,
  replaceOffers,
} from '@model/transaction/agreed-prices';
import { type Offer, setOffer } from '@model/transaction/offers';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';

/** A sale and whoever it is for: its customer or, without one, its group. */
interface Party {
  saleId: string;
  contactId: string;
}

/** The price book and the customer preference of the current sale, and what they do to its lines. */
export class SalePricing {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);

  readonly selectedPriceBook = signal<PriceBook | undefined>(undefined);
  selectedPreference: ContactPreferences | undefined;
  /** Whose preference was last resolved, or is being resolved. */
  #party: Party | undefined;

  forgetPreference(): void {
    this.selectedPreference = this.#party = undefined;
  }

  /** The customer's preference or their group's; the cashier decides when both have one. */
  async getPreference(): Promise<ContactPreferences | undefined> {
    // Whoever buys a bundle pays what it was put together at, and not what the register's default customer would.
    if (this.#state.currentBundleItem) return undefined;
    const sale = this.#state.currentTransaction;
    const customer = sale?.Customer;
    const own = customer?.ContactPreferences;
    const groupId = customer?.ContactGroupId || sale?.CustomerGroupContactId;
    if (!groupId) return own;

    const row = this.#state.contactGroups.find(({ ContactId }) => ContactId === groupId);
    const group = filled(this.#factory.createContact(), row);
    const shared = group.ContactPreferences;
    if (customer && !shared.hasPreference()) return own;
    if (!customer || !own?.hasPreference() || customer.ContactId === group.ContactId) return shared;

    const question = 'Which preference would you like to select?';
    const answer = this.#dialogs.showYesNo('Select preference', question, group.DisplayName, customer.DisplayName);
    return (await firstValueFrom(answer)) ? shared : own;
  }

  /** The sale comes back onto the screen. Only a price book that was chosen by hand does not stay in force. */
  resume(): void {
    this.#selectPriceBookOf(this.#preferenceInForce());
  }

  /** Safe to call on every refresh: the preference is resolved once for each sale, and for each customer of it. */
  async follow(sale: Transaction): Promise<void> {
    const before = this.#party;
    const { saleId, contactId } = partyOf(sale);
    if (isSame(before, { saleId, contactId })) return;
    // A register that is switched to gives a new sale its own default customer.
    const isChosen = before?.saleId === saleId && !sale.Id;
    if (this.selectedPreference?.PriceBookId) this.selectedPriceBook.set(undefined);
    this.forgetPreference();
    if (contactId || isChosen) await this.updatePreference({ isChosen });
    else this.#party = { saleId, contactId };
  }

  /**
   * Puts the preference in force for what is added next.
   * @param options `isChosen`: the customer has just been chosen, and brings it to what is on the sale already;
   * `isRemoved`: they have just left, and take their taxes along, while the prices stay; `isUngrouped`: their order
   * has left their group, so that only their own taxes count
   */
  async updatePreference({ isChosen = false, isRemoved = false, isUngrouped = false } = {}): Promise<void> {
    const asked = this.#state.currentTransaction;
    // Set before the question, so that a refresh of the sale does not ask it again.
    const party = (this.#party = asked && partyOf(asked));
    const preference = this.selectedPreference ?? (await this.getPreference());
    const sale = this.#state.currentTransaction;
    if (!sale || this.#party !== party) return;
    this.selectedPreference = preference;
    if (preference) this.#selectPriceBookOf(preference);

    const isNew = (!sale.customerTerms || !sale.TransactionDetails.length) && !this.#state.currentSubscriber;
    const lines = sale.TransactionDetails.filter((line) =>
      isChosen || isRemoved ? !isFixed(sale, line) : isNew && !isAgreed(sale, line),
    );
    // Without a preference, also for a bundle, nobody's terms count.
    const taxes = isUngrouped ? preference?.ownTaxes : preference && sale.ownTaxes;
    for (const line of lines) line.taxAs(taxes);
    sale.customerTerms = { taxes };
    const label = preference && this.#labelOf(preference);
    // Whoever is chosen takes the place of the one before, also without a discount. A repeated order then keeps its own.
    if ((preference && isChosen) || (label && isNew && !isRemoved)) {
      const isShared = isChosen ? lines.length < sale.TransactionDetails.length : hasAgreedLine(sale);
      const offer = isChosen && !isShared ? replaceOffers(sale, label) : label;
      const isOnSale = !isShared && !!offer?.isShare && mayCome(offer, sale);
      for (const line of lines) bringLabel(isOnSale ? undefined : offer, sale, line);
      if (!isShared) setOffer(sale, 'customer', isOnSale ? offer : undefined);
    }
    if (isChosen || isRemoved || lines.length) saveLocally(sale);
    else sale.refreshCalculations();
  }

  /** Gives a line that is about to be added the price book's price, or else the preference's label. */
  priceLine(line: TransactionDetail): void {
    if (line.Item.SoldBy) line.measure(line.Amount || 1);
    const { currentSubscriber, currentTransaction: sale } = this.#state;
    const book = this.selectedPriceBook();
    if (book) {
      const terms = termsIn(book, line.Item);
      if (!terms) return;
      // An item that costs a share of the total has no price that "add all items" could have put into the book.
      if (terms.price || !line.Item.CalculatecPricePercentage) line.Price = line.OriginalPrice = terms.price;
      if (terms.minutes) line.TurnaroundTimeMinutes = terms.minutes;
    } else if (sale) {
      const label = this.usualOffer;
      const isOnSale = label?.isShare && !currentSubscriber && !isForNewGoods(label, sale);
      bringLabel(isOnSale ? undefined : label, sale, line);
    }
  }

  /** What the sale's customer, or their group, always gets off. */
  get usualOffer(): Omit<Offer, 'by'> | undefined {
    const preference = this.#preferenceInForce();
    return preference && this.#labelOf(preference);
  }

  #preferenceInForce(): ContactPreferences | undefined {
    const sale = this.#state.currentTransaction;
    return sale && isSame(this.#party, partyOf(sale)) ? this.selectedPreference : undefined;
  }

  #selectPriceBookOf(preference: ContactPreferences | undefined): void {
    const books = this.#state.Store?.PriceBooks;
    this.selectedPriceBook.set(books?.find(({ PriceBookId }) => PriceBookId === preference?.PriceBookId));
  }

  #labelOf({ SurchargeDiscountId: ofItems, EntireTransactionSurchargeDiscountId: ofSale }: ContactPreferences) {
    const labels = this.#state.Store?.SurchargeDiscountLabels;
    const label = labels?.find(({ SurchargeDiscountLabelId: id }) => id === (ofItems || ofSale));
    return label && { ...label, isShare: !ofItems };
  }
}

function partyOf({ TransactionId: saleId, Customer, CustomerId, CustomerGroupContactId }: Transaction): Party {
  return { saleId, contactId: Customer?.ContactId || CustomerId || CustomerGroupContactId || '' };
}

function isSame(party: Party | undefined, { saleId, contactId }: Party): boolean {
  return party?.saleId === saleId && party.contactId === contactId;
}

function bringLabel(label: Omit<Offer, 'by'> | undefined, sale: Transaction, line: TransactionDetail): void {
  setOffer(line, 'customer', label && mayCome(label, sale, line) ? label : undefined);
}
