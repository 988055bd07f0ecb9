/*
 * Reads the payments report through ReportReader: the single payments of a period, or the takings
 * of each payment method by day, week or month. Each method names one action of the same
 * controller and passes its arguments on unchanged, so callers have to shorten the dates first.
 * The type arguments only tell the compiler what rows to expect; nothing here checks them at run
 * time.
 */
import { inject, Injectable } from '@angular/core';
import { ReportReader } from '@core/storage/report-reader';
import type { Row } from '@core/storage/row';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';

/** What one payment method took in one period. */
export interface PeriodTakings {
  PaymentMethodId: string;
  Total: number;
  TotalTax: number;
}

type DailyTakings = PeriodTakings & { Date: string };
/**
 * The year belongs to the key, as week numbers start again every year; the same goes for the
 * months below.
 */
type WeeklyTakings = PeriodTakings & { Year: number; Week: number };
type MonthlyTakings = PeriodTakings & { Year: number; Month: number };

/**
 * Both halves are plain rows, not entities. The payments list joins them into one payment that
 * carries its transaction.
 */
interface ListedPayment {
  payment: Row<Payment>;
  transaction: Row<Transaction>;
}

/** Days are given in the store's short form. A failed or refused call delivers null. */
@Injectable()
export class PaymentsReportService {
  readonly Controller = 'PaymentsReport';

  readonly #reader = inject(ReportReader);

  getPaymentsList(fromDateString: string, toDateString: string) {
    return this.#reader.list<ListedPayment>(this.Controller, 'GetPaymentsList', { fromDateString, toDateString });
  }

  getDailyPayments(fromDateString: string, toDateString: string) {
    return this.#reader.list<DailyTakings>(this.Controller, 'GetDailyPayments', { fromDateString, toDateString });
  }

  getWeekyPayments(fromDateString: string, toDateString: string, firstDayOfWeek: number) {
    return this.#reader.list<WeeklyTakings>(this.Controller, 'GetWeeklyPayments', {
      fromDateString,
      toDateString,
      firstDayOfWeek,
    });
  }

  getMonthlyPayments(fromDateString: string, toDateString: string) {
    return this.#reader.list<MonthlyTakings>(this.Controller, 'GetMonthlyPayments', { fromDateString, toDateString });
  }
}
