/*
 * Carries out the actions of a kiosk button on an order. `KioskService.processAction` calls
 * `start` once for each action that is not a "goto", in their order, and gets nothing back to wait
 * for. For printing, e-mail and text messages the payload is the id of a template, looked up in
 * the store now in the state. Only collecting has its outcome looked at here.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { KioskButtonAction } from '@model/kiosk/kiosk-page';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { HttpRequestServiceProvider } from '@www/messaging/http-requests/http-request-service-provider';
import { TextMessageServiceProvider } from '@www/messaging/text-messages/text-message-service-provider';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { defaultIfEmpty } from 'rxjs';
import { SEE_THE_STAFF } from './collection/order-finder';

const COLLECTION_NOTE = 'Collected on Self Serve Kiosk';
/**
 * Goes with the messages and the HTTP request. Printing takes no such option.
 */
const SILENT = { silent: true };

/** What a kiosk button can do with an order. An action whose template is gone is skipped. */
@Injectable({ providedIn: 'root' })
export class OrderActions {
  readonly #emails = inject(EmailServiceProvider);
  readonly #printer = inject(PrintServiceProvider);
  readonly #requests = inject(HttpRequestServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #texts = inject(TextMessageServiceProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #transactions = inject(TransactionsListService);

  /**
   * A type without a case here does nothing. While no store is loaded, the look-ups find no
   * template, and those actions are skipped as well.
   */
  start({ type, payload }: KioskButtonAction, order: Transaction): void {
    const store = this.#state.Store;
    switch (type) {
      case 'mark collected':
        // A check-in has no stored order, and the pay page is for the staff.
        if (order.Id) this.#collect(order);
        break;
      // The braces give this case a scope of its own, as several cases declare a `template`.
      case 'print': {
        const template = store?.PrintTemplates.find(({ PrintTemplateId }) => PrintTemplateId === payload);
        if (template) void this.#printer.printPressed(order, template);
        break;
      }
      case 'email': {
        const template = store?.EmailTemplates.find(({ EmailTemplateId }) => EmailTemplateId === payload);
        // The subscription is needed although the outcome is ignored, since an observable as a
        // rule does no work until somebody subscribes.
        if (template) this.#emails.emailTransaction(order, template, SILENT).subscribe();
        break;
      }
      case 'text message': {
        const template = store?.TextMessageTemplates.find((text) => text.TextMessageTemplateId === payload);
        if (template) this.#texts.textMessageTransaction(order, template, SILENT).subscribe();
        break;
      }
      // The payload is handed over as it is, with no template looked up here.
      case 'api':
        void this.#requests.sendTransactionHttpRequest(order, payload, SILENT);
    }
  }

  /** The button's other actions have gone ahead, and its page may already say that all is done. */
  #collect(order: Transaction): void {
    // A stream that ends without a value would never reach the subscriber. `defaultIfEmpty` turns
    // that into null, so the customer is sent to the staff then too, just as after any other falsy
    // result.
    this.#transactions
      .markCollected(order, COLLECTION_NOTE, { onlyIfPaid: true })
      .pipe(defaultIfEmpty(null))
      .subscribe((collected) => {
        if (!collected) this.#toasts.toastError(SEE_THE_STAFF);
      });
  }
}
