import { inject, Injectable } from '@angular/core';
import type { Row } from '@core/storage/row';
import { StorageProvider } from '@core/storage/storage-provider';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { map, type Observable } from 'rxjs';

/** What one payment method took in one period. */
export interface PeriodTakings {
  PaymentMethodId: string;
  Total: number;
  TotalTax: number;
}

export type DailyTakings = PeriodTakings & { Date: string };
export type WeeklyTakings = PeriodTakings & { Year: number; Week: number };
export type MonthlyTakings = PeriodTakings & { Year: number; Month: number };

interface ListedPayment {
  payment: Row<Payment>;
  transaction: Row<Transaction>;
}

/** Days are given in the store's short form. A failed or refused call delivers null. */
@Injectable()
export class PaymentsReportService {
  readonly Controller = 'PaymentsReport';

  readonly #storage = inject(StorageProvider);

  getPaymentsList(fromDateString: string, toDateString: string) {
    return this.#read<ListedPayment>('GetPaymentsList', { fromDateString, toDateString });
  }

  getDailyPayments(fromDateString: string, toDateString: string) {
    return this.#read<DailyTakings>('GetDailyPayments', { fromDateString, toDateString });
  }

  getWeekyPayments(fromDateString: string, toDateString: string, firstDayOfWeek: number) {
    return this.#read<WeeklyTakings>('GetWeeklyPayments', { fromDateString, toDateString, firstDayOfWeek });
  }

  getMonthlyPayments(fromDateString: string, toDateString: string) {
    return this.#read<MonthlyTakings>('GetMonthlyPayments', { fromDateString, toDateString });
  }

  #read<T>(action: string, values: Record<string, string | number>): Observable<T[] | null> {
    const query = Object.entries(values).map(([key, value]) => `${key}=${value}`);
    return this.#storage
      .getCollection<T[]>(this.Controller, action, query.join('&'))
      .pipe(map((rows) => (Array.isArray(rows) ? rows : null)));
  }
}
