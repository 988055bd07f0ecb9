/*
 * Works out what customers owe over a span of days and lists the transactions behind it. load
 * posts the filters, finds the contacts that the returned records refer to, and joins both into
 * accounts. getTransactions takes the customer and transaction ids of such an account and reads
 * its sales. Both share one contact lookup, which asks the device first and the back-end for the
 * rest.
 */
import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { TransactionType } from '@core/state/transaction-type';
import { listOrNull } from '@core/storage/report-reader';
import { inSlices } from '@core/utilities/slices';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { countsAsOwed } from '@model/transaction/debts';
import { roundToCents } from '@model/transaction/line-amounts';
import type { SavedTransaction } from '@model/transaction/transaction';
import { StoredVersions } from '@www/payments/gate/stored-versions';
import { firstValueFrom } from 'rxjs';
import { type Days, queryDays } from '../../frame/report-range';

export interface CustomerAccount {
  Customer: Contact;
  CustomerName: string;
  TransactionIds: string[];
  Total: number;
  TotalPaid: number;
  Outstanding: number;
}

export interface AccountFilters {
  excludePaid: boolean;
  /** Empty for all types. */
  contactType: ContactType | '';
  transactionType: TransactionType;
  storeIds: string[];
}

interface AccountRecord {
  CustomerId: string | null;
  TransactionIds: string[];
  Total: number;
  TotalPaid: number;
}

interface TransactionRecord extends Partial<Pick<SavedTransaction, 'TransactionType' | 'TransactionStatuses'>> {
  CustomerId?: string | null;
  Customer?: object | null;
}

interface TransactionsReply {
  Transactions?: TransactionRecord[];
}

const ROWS_PER_SLICE = 500;
/**
 * #salesTo takes a page shorter than pageSize to be the last one, so the loop and the query must
 * use the same number.
 */
const PAGE = { pageSize: 500, sortBy: 'TransactionDateTime', isDecending: true };

/** Reads who owes what. Each operation gives null when a call fails. */
@Injectable({ providedIn: 'root' })
export class CustomerAccounts {
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #indexedDb = inject(IndexedDbProvider);
  readonly #log = inject(LogProvider);
  readonly #versions = inject(StoredVersions);

  async load({ from, to }: Days, filters: AccountFilters): Promise<CustomerAccount[] | null> {
    const records = await this.#postForList<AccountRecord>('CustomersReport/QueryAccountsReceivable', {
      FromDate: from.toISOString(),
      ToDate: to.toISOString(),
      ExcludePaid: filters.excludePaid,
      ContactType: filters.contactType,
      TransactionType: filters.transactionType === TransactionType.All ? null : filters.transactionType,
      StoreIds: filters.storeIds,
    });
    // No records give an empty map here and so an empty array in the end, while null stands for a
    // failed call, be it for the records or for the contacts.
    const customers = records && (await this.#customersOf(records));
    if (!customers) return null;

    const accounts: CustomerAccount[] = [];
    for await (const slice of inSlices(records, ROWS_PER_SLICE))
      accounts.push(...this.#log.muted(() => slice.flatMap((record) => this.#account(record, customers))));
    return accounts;
  }

  /** The records of what is on the account. A group's are those that it was sold, whoever its members are by now. */
  async getTransactions(
    { Customer: customer, TransactionIds }: Pick<CustomerAccount, 'Customer' | 'TransactionIds'>,
    days: Days,
    { withQuotes = false } = {},
  ): Promise<object[] | null> {
    const isGroup = customer.ContactType === ContactType.Group;
    // A group is looked up by the transaction ids of its account, so the days play no part. For
    // any other customer it is the reverse: the contact id and the days decide, and the ids are
    // ignored.
    const sales = await (isGroup ? this.#versions.lookUpAll(TransactionIds) : this.#salesTo(customer, days));
    if (!sales) return null;
    // Only sales without a Customer of their own need the lookup. If it fails, the sales are still
    // listed, with Customer undefined.
    const customers = await this.#customersOf(sales.filter(({ Customer }) => !Customer));
    const listed = withQuotes ? sales : sales.filter(countsAsOwed);
    return listed.map((sale) => ({ ...sale, Customer: sale.Customer ?? customers?.get(sale.CustomerId) }));
  }

  async #salesTo({ ContactId: contactId }: Contact, days: Days): Promise<TransactionRecord[] | null> {
    const sales: TransactionRecord[] = [];
    let page: TransactionRecord[] | undefined;
    do {
      // skip is the number already read: 0, then 500, then 1000. With exactly 1000 sales the third
      // page is empty and ends the loop. A page that fails discards the earlier ones, so a partial
      // list is never returned.
      const query = toQuery({ contactId, ...queryDays(days), skip: sales.length, ...PAGE });
      const call = this.#http.get<TransactionsReply>('Transactions/GetByCustomerId', query);
      page = (await firstValueFrom(call))?.Transactions;
      if (!page) return null;
      sales.push(...page);
    } while (page.length === PAGE.pageSize);
    return sales;
  }

  #account({ CustomerId, TransactionIds, Total, TotalPaid }: AccountRecord, customers: Map<unknown, object>) {
    // flatMap in load drops an empty array, so a record whose customer is null or found nowhere
    // yields no account.
    if (!customers.has(CustomerId)) return [];
    const Customer = filled(this.#factory.createContact(), customers.get(CustomerId));
    // Subtracting floats leaves a residue: 0.3 - 0.1 gives 0.19999999999999998, which is rounded
    // to 0.2.
    const Outstanding = roundToCents(Total - TotalPaid);
    return { Customer, CustomerName: Customer.DisplayName ?? '', TransactionIds, Total, TotalPaid, Outstanding };
  }

  /** By id. Those that the device lacks come from the back-end, or the debt would read too low. */
  async #customersOf(records: readonly Pick<TransactionRecord, 'CustomerId'>[]): Promise<Map<unknown, object> | null> {
    // The Set makes each customer be asked for once, however many records name it. Null or empty
    // ids vanish because flatMap flattens the [].
    const ids = [...new Set(records.flatMap(({ CustomerId }) => CustomerId || []))];
    const held = ids.length ? await this.#indexedDb.findContactByIdArray(ids) : [];
    const customers = new Map<unknown, object>(held.map((contact) => [contact.ContactId, contact]));

    const lacking = ids.filter((id) => !customers.has(id));
    if (lacking.length === 0) return customers;
    const fetched = await this.#postForList<{ ContactId: string }>('Contacts/FindContactByIdArray', lacking);
    for (const contact of fetched ?? []) customers.set(contact.ContactId, contact);
    // Null if the fetch failed, even when some contacts were held. An id that the back-end does
    // not return just stays out of the map.
    return fetched && customers;
  }

  async #postForList<Row>(path: string, body: unknown): Promise<Row[] | null> {
    return listOrNull(await firstValueFrom(this.#http.postObject<Row[]>(path, body)));
  }
}
