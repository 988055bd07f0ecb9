import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ReportReader } from '@core/storage/report-reader';
import { dayjs } from '@core/utilities/dates';
import { escapeHtml } from '@core/utilities/escape-html';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { invoiceNumberIn, StoredVersions } from '@www/payments/gate/stored-versions';
import { firstValueFrom, from, map, mergeMap, takeWhile, toArray } from 'rxjs';

type Billed = Pick<Transaction, 'TransactionId' | 'TransactionDateTime' | 'Calc_TotalDue'>;

interface InvoiceRow {
  Invoice: { Id: number; InvoiceId: string; TransactionIds: string };
}

/** As many calls as a browser makes side by side. */
const CALLS_AT_ONCE = 6;

/** On two bulk invoices, a debt or a credit counts twice for its customer, so whoever bills it again is asked first. */
@Injectable({ providedIn: 'root' })
export class EarlierInvoices {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #reader = inject(ReportReader);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #versions = inject(StoredVersions);

  /**
   * The sales that are to be billed; none when the user thinks better of it.
   *
   * @param own the ids of invoices that an earlier try may have stored
   */
  async choose<T extends Billed>(sales: T[], own: readonly (string | undefined)[] = []): Promise<T[]> {
    const unsettled = sales.filter(({ Calc_TotalDue: due }) => due !== 0);
    if (!unsettled.length) return sales;
    const numbers = await this.#busy.during(this.#invoicesOf(unsettled, own));
    if (!numbers) {
      this.#toasts.toastError('The earlier invoices could not be read. Please check your connection and try again.');
      return [];
    }
    if (!numbers.size) return sales;

    const others = sales.filter((sale) => !numbers.has(sale));
    const byInvoice = Map.groupBy(numbers.keys(), (sale) => numbers.get(sale));
    const text = Array.from(
      byInvoice,
      ([number, billed]) => `${billed.map((sale) => this.#numberOf(sale)).join(', ')} on invoice ${number}`,
    );
    const question = `Billed already, and not paid yet: ${escapeHtml(text.join('; '))}. On another invoice, the customer gets a second bill for it.`;
    const answer = await firstValueFrom(
      others.length
        ? this.#dialogs.showYesNo('Billed already', question, 'Bill again', 'Leave out', 'Cancel')
        : this.#dialogs.showYesNo('Billed already', question, 'Bill again', 'Cancel'),
    );
    return answer ? sales : answer === false ? others : [];
  }

  /** The number of the invoice that each of them is on. Null when that cannot be read. */
  async #invoicesOf<T extends Billed>(
    sales: T[],
    own: readonly (string | undefined)[],
  ): Promise<Map<T, string> | null> {
    const first = Math.min(...sales.map(({ TransactionDateTime: at }) => dayjs(at).valueOf()));
    // An invoice can be dated before its orders.
    const [earliest, latest] = [dayjs(first).subtract(1, 'year'), dayjs().add(1, 'year')];
    const days = { fromDateString: earliest.format('L'), toDateString: latest.format('L') };
    const rows = await firstValueFrom(this.#reader.list<InvoiceRow>('InvoicesReport', 'InvoicesWithTotals', days));
    if (!rows) return null;
    const numbers = new Map<T, string>();
    const ownNumbers = new Set<string>();
    for (const {
      Invoice: { Id, InvoiceId, TransactionIds },
    } of rows) {
      const ids = new Set(Utilities.parseJson<string[]>(TransactionIds));
      if (own.includes(InvoiceId)) ownNumbers.add(String(Id));
      else for (const sale of sales) if (ids.has(sale.TransactionId)) numbers.set(sale, String(Id));
    }
    if ((this.#state.Company?.Stores.length ?? 0) < 2) return numbers;

    // Those were this store's invoices. Any other store can have billed its orders too, and only the order tells of it.
    const unlisted = sales.filter((sale) => !numbers.has(sale));
    const lookUp = (sale: T) => this.#versions.lookUp(sale.TransactionId).pipe(map((found) => ({ sale, found })));
    const answers = from(unlisted).pipe(
      mergeMap(lookUp, CALLS_AT_ONCE),
      // On a dead line, every further call would wait and complain anew.
      takeWhile(({ found }) => !!found, true),
      toArray(),
    );
    for (const { sale, found } of await firstValueFrom(answers)) {
      if (!found) return null;
      const number = invoiceNumberIn(found.warning);
      if (number && !ownNumbers.has(number)) numbers.set(sale, number);
    }
    return numbers;
  }

  /** Rows come without it. */
  #numberOf(sale: Billed): string {
    return filled(this.#factory.createTransaction(), sale).TransactionIds;
  }
}
