/*
 * Fetches the customer list and prepares each record for the table: a filled contact with derived
 * totals, plus one lower-case string to search in. The preparation goes slice by slice, so a long
 * reply is not handled in one run. `load` passes each record through `#listed`, which works out
 * the amounts before it gathers the search text.
 */
import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { listOrNull } from '@core/storage/report-reader';
import { inSlices } from '@core/utilities/slices';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { roundToCents } from '@model/transaction/line-amounts';
import { firstValueFrom } from 'rxjs';

export interface ListedCustomer {
  contact: Contact;
  /** Its fields in lower case, for the filter. */
  text: string;
}

interface Query {
  reportType: number;
  fromDateString: string;
  toDateString: string;
  storeId: string;
}

const ROWS_PER_SLICE = 500;
/**
 * Anchored at both ends, so a note that merely contains such a key can still be searched.
 */
const GUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

@Injectable({ providedIn: 'root' })
export class ListedCustomers {
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);

  /** Null when the call fails. */
  async load(query: Query, storeIds: string[]): Promise<ListedCustomer[] | null> {
    // The query travels in the address and the store ids in the body.
    const path = `CustomersReport/GetCustomersList?${toQuery({ ...query })}`;
    const records = listOrNull(await firstValueFrom(this.#http.postObject<object[]>(path, storeIds)));
    if (!records) return null;

    const customers: ListedCustomer[] = [];
    for await (const slice of inSlices(records, ROWS_PER_SLICE))
      customers.push(...this.#log.muted(() => slice.map((record) => this.#listed(record))));
    return customers;
  }

  #listed(record: object): ListedCustomer {
    // A contact would otherwise take today for the day of its last transaction.
    const contact = filled(this.#factory.createContact(), { LastTransactionDateTime: null, ...record });
    // This comes first because the balance is taken from it. With 100 before tax, 10 tax and 60
    // paid, the total is 110 and the balance 50.
    contact.TotalIncludingTax = roundToCents(contact.TotalExcludingTax + contact.TotalTax);
    contact.OutstandingBalance = roundToCents(contact.TotalIncludingTax - contact.TotalPaid);
    contact.Phone1 = contact.getPhoneNumber();

    // Keys are left out: any few digits would be found in some of them.
    const fields: unknown[] = [
      ...Object.values(record as Record<string, unknown>),
      contact.TotalIncludingTax,
      contact.OutstandingBalance,
    ];
    // Nulls, booleans and nested objects or lists are dropped, so values inside them can't be
    // found.
    const texts = fields.filter(
      (field) => typeof field === 'number' || (typeof field === 'string' && !GUID.test(field)),
    );
    // The line break keeps neighbouring fields apart: 12 and 34 are not found by searching for
    // 1234.
    return { contact, text: texts.join('\n').toLowerCase() };
  }
}
