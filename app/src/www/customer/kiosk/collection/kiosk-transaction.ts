/*
 * Shows one order at collection, offers a QR code for paying it, and hands it over once nothing is
 * due. The order is the transaction on KioskService, which the constructor checks and paidClicked
 * replaces with a fresh copy. Both then go through the same hand-over, so an order that was paid
 * beforehand needs no press of the button.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';
import type { Transaction } from '@model/transaction/transaction';
import { KeptInView } from '@shared/directives/kept-in-view';
import { KIT } from '@shared/kit';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { KioskService } from '../kiosk-service';
import { OrderFinder, SEE_THE_STAFF } from './order-finder';

const NOT_PAID = 'We have not received your payment yet.';

/** Tells whether the order in hand is ready, and has it paid on the customer's own phone. */
@Component({
  selector: 'kiosk-transaction',
  imports: [KeptInView, KIT],
  templateUrl: './kiosk-transaction.html',
  styleUrls: ['../pages/notice.scss', './kiosk-transaction.scss'],
})
export class KioskTransaction {
  protected readonly kioskService = inject(KioskService);
  protected readonly saved = inject(SavedTransactions);
  readonly #destroyRef = inject(DestroyRef);
  readonly #finder = inject(OrderFinder);

  protected readonly paymentButton = this.kioskService.settings.collectionSettings.paymentCompletedButton;
  protected readonly readyMessage = signal('Great news! Your order is ready for collection!');
  protected readonly remark = signal('');
  protected readonly isBusy = signal(false);
  /**
   * Follows the transaction signal, so a replaced order gets its own code.
   */
  protected readonly transactionQRCodeUrl = computed(() => {
    const transactionUrl = `${Utilities.getHost()}/transaction/pay/${this.kioskService.transaction()?.TransactionId}`;
    return `${Utilities.getServerUrl()}ext/qrcode?value=${transactionUrl}`;
  });

  constructor() {
    const order = this.kioskService.transaction();
    // An order without an Id has not been saved, so there is nothing to collect and the kiosk
    // returns to the menu.
    if (order?.Id) this.#handOverIfPaid(order);
    else this.kioskService.goTo('menu');
  }

  protected async paidClicked(shown: Transaction): Promise<void> {
    this.remark.set('');
    this.isBusy.set(true);
    // When the call fails or the order is not among the results, the one on show is used again,
    // and its old total decides.
    const order = (await this.#finder.findAgain(shown).finally(() => this.isBusy.set(false))) ?? shown;
    if (this.#destroyRef.destroyed) return;
    // Returns before the signal is set, so an order for the staff does not replace the one on
    // show.
    if (this.#finder.needsStaff(order)) return this.remark.set(SEE_THE_STAFF);
    this.kioskService.transaction.set(order);
    // A negative total has already gone to the staff above, so here something is still owed.
    if (order.TotalDue !== 0) this.remark.set(NOT_PAID);
    this.#handOverIfPaid(order);
  }

  #handOverIfPaid(order: Transaction): void {
    // With 25 due nothing happens. With 0 due a collected order changes the message, a finished
    // one runs the store's button, and one still in work leaves the screen as it is.
    if (order.TotalDue !== 0) return;
    if (order.IsCollectedByCustomer) this.readyMessage.set('Order collected');
    else if (order.IsDone) this.kioskService.processAction(this.paymentButton);
  }
}
