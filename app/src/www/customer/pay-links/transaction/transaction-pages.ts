/*
 * Gives the transaction routes their components, which wrap the shared link pages. Only the
 * payment wrapper adds something: it loads again when the window gets the focus after two minutes
 * or more.
 */
import { Component, viewChild } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { stopwatch } from '@core/utilities/stopwatch';
import { LinkArea } from '../pages/link-area';
import { PaymentPage } from '../pages/payment-page';
import { ReceiptPage } from '../pages/receipt-page';
import { ViewPage } from '../pages/view-page';

const STALE_AFTER_MS = 120_000;

/**
 * Stays while its child pages change, so the clean-up in LinkArea runs on leaving the area and not
 * between pages.
 */
@Component({ selector: 'transaction-ext', imports: [RouterOutlet], template: '<router-outlet />' })
export class TransactionExt extends LinkArea {}

@Component({ selector: 'transaction-public-page', imports: [ViewPage], template: '<view-page />' })
export class TransactionPublicPage {}

@Component({
  selector: 'transaction-payment',
  imports: [PaymentPage],
  template: '<payment-page />',
  host: { '(window:focus)': 'onFocus()' },
})
export class TransactionPayment {
  private readonly page = viewChild.required(PaymentPage);
  #sinceLoad = stopwatch();

  /** The order may have been paid at the counter while this page lay open. */
  protected onFocus(): void {
    const isStale = this.#sinceLoad() >= STALE_AFTER_MS;
    // A reload is refused while a card is in flight; the watch then runs on, and the next focus
    // tries again.
    if (isStale && this.page().reload()) this.#sinceLoad = stopwatch();
  }
}

@Component({ selector: 'transaction-receipt', imports: [ReceiptPage], template: '<receipt-page />' })
export class TransactionReceipt {}
