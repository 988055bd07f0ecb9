import type { Dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import type { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '../contact/contact';
import { Entity } from '../entity';
import { loadCustomer } from '../invoice/billed-customer';
import { reviveDates } from '../transaction/rebuild';
import type { Transaction } from '../transaction/transaction';

/** The recurring billing of one customer: a template transaction, billed again at a fixed interval. */
export class Subscriber extends Entity {
  #customerLoaded = Promise.resolve();
  override Controller = 'Subscribers';
  SubscriberId: string = newGuid();
  StoreId?: string;
  CompanyId?: string;
  Name?: string;
  ContactId?: string;
  Customer?: Contact | null;
  IsActive = true;
  /** A recurring transaction rather than a subscription. */
  IsRecurringTransaction?: boolean;

  Days = 0;
  Months = 0;
  Years = 0;
  StartDate?: Dayjs | null;
  DueDateTime?: Dayjs | null;
  NextDueDateTime?: Dayjs | null;
  LastProcessed?: Dayjs | null;
  IntroductoryDays = 0;
  IntroductoryDiscountPercentage = 0;

  AutoPayment?: boolean;
  MaxAttempts = 1;
  AttemptIntervalDays = 1;
  FailedAttempts?: number;

  /** The JSON text of `Transaction`, without its point and credit rows. */
  TransactionCopy = '';
  Transaction?: Transaction;
  ExtraData?: string | null;
  ExtraDataArray: NameValue[] = [];

  /** Completes when the customer that `updateFrom` looks up has been set. */
  get customerLoaded(): Promise<void> {
    return this.#customerLoaded;
  }

  /** The lines of the sale with their total, and the interval. */
  override get inseparable() {
    return [['TransactionCopy'], ['Days', 'Months', 'Years']];
  }

  override get listKeys() {
    return { ExtraData: 'Key' };
  }

  override writeTexts(): void {
    this.TransactionCopy = Utilities.stringify(this.Transaction);
    this.writeExtraData();
  }

  /** Writes the edited pairs into the text that is saved. */
  writeExtraData(): void {
    this.ExtraData = Utilities.stringify(this.ExtraDataArray.map(({ Key, Value }) => ({ Key, Value })));
  }

  protected override rebuild(source: object): void {
    const { TransactionCopy, ExtraData } = source as Partial<Subscriber>;
    this.copyFrom(source);
    reviveDates(this, 'StartDate', 'NextDueDateTime', 'DueDateTime', 'LastProcessed');
    this.#customerLoaded = loadCustomer(this, this.services);
    this.Transaction = this.#templateFrom(TransactionCopy);
    if (ExtraData) this.ExtraDataArray = Utilities.parseJson<NameValue[]>(ExtraData) ?? [];
  }

  /** Another store's template names items and taxes that this store does not know. */
  #templateFrom(json: string | undefined): Transaction {
    const { modelFactory, stateProvider } = this.services;
    const template = modelFactory.createTransaction();
    if (json && stateProvider.Store && stateProvider.Store.StoreId === this.StoreId) {
      template.updateFrom({ ...Utilities.parseJson<object>(json), InStoreCredits: [], LoyaltyPoints: [] });
      // Older ones can have been made while an order was being paid, which locks its lines.
      for (const line of template.TransactionDetails) line.isEditable = true;
    }
    return template;
  }
}
