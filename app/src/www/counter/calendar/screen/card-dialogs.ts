/*
 * Opens the booking, trip and due date dialogs and turns each into a promise of its result. All go
 * through `#open`, which gives the component its inputs and waits for one answer: the edited
 * object, a refreshed transaction, or nothing. The due date dialog also swaps in a freshly loaded
 * transaction while it is already on screen.
 */
import type { ComponentType } from '@angular/cdk/portal';
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { LogProvider } from '@core/log/log-provider';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { firstValueFrom } from 'rxjs';
import { BookingDetail, type EditedBooking } from '../booking/booking-detail';
import type { Refreshed } from '../calendar-request';
import { DueTransactionDetail } from '../due/due-transaction-detail';
import { PickupDeliveryDetail } from '../trip/pickup-delivery-detail';
import type { Side } from '../trip/trip-side';

/** Opens the dialogs of the cards. They edit what they are given, so give them copies. */
@Injectable({ providedIn: 'root' })
export class CardDialogs {
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #saved = inject(SavedTransactions);

  viewBookingDetails(
    transaction: Transaction,
    transactionDetail: TransactionDetail,
    options: { isNew?: boolean; offersActions?: boolean } = {},
  ) {
    return this.#open<EditedBooking>(BookingDetail, { transaction, transactionDetail, ...options }).result;
  }

  viewPickupDeliveryDetail(transaction: Transaction, eventType: Side) {
    return this.#open<Transaction>(PickupDeliveryDetail, { transaction, eventType }).result;
  }

  /** Opens at once. A saved transaction is then loaded anew, and takes over the due date of the given one. */
  async viewTransactionDueDateTime(transaction: Transaction, transactions: Transaction[]) {
    this.#log.log(['Opening Due Transaction Detail component for transaction: ', transaction]);
    const { dialog, result } = this.#open<Transaction>(DueTransactionDetail, { transaction, transactions });
    // An unsaved transaction has nothing to load, so the dialog keeps working on the one it was
    // given.
    if (!transaction.Id) return result;

    const latest = await this.#saved.reload(transaction.TransactionId);
    // A withdrawn transaction comes back as a refresh, so that the caller updates its card. A
    // failed reload gives undefined, which callers treat like a cancelled dialog.
    if (!latest || this.#saved.refuseWithdrawn(transaction, latest)) {
      dialog.close();
      return latest ? ({ refresh: true, transaction } satisfies Refreshed) : undefined;
    }
    latest.addEditHistory();
    // The given copy may carry the date of a drop, which the loaded transaction does not know.
    // Without this line the dialog would fall back to the stored date.
    latest.DueDateTime = transaction.DueDateTime;
    dialog.componentRef?.setInput('transaction', latest);
    return result;
  }

  #open<Edited>(component: ComponentType<unknown>, inputs: Record<string, unknown>) {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<unknown, Edited | Refreshed>(component);
    // Subscribes at once, so an answer given while the due date dialog is still reloading is not
    // lost.
    return { dialog, result: firstValueFrom(resultOf(dialog, inputs)) };
  }
}
