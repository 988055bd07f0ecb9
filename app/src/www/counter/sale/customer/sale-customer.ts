import { inject, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { isBeingPlaced } from '@model/transaction/debts';
import { linkGroup } from '@model/transaction/linked-group';
import type { Transaction } from '@model/transaction/transaction';
import { CustomerLookup } from '@shared/finder/customer-lookup';
import { ItemCodes } from '@shared/finder/item-search';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import { MAY_NOT_EDIT_CONTACT } from '@www/counter/contacts/contact-dialogs';
import { setCustomer } from '@www/counter/contacts/moved-address';
import { saveLocally } from '../current-sale';
import { SaleChangeGuard } from '../payments/sale-change-guard';
import type { SalePricing } from '../pricing/sale-pricing';
import { SaleSaver } from '../sale-saver';
import { firstValueFrom } from 'rxjs';
import { CustomerDialogs } from './customer-dialogs';
import { CustomerFigures } from './customer-figures';

/** Whoever has scanned a card is told by then that it is not forgotten. */
const SLOW_MS = 1000;

/** Who the current sale is for: its customer, customer group and referrer. */
export class SaleCustomer {
  readonly #contacts = inject(ContactDialogs);
  readonly #dialogs = inject(CustomerDialogs);
  readonly #factory = inject(ModelFactory);
  readonly #figures = new CustomerFigures();
  readonly #guard = inject(SaleChangeGuard);
  readonly #itemCodes = inject(ItemCodes);
  readonly #log = inject(LogProvider);
  readonly #saver = inject(SaleSaver);
  readonly #lookup = inject(CustomerLookup);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #pricing: SalePricing;
  /** Counts the cards and the choices of a customer, so that the last of them holds, whenever its reply comes. */
  #steps = 0;
  #chosenAt = 0;
  /** They came without a customer. Whoever has added one can correct it until the order is saved. */
  readonly #lackedCustomer = new WeakSet<Transaction>();
  /** Their cashier has sent the usual customer away, who must not come back by themselves. */
  readonly #forStrangers = new WeakSet<Transaction>();

  /** The finder of the toolbar is open. */
  readonly isSearchMode = signal(false);

  constructor(pricing: SalePricing) {
    this.#pricing = pricing;
  }

  selectContact(contact: Contact, { isChosen = true } = {}): void {
    if (!this.#mayBecome(contact) || !this.#guard.checkPayments('Cannot select a new customer.')) return;
    this.#give(contact);
    this.isSearchMode.set(false);
    void this.#figures.loadCustomerDetails(contact.ContactId);
    this.#resolvePreference({ isChosen });
  }

  /**
   * Puts the register's usual customer on a sale that nobody has begun, and tells whether they came.
   * @param options `isLate`: they became known after the cart was opened, where they may stand already
   */
  welcomeUsual(contact: Contact | null | undefined, { isLate = false } = {}): boolean {
    const { currentBundleItem, currentSubscriber, currentTransaction: sale, editAction } = this.#state;
    if (!contact || !sale) return false;
    const isTask = sale.Id || sale.returnedSale || editAction || currentBundleItem || currentSubscriber;
    if (isTask || sale.CustomerGroupContactId || this.#state.inHand().content) return false;
    // A new sale is born with them, but without a `CustomerId`.
    if (isLate ? this.#forStrangers.has(sale) || this.isSearchMode() : sale.CustomerId) return false;
    this.selectContact(contact);
    return true;
  }

  /** It counts for the sale that it was scanned for, wherever that is when the reply comes. */
  async takeCard(code: string): Promise<void> {
    const sale = this.#state.currentTransaction;
    const scannedAt = ++this.#steps;
    const telling = setTimeout(() => this.#toasts.toast(`${code} is still being looked up.`), SLOW_MS);
    const contact = await firstValueFrom(this.#lookup.withSearchableId(code), { defaultValue: undefined });
    clearTimeout(telling);
    if (!contact) return this.#itemCodes.tellNotFound(code);

    const isCustomer = contact.ContactType !== ContactType.Referrer && contact.ContactType !== ContactType.Group;
    const { currentTransaction, isSavingSale } = this.#state;
    const isOpen = !!sale && sale === currentTransaction && !isSavingSale && !this.#saver.isClosed(sale);
    const hasGivenWay = isCustomer && this.#chosenAt > scannedAt;
    if (isOpen && !hasGivenWay) {
      this.foundBySearchableId(contact);
      if (isCustomer) this.#chosenAt = scannedAt;
    } else if (sale?.CustomerId !== contact.ContactId) {
      this.#toasts.toastError(`${contact.DisplayName} was found too late for that sale.`);
    }
  }

  /** Also takes a group that was chosen from a menu. */
  foundBySearchableId(contact: Contact): void {
    this.isSearchMode.set(false);
    const { ContactId, ContactType: type } = contact;
    if (type !== ContactType.Referrer && type !== ContactType.Group) return this.selectContact(contact);
    if (!this.#guard.mayEdit()) return;
    if (type === ContactType.Referrer) {
      this.#change((sale) => (sale.ReferrerContactId = ContactId));
      this.#toasts.toast('Referrer added');
    } else {
      this.#change((sale) => linkGroup(sale, ContactId));
      this.#resolvePreference();
      this.#toasts.toast('Customer group added');
    }
  }

  async addNewContact(searchStr: string): Promise<void> {
    if (!this.#mayBecome() || !this.#guard.checkPayments('Cannot add a new customer.')) return;
    const isSameSale = this.#watchSale();
    const contact = await this.#dialogs.edit({ searchStr });
    this.isSearchMode.set(false);
    if (!contact || !isSameSale()) return;

    // A new contact has no history to load.
    const customerSince = contact.InsertDateTime.toISOString();
    this.#state.customerDiscountUsage = { contactId: contact.ContactId, counts: {}, customerSince };
    this.#give(contact);
    this.#resolvePreference();
  }

  /** Asks for the customer in a dialog. */
  async addCustomer(): Promise<void> {
    if (!this.#mayBecome()) return;
    const isSameSale = this.#watchSale();
    const found = await this.#dialogs.find();
    if (!found || !isSameSale()) return;
    if (typeof found === 'string') return this.addNewContact(found);
    // Found by its card.
    if (found.ContactType === ContactType.Group) return this.foundBySearchableId(found);
    this.#give(filled(this.#factory.createContact(), found));
    void this.#figures.loadCustomerDetails(found.ContactId);
    this.#resolvePreference();
  }

  async editContact(contact: Contact): Promise<void> {
    if (!this.#guard.checkPayments('Cannot edit the customer.')) return;
    if (!this.#state.currentStoreUser?.Role?.canEditContact) {
      this.#toasts.toast(MAY_NOT_EDIT_CONTACT);
      return;
    }
    this.#log.log('Editing the customer: ');
    const isSameSale = this.#watchSale();
    const before = pricingOf(contact);
    const edited = await this.#dialogs.edit({ contactId: contact.ContactId });
    if (!edited || !isSameSale()) return;
    const customer = filled(contact, edited);
    // A corrected phone number changes no price.
    this.selectContact(customer, { isChosen: pricingOf(customer) !== before });
  }

  /** The price book, and what the preference did to the prices, stay. */
  removeCustomer(): void {
    if (!this.#mayBecome() || !this.#guard.checkPayments('Cannot remove the customer.')) return;
    this.#state.customerDiscountUsage = undefined;
    this.#change((sale) => {
      setCustomer(sale, null);
      this.#forStrangers.add(sale);
    });
    this.#toasts.toast('Customer removed from the transaction');
    this.#resolvePreference({ isRemoved: true });
  }

  removeReferrer(): void {
    if (!this.#guard.mayEdit()) return;
    this.#change((sale) => (sale.ReferrerContactId = ''));
    this.#toasts.toast('Referrer removed');
  }

  removeGroup(): void {
    const sale = this.#state.currentTransaction;
    if (!sale || !this.#guard.mayEdit()) return;
    const customer = sale.Customer;
    // Until it is placed, it stays with the group that its customer belongs to.
    const isUngrouped = !isBeingPlaced(sale);
    this.#change(() => linkGroup(sale, null));
    const isChosen = !!customer?.Preferences;
    this.#pricing.forgetPreference();
    if (isChosen || isUngrouped) this.#pricing.selectedPreference = customer?.ContactPreferences;
    void this.#pricing.updatePreference({ isChosen, isRemoved: !isChosen, isUngrouped });
    this.#toasts.toast('Customer group removed');
  }

  showTransactionHistory(contact: Contact): Promise<void> {
    this.#log.log('Showing transaction histroy for the customer: ');
    return this.#contacts.showPage(contact);
  }

  /** Safe to call on every refresh. */
  applyPreferenceForCurrentTransaction(): void {
    const sale = this.#state.currentTransaction;
    if (!sale) return;
    if (sale.CustomerId && this.#state.customerDiscountUsage?.contactId !== sale.CustomerId) {
      void this.#figures.loadCustomerDetails(sale.CustomerId);
    }
    void this.#pricing.follow(sale);
  }

  #mayBecome(customer?: Contact): boolean {
    const sale = this.#state.currentTransaction;
    if (sale && !sale.Customer) this.#lackedCustomer.add(sale);
    const isTheirs = !!customer && sale?.Customer?.ContactId === customer.ContactId;
    return !sale || isTheirs || this.#lackedCustomer.has(sale) || this.#guard.mayEdit();
  }

  /** A dialog's slow save must not give its customer to the next sale. */
  #watchSale(): () => boolean {
    const sale = this.#state.currentTransaction;
    return () => this.#state.currentTransaction === sale;
  }

  #resolvePreference(change: { isChosen?: boolean; isRemoved?: boolean } = { isChosen: true }): void {
    this.#pricing.forgetPreference();
    void this.#pricing.updatePreference(change);
  }

  #give(customer: Contact): void {
    this.#change((sale) => {
      setCustomer(sale, customer);
      offerAddress(sale, customer);
    });
  }

  /** The points that its payments have earned go to whoever refers it now. `setCustomer` moves its customer's. */
  #change(edit: (sale: Transaction) => unknown): void {
    const sale = this.#state.currentTransaction;
    if (!sale) return;
    const { CustomerId, ReferrerContactId } = sale;
    edit(sale);
    if (sale.CustomerId !== CustomerId) this.#chosenAt = ++this.#steps;
    sale.movePointsFrom({ Customer: sale.Customer, ReferrerContactId });
    saveLocally(sale);
  }
}

/** What decides the prices of whoever buys. */
function pricingOf({ ContactId, ContactGroupId, ContactPreferences: preferences }: Contact): string {
  const { PriceBookId, SurchargeDiscountId, EntireTransactionSurchargeDiscountId } = preferences;
  const { UseTransactionTaxes, Taxes } = preferences;
  const labels = [PriceBookId, SurchargeDiscountId, EntireTransactionSurchargeDiscountId];
  return JSON.stringify([ContactId, ContactGroupId, ...labels, UseTransactionTaxes || Taxes].map((own) => own || ''));
}

/** A delivery goes to the customer's address, unless it has one already. */
function offerAddress(sale: Transaction, { address }: Contact): void {
  if (!address.getText()) return;
  const isPickup = sale.TransactionType === TransactionType.PickupDelivery;
  if (isPickup) sale.PickupAddress ||= Utilities.stringify(address);
  if (isPickup || sale.TransactionType === TransactionType.DropDelivery) {
    sale.DeliveryAddress ||= Utilities.stringify(address);
  }
}
