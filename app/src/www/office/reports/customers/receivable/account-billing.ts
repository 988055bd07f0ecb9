/*
 * Bills customer accounts in bulk, as long as their transactions are still owed. bill reads the
 * listed sales again, drops those in another currency, lets EarlierInvoices choose among the rest
 * and sends one invoice per account in a single request. The ids in #unconfirmed outlive a failed
 * attempt, so that a retry for the same sales sends the same invoice ids. Its result tells the
 * caller whether to reload the accounts.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { errorMessage } from '@core/utilities/error-message';
import { newGuid } from '@core/utilities/guid';
import type { Invoice } from '@model/invoice/invoice';
import { ModelFactory } from '@model/model-factory';
import { countsAsOwed } from '@model/transaction/debts';
import type { SavedTransaction } from '@model/transaction/transaction';
import { isInOtherCurrency } from '@www/counter/transaction-list/batch/other-currency';
import { EarlierInvoices } from '@www/counter/transaction-list/invoice/earlier-invoices';
import { NewerVersion } from '@www/payments/gate/newer-version';
import { type Days, queryDays } from '../../frame/report-range';
import type { AccountFilters, CustomerAccount } from './customer-accounts';

const NOT_CREATED = 'The invoices could not be created. Please check your connection and try again.';
const NOTHING_OWED = 'Nothing is owed there now. A quote is billed once it has been converted.';
const OTHER_CURRENCY = 'What is owed in another currency was left out. Its own store can bill it.';
const CREATED = {
  title: 'Invoices created',
  text: 'All bulk invoices are created. Click "View invoices" to check your invoices under "Reports -> Bulk invoices".',
  yes: 'View invoices',
  no: 'Continue',
};

/** Has the back-end make one bulk invoice for each account. */
@Injectable({ providedIn: 'root' })
export class AccountBilling {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #earlier = inject(EarlierInvoices);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #newerVersion = inject(NewerVersion);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  /** The ids of invoices that may have been stored, by what they bill: trying again must not bill twice. */
  readonly #unconfirmed = new Map<string, string>();

  /** Bills what is owing by now. Tells whether the accounts are done with, and so out of date. */
  async bill(
    listed: CustomerAccount[],
    query: { days: Days; filters: AccountFilters },
    dueDate: Dayjs,
  ): Promise<boolean> {
    const found = await this.#stillOwing(listed, query.filters);
    // Stays undefined when the read failed, which the lines below keep apart from an empty list.
    const owing = found?.filter((sale) => !isInOtherCurrency(sale, this.#state));
    // Unequal lengths mean that sales in another currency were dropped, and the remaining ones are
    // still billed. After a failed read both lengths are undefined and so equal, which leaves the
    // message to the next branch.
    if (found?.length !== owing?.length) this.#toasts.toastError(OTHER_CURRENCY);
    else if (!owing?.length) this.#toasts.toastError(owing ? NOTHING_OWED : NOT_CREATED);
    // An empty list gives true, because the listed accounts are out of date; a failed read gives
    // false, so the caller leaves them as they are.
    if (!owing?.length) return !!owing;
    // The ids left by an earlier attempt at the same sales; an account without one adds nothing.
    const own = withOnly(owing, listed).flatMap((account) => this.#unconfirmed.get(keyOf(account)) ?? []);
    const billed = await this.#earlier.choose(owing, own);
    // Nothing was chosen, so nothing is sent and the accounts remain as listed.
    if (!billed.length) return false;
    const accounts = withOnly(billed, listed);
    // Building the invoices also records their ids, which has to happen before the request so that
    // they survive a lost answer.
    const body = accounts.map((account) => this.#createInvoiceFromCustomerAccount(account, dueDate));
    const { excludePaid, contactType } = query.filters;
    const registerId = this.#state.currentRegister?.RegisterId;
    const path = `CustomersReport/GenerateBulkInvoices?${toQuery({ ...queryDays(query.days), excludePaid, registerId, contactType })}`;

    const outcome = await this.#busy.during(this.#http.send({ method: 'POST', path, body }));
    // Only an answer counts as success. A refusal shows its own message and the rest get the
    // general one; in both cases the ids stay recorded for another try.
    if (outcome?.kind !== 'answered') {
      this.#toasts.toastError(outcome?.kind === 'refused' ? errorMessage(outcome.error) : NOT_CREATED);
      return false;
    }
    // The invoices are confirmed, so a later bill for the same sales may get a new id.
    for (const account of accounts) this.#unconfirmed.delete(keyOf(account));
    // Either choice ends in true; declining just skips the navigation.
    if (await this.#dialogs.confirm(CREATED))
      await this.#router.navigateByUrl(`${this.#state.appRoot}reports/invoices/list`);
    return true;
  }

  /** Without what was paid or undone since the report was loaded. Null when that cannot be read. */
  async #stillOwing(accounts: CustomerAccount[], { excludePaid }: AccountFilters): Promise<SavedTransaction[] | null> {
    const listed = accounts.flatMap(({ TransactionIds }) => TransactionIds);
    const rows = await this.#busy.during(this.#newerVersion.read(listed.map((TransactionId) => ({ TransactionId }))));
    // Anything but an array counts as a failed read, not as nothing owed.
    if (!Array.isArray(rows)) return null;
    // With excludePaid, a sale with exactly 0 due is left out even if it counts as owed.
    return rows.filter((row) => countsAsOwed(row) && !(excludePaid && row.Calc_TotalDue === 0));
  }

  #createInvoiceFromCustomerAccount(account: CustomerAccount, dueDate: Dayjs): Invoice {
    const { Customer, TransactionIds } = account;
    // Reuses the id of an unconfirmed attempt if there is one, and records it in either case.
    const InvoiceId = this.#unconfirmed.get(keyOf(account)) ?? newGuid();
    this.#unconfirmed.set(keyOf(account), InvoiceId);
    // Lays the account's values over a fresh invoice. The transaction ids travel as JSON text, and
    // both dates are cut to the start of their day.
    return Object.assign(this.#factory.createInvoice(), {
      InvoiceId,
      InvoiceDate: dayjs().startOf('day'),
      DueDate: dueDate.startOf('day'),
      TransactionIds: JSON.stringify(TransactionIds),
      Customer,
      ContactId: Customer.ContactId,
      Email: Customer.Email,
    });
  }
}

/**
 * Narrows copies of the accounts to the given sales and drops those left with none, keeping the
 * order. With sales 1 and 3, accounts holding 1, 2 and 4 alone become one account holding 1.
 */
function withOnly(sales: SavedTransaction[], accounts: CustomerAccount[]): CustomerAccount[] {
  const ids = new Set(sales.map(({ TransactionId }) => TransactionId));
  return accounts
    .map((account) => ({ ...account, TransactionIds: account.TransactionIds.filter((id) => ids.has(id)) }))
    .filter(({ TransactionIds }) => TransactionIds.length);
}

/**
 * Contact c with sales a and b gives c,a,b. Another set or order of sales makes another key, and
 * so another invoice id.
 */
function keyOf({ Customer, TransactionIds }: CustomerAccount): string {
  return [Customer.ContactId, ...TransactionIds].join();
}
