import { CurrencyPipe, DecimalPipe } from '@angular/common';
import { afterNextRender, Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogRef } from '@angular/material/dialog';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { Busy } from '@shared/busy/busy';
import { EmptyState } from '@shared/empty-state/empty-state';
import { LoadState } from '@shared/load-state/load-state';

const CATEGORY = 'SMS';
const US_PRICE_PER_MESSAGE = 0.05;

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
  /** Its price is that of one message. */
  item: Item;
  /** The number of messages, as it is shown and credited. */
  size: string;
  quantity: number;
}

export interface TextMessagePurchase {
  paymentMethod: PaymentMethod;
  currencyCode: string;
  transaction: Transaction;
  smsPurchased: string;
}

/** Offers the packages of text-message credit, and closes with the invoice for the one chosen. */
@Component({
  selector: 'buy-text-message',
  imports: [BackToolbar, CurrencyPipe, DecimalPipe, EmptyState, LoadState, MatButton],
  host: { class: 'dialog' },
  templateUrl: './buy-text-message.html',
})
export class BuyTextMessage {
  protected readonly dialog = inject<MatDialogRef<BuyTextMessage, TextMessagePurchase>>(MatDialogRef);
  readonly #busy = inject(Busy);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  protected readonly seller = signal<StoreDetails | undefined>(undefined);
  protected readonly packages = signal<Package[]>([]);

  constructor() {
    afterNextRender(() => void this.#load());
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
    transaction.ExtraDataArray.push(new NameValue({ Key: CATEGORY, Value: size }));
    transaction.ExtraData = Utilities.stringify(transaction.ExtraDataArray);

    const paymentMethod = filled(factory.createPaymentMethod(), seller.PaymentMethod);
    this.dialog.close({ paymentMethod, currencyCode: seller.CurrencyCode, transaction, smsPurchased: size });
  }

  async #load(): Promise<void> {
    const { SubscriberId: subscriptionId, StoreId: storeId } = this.#state.Store ?? {};
    const query = toQuery({ subscriptionId, storeId, categoryNames: CATEGORY, processor: 'Vendaro' });
    const seller = await this.#busy.during(this.#http.get<StoreDetails>('admin/StoreDetails', query));
    this.#log.log(['Loaded store: ', seller]);
    if (!seller) return this.dialog.close();

    this.seller.set(seller);
    this.packages.set(this.#packagesOf(seller));
    this.#log.log(['SMS packages: ', this.packages()]);
  }

  /** The cheapest rate comes last. */
  #packagesOf({ Items = [], DefaultedToUS }: StoreDetails): Package[] {
    return Items.filter(({ Category, ItemAttributes }) => Category === CATEGORY && ItemAttributes.length)
      .map(({ Item: row, ItemAttributes: [{ Value, NumberValue }] }) => {
        const item = filled(this.#factory.createItem(), row);
        if (DefaultedToUS) item.RetailPrice = US_PRICE_PER_MESSAGE;
        return { item, size: Value, quantity: NumberValue };
      })
      .sort((a, b) => b.item.RetailPrice - a.item.RetailPrice);
  }
}
