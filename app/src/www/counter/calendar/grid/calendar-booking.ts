import type { Dayjs } from '@core/utilities/dates';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { minuteOfDay, toPixels } from './wall-clock';

const DEFAULT_MINUTES = 15;

/** The Material hues whose shade 800 carries white text. Red is kept for what is unsaved. */
const PALETTE = '#ad1457 #6a1b9a #4527a0 #283593 #1565c0 #0277bd #00838f #00695c #2e7d32 #4e342e #37474f'.split(' ');

function colorOf(text: string): string {
  return PALETTE[[...text].reduce((hash, letter) => (hash * 31 + letter.charCodeAt(0)) % 65_521, 0) % PALETTE.length];
}

/** One card of the grid: a transaction, or one booked line of it. */
export class CalendarBooking {
  /** Pixels. */
  topMargin: number;
  readonly height: number;
  readonly done: boolean;
  readonly color: string;

  /** Among the cards that it overlaps: its sub-column, and its place in percent of the column's width. */
  column = 0;
  leftMargin = 0;
  width = 100;

  constructor(
    readonly transaction: Transaction,
    readonly transactionDetail: TransactionDetail | undefined,
    start: Dayjs | null | undefined,
    step: number,
    minutes: number | null | undefined,
  ) {
    this.topMargin = start ? toPixels(minuteOfDay(start), step) : 0;
    this.height = toPixels(minutes && minutes > 0 ? minutes : DEFAULT_MINUTES, step);
    this.done = transactionDetail ? transactionDetail.AveragePercentProcessed === 100 : transaction.IsDone;
    this.color = transaction.Id ? colorOf(transaction.TransactionId) : 'red';
  }
}
