import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { ReportReader } from '@core/storage/report-reader';
import { dayjs } from '@core/utilities/dates';
import { escapeHtml } from '@core/utilities/escape-html';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';

type Billed = Pick<Transaction, 'TransactionId' | 'TransactionDateTime' | 'Calc_TotalDue'>;

interface InvoiceRow {
  Invoice: { Id: number; InvoiceId: string; TransactionIds: string };
}

/** An unpaid order on two bulk invoices gives its customer two bills, so whoever bills it again is asked first. */
@Injectable({ providedIn: 'root' })
export class EarlierInvoices {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #reader = inject(ReportReader);
  readonly #toasts = inject(ToastProvider);

  /**
   * The sales that are to be billed; none when the user thinks better of it.
   *
   * @param own the ids of invoices that an earlier try may have stored
   */
  async choose<T extends Billed>(sales: T[], own: readonly (string | undefined)[] = []): Promise<T[]> {
    const owing = sales.filter(({ Calc_TotalDue: due }) => due > 0);
    if (!owing.length) return sales;
    const first = Math.min(...owing.map(({ TransactionDateTime: at }) => dayjs(at).valueOf()));
    const days = { fromDateString: dayjs(first).format('L'), toDateString: dayjs().add(1, 'year').format('L') };
    const rows = await this.#busy.during(
      firstValueFrom(this.#reader.list<InvoiceRow>('InvoicesReport', 'InvoicesWithTotals', days)),
    );
    if (!rows) {
      this.#toasts.toastError('The earlier invoices could not be read. Please check your connection and try again.');
      return [];
    }
    const found = rows.flatMap(({ Invoice: { Id, InvoiceId, TransactionIds } }) => {
      const ids = new Set(own.includes(InvoiceId) ? [] : Utilities.parseJson<string[]>(TransactionIds));
      const billed = owing.filter(({ TransactionId }) => ids.has(TransactionId));
      return billed.length ? [{ Id, billed }] : [];
    });
    const billed = new Set<Billed>(found.flatMap((invoice) => invoice.billed));
    if (!billed.size) return sales;

    const others = sales.filter((sale) => !billed.has(sale));
    const text = found.map(
      ({ Id, billed }) => `${billed.map((sale) => this.#numberOf(sale)).join(', ')} on invoice ${Id}`,
    );
    const question = `Billed already, and not paid yet: ${escapeHtml(text.join('; '))}. On another invoice, the customer gets a second bill for it.`;
    const answer = await firstValueFrom(
      others.length
        ? this.#dialogs.showYesNo('Billed already', question, 'Bill again', 'Leave out', 'Cancel')
        : this.#dialogs.showYesNo('Billed already', question, 'Bill again', 'Cancel'),
    );
    return answer ? sales : answer === false ? others : [];
  }
  /** Rows come without it. */
  #numberOf(sale: Billed): string {
    return filled(this.#factory.createTransaction(), sale).TransactionIds;
  }
}
