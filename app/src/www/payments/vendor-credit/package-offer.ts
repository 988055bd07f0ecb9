/*
 * Loads the store that sells a kind of credit, lists its packages and turns the chosen one into an
 * unpaid invoice. A subclass supplies credit, whose category picks the packages and names the size
 * on the invoice. #init fills seller and packages after the first render, and buyNow closes the
 * dialog with a Purchase, which the opener has to pay for and post with invoiceCall. Closing with
 * nothing means no purchase.
 */
import { DecimalPipe } from '@angular/common';
import { afterNextRender, Directive, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { type BackendCall, toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { formatInCurrency } from '@core/utilities/money';
import { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';

/** What `package-offer.html` uses. */
export const OFFER_PARTS = [DecimalPipe, KIT];

/**
 * Replaces the store's price of one unit when DefaultedToUS is set: 1000 units then cost 50.
 */
const US_UNIT_PRICE = 0.05;

interface Credit {
  /** The packages' category in the maker's store, and the key under which an invoice names its size. */
  category: string;
  title: string;
  icon: string;
  query?: Record<string, string>;
}

/** The maker's own store, which sells the credit. */
interface StoreDetails {
  /** This company, as a customer there. */
  Customer: object;
  Taxes: object[];
  Categories: object[];
  CurrencyCode: string;
  PaymentMethod: object;
  Items?: { Item: object; ItemAttributes: { Value: string; NumberValue: number }[]; Category: string }[];
  DefaultedToUS?: boolean;
}

interface Package {
  /** Its price is that of one unit. */
  item: Item;
  /** The number of credits, as it is shown and credited. */
  size: string;
  /**
   * Multiplies the unit price and becomes the quantity on the invoice line; the credits counted
   * come from size instead.
   */
  quantity: number;
}

export interface Purchase {
  paymentMethod: PaymentMethod;
  currencyCode: string;
  transaction: Transaction;
  purchased: number;
}

/**
 * Takes plain data as well as a Transaction, so a stored copy can be sent too. Company and store
 * come from the invoice, not from the session.
 */
export function invoiceCall(invoice: Pick<Transaction, 'CompanyId' | 'StoreId'>): BackendCall {
  const path = `Transactions?${toQuery({ companyId: invoice.CompanyId, storeId: invoice.StoreId })}`;
  return { method: 'POST', path, body: invoice, checkToken: false };
}

/** Offers the packages of one kind of credit, and closes with the invoice for the one chosen. */
@Directive({ host: { class: 'dialog' } })
export abstract class PackageOffer {
  protected abstract readonly credit: Credit;
  protected readonly dialog = inject<MatDialogRef<PackageOffer, Purchase>>(MatDialogRef);
  readonly #busy = inject(Busy);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  protected readonly seller = signal<StoreDetails | undefined>(undefined);
  protected readonly packages = signal<Package[]>([]);

  constructor() {
    // Waiting for the render also lets the subclass set credit, which is still undefined while
    // this constructor runs.
    afterNextRender(() => void this.#init());
  }

  protected priceOf({ item, quantity }: Package, { CurrencyCode }: StoreDetails): string {
    return formatInCurrency(item.RetailPrice * quantity, { CurrencyCode, CurrencyDisplay: 'symbol-narrow' });
  }

  protected buyNow({ item, size, quantity }: Package, seller: StoreDetails): void {
    const factory = this.#factory;
    const customer = filled(factory.createContact(), seller.Customer);
    const transaction = Object.assign(factory.createTransaction(), {
      Customer: customer,
      CustomerId: customer.ContactId,
      CompanyId: customer.CompanyId,
      StoreId: item.StoreId,
    });
    const line = item.makeTransactionDetailStandAlone(
      fillAll(factory.createCategory, seller.Categories),
      fillAll(factory.createTax, seller.Taxes),
    );
    line.Quantity = quantity;
    transaction.addTransactionDetail(line, { persist: false });
    transaction.ExtraDataArray = [new NameValue({ Key: this.credit.category, Value: size })];
    // Made once the array is complete, because the text and the array must agree. A Route package
    // of size '500' gives the key 'Route' with the value '500'.
    transaction.ExtraData = Utilities.stringify(transaction.ExtraDataArray);

    const paymentMethod = filled(factory.createPaymentMethod(), seller.PaymentMethod);
    // Size has to be a plain numeral: '500' gives 500, while '1,000' would give NaN.
    this.dialog.close({ paymentMethod, currencyCode: seller.CurrencyCode, transaction, purchased: Number(size) });
  }

  async #init(): Promise<void> {
    const { SubscriberId: subscriptionId, StoreId: storeId } = this.#state.Store ?? {};
    const query = toQuery({ subscriptionId, storeId, categoryNames: this.credit.category, ...this.credit.query });
    const seller = await this.#busy.during(this.#http.get<StoreDetails>('admin/StoreDetails', query));
    this.#log.log(['Loaded store: ', seller]);
    // Without the seller's details there is nothing to offer, and the opener sees a purchase given
    // up.
    if (!seller) return this.dialog.close();

    this.seller.set(seller);
    this.packages.set(this.#packagesOf(seller));
    this.#log.log([`${this.credit.category} packages: `, this.packages()]);
  }

  /** The cheapest rate comes last. */
  #packagesOf({ Items = [], DefaultedToUS }: StoreDetails): Package[] {
    // Only an item's first attribute is used, its Value as the size and its NumberValue as the
    // quantity. An item without attributes would make the destructuring below throw, so it is left
    // out here.
    return Items.filter(({ Category, ItemAttributes }) => Category === this.credit.category && ItemAttributes.length)
      .map(({ Item: row, ItemAttributes: [{ Value, NumberValue }] }) => {
        const item = filled(this.#factory.createItem(), row);
        // All packages then cost the same per unit, and the stable sort below keeps the store's
        // order.
        if (DefaultedToUS) item.RetailPrice = US_UNIT_PRICE;
        return { item, size: Value, quantity: NumberValue };
      })
      .sort((a, b) => b.item.RetailPrice - a.item.RetailPrice);
  }
}
