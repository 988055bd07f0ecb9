/*
 * Adds, changes and removes the booking of one line, working on copies obtained from
 * SavedTransactions and not on the transaction shown. Each path asks the user first, then fetches
 * the copies, changes the line in them and hands the sale to saveCopy together with the shown one.
 * A dialog that is cancelled ends the path before anything is saved.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { Refusals } from '../actions/refusals';
import { SavedTransactions } from '../actions/saved-transactions';
import { TransactionCalendar } from '../actions/transaction-calendar';

/** Books the working time of a saved transaction's line. What is on screen changes once that is saved. */
@Injectable({ providedIn: 'root' })
export class LineBookings {
  readonly #calendar = inject(TransactionCalendar);
  readonly #refusals = inject(Refusals);
  readonly #saved = inject(SavedTransactions);
  readonly #dialogs = inject(DialogProvider);

  async addBooking(shown: Transaction, line: TransactionDetail): Promise<void> {
    if (!this.#mayEdit(shown)) return;
    const booked = await this.#calendar.book(...(await this.#copies(shown, line)));
    if (!booked) return;
    // Fetched again, since the calendar may have been open for a while: the booking goes onto the
    // sale as it is opened now, not onto the objects lent to the dialog.
    const [sale, own] = await this.#copies(shown, line);
    own.takeBooking(booked);
    await this.#saved.saveCopy(shown, sale);
  }

  /** The dialog that opens holds an order that may not be edited to the marking of work. */
  async editBooking(shown: Transaction, line: TransactionDetail): Promise<void> {
    const edited = await this.#calendar.editBooking(...(await this.#copies(shown, line)));
    if (!edited) return;
    // An answer with "refresh" carries a whole transaction, which refills the shown one; nothing
    // is saved from here in that case.
    if ('refresh' in edited) return this.#saved.refill(shown, edited.transaction);
    const [sale, own] = await this.#copies(shown, line);
    sale.addEditHistory();
    own.takeBooking(edited.transactionDetail);
    await this.#saved.saveCopy(shown, sale);
  }

  async removeBooking(shown: Transaction, line: TransactionDetail): Promise<void> {
    if (!this.#mayEdit(shown)) return;
    const text = 'Are you sure you want to remove this booking?';
    if (!(await this.#dialogs.confirm({ title: 'Remove booking', text, yes: 'Yes remove the booking', no: 'No' })))
      return;
    const [sale, own] = await this.#copies(shown, line);
    // Before the booking is cleared, so that the history entry still holds the old time.
    sale.addEditHistory();
    own.BookingDateTime = own.BookingWith = null;
    await this.#saved.saveCopy(shown, sale);
  }

  #mayEdit({ IsEditable }: Transaction): boolean {
    if (!IsEditable) this.#refusals.denied();
    return IsEditable;
  }

  async #copies(shown: Transaction, line: TransactionDetail): Promise<[Transaction, TransactionDetail]> {
    const sale = await this.#saved.open(shown);
    // Matched by id, because the line passed in belongs to the shown transaction and need not be
    // the same object as the one in the opened sale.
    const own = sale.TransactionDetails.find((other) => other.TransactionDetailId === line.TransactionDetailId);
    return [sale, own ?? line];
  }
}
