import { inject, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { type PriceBook, termsIn } from '@model/catalogue/price-book';
import type { ContactPreferences } from '@model/contact/contact-preferences';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { firstValueFrom } from 'rxjs';
import { saveLocally } from '../current-sale';
import { hasDiscount } from '../discounts/apply-label';
import { bringLabel, offerLabel, offerShare } from '../discounts/offer-label';
import { hasAgreedLine, isAgreed, isSettled } from './agreed-prices';

/** The price book and the customer preference of the current sale, and what they do to its lines. */
export class SalePricing {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);

  readonly selectedPriceBook = signal<PriceBook | undefined>(undefined);
  selectedPreference: ContactPreferences | undefined;
  /** The sale for which a preference was last resolved, or is being resolved. */
  preferenceTransactionId: string | undefined;

  forgetPreference(): void {
    this.selectedPreference = undefined;
    this.preferenceTransactionId = undefined;
  }

  /** The customer's preference or their group's; the cashier decides when both have one. */
  async getPreference(): Promise<ContactPreferences | undefined> {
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
    if (this.preferenceTransactionId !== this.#state.currentTransaction?.TransactionId) this.forgetPreference();
    this.#selectPriceBookOf(this.selectedPreference);
  }

  /**
   * Puts the preference in force for what is added next.
   * @param options `isChosen`: the customer has just been chosen, and brings it to what is on the sale already;
   * `isRemoved`: they have just left, and take their taxes along, while the prices stay
   */
  async updatePreference({ isChosen = false, isRemoved = false } = {}): Promise<void> {
    const saleId = this.#state.currentTransaction?.TransactionId;
    // Set before the question, so that a refresh of the sale does not ask it again.
    this.preferenceTransactionId = saleId;
    const preference = this.selectedPreference ?? (await this.getPreference());
    const sale = this.#state.currentTransaction;
    if (!sale || sale.TransactionId !== saleId) return;
    this.selectedPreference = preference;
    const lines = sale.TransactionDetails.filter((line) => !isSettled(sale, line));
    // A repeated order comes with lines that were taxed as its customer was then.
    const isRepeated = !sale.customerTerms;
    const taxed = lines.filter((line) => isChosen || isRemoved || (isRepeated && !isAgreed(sale, line)));
    for (const line of taxed) line.taxAs(preference?.ownTaxes);
    sale.customerTerms = { taxes: preference?.ownTaxes };
    if (preference) {
      this.#selectPriceBookOf(preference);
      const isUntouched = !sale.TransactionDetails.length && !hasDiscount(sale);
      if (isChosen || isUntouched) this.#updateSurchargeDiscount(sale, lines, preference);
    }
    if (isChosen || isRemoved || taxed.length) saveLocally(sale);
    else sale.refreshCalculations();
  }

  /** Gives a line that is about to be added the price book's price, or else the preference's label. */
  priceLine(line: TransactionDetail): void {
    if (line.Item.SoldBy) line.Amount ||= 1;
    const book = this.selectedPriceBook();
    if (!book) {
      const ofItems = this.#label(this.selectedPreference?.SurchargeDiscountId);
      const ofSale = this.#label(this.selectedPreference?.EntireTransactionSurchargeDiscountId);
      if (ofItems) offerLabel(line, 'customer', ofItems);
      // On a return, a discount on the whole sale would be one on the goods that come back, too.
      else if (ofSale && this.#state.currentTransaction?.returnedSale) offerShare(line, 'customer', ofSale);
      return;
    }
    const terms = termsIn(book, line.ItemId);
    if (!terms) return;
    line.Price = line.OriginalPrice = terms.price;
    if (terms.minutes) line.TurnaroundTimeMinutes = terms.minutes;
  }

  #selectPriceBookOf(preference: ContactPreferences | undefined): void {
    const books = this.#state.Store?.PriceBooks;
    this.selectedPriceBook.set(books?.find(({ PriceBookId }) => PriceBookId === preference?.PriceBookId));
  }

  #updateSurchargeDiscount(
    sale: Transaction,
    lines: readonly TransactionDetail[],
    preference: ContactPreferences,
  ): void {
    const { SurchargeDiscountId: ofItems, EntireTransactionSurchargeDiscountId: ofSale } = preference;
    for (const line of lines) bringLabel(line, this.#label(ofItems), { isAgreed: isAgreed(sale, line) });
    if (lines.length < sale.TransactionDetails.length) return;
    bringLabel(sale, this.#label(ofItems ? '' : ofSale), { isAgreed: hasAgreedLine(sale) });
  }

  #label(id: string | undefined): SurchargeDiscountLabel | undefined {
    return this.#state.Store?.SurchargeDiscountLabels.find((label) => label.SurchargeDiscountLabelId === id);
  }
}
