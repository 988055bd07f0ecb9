import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { MDialog } from '@core/dialogs/m-dialog/m-dialog';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { map, type Observable } from 'rxjs';
import { attemptDialog } from './attempt-dialog';
import { MAY_BE_CHARGED } from './card-calls';
import type { ProcessorPaymentReply } from './payment-result';

/** Whoever takes a refund for a payment could give the money back a second time. */
const UNVERIFIED = {
  payment: { moved: 'charged', moving: 'charging', none: 'Not paid' },
  refund: { moved: 'refunded', moving: 'refunding', none: 'Not refunded' },
};
const CHECK_AGAIN = { Name: 'Check again', Value: 'checkAgain' };

/** What the cashier sees of a terminal payment. Each stream shows its dialog for as long as it is subscribed. */
@Injectable({ providedIn: 'root' })
export class TerminalDialogs {
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);

  /** Delivers when the dialog has been closed. */
  wait({ canCancel }: { canCancel: boolean }): Observable<unknown> {
    return this.#show('Processing payment', (dialog) => {
      dialog.icon.set('contactless');
      dialog.content.set('Processing payment... Please process the payment on the payment terminal.');
      dialog.showProgressBar.set(true);
      if (canCancel) dialog.cancelLabel.set('Cancel payment');
    });
  }

  /** Delivers the chosen button's text; the first one's when none was chosen. */
  prompt({ Messages, Buttons }: ProcessorPaymentReply): Observable<string> {
    const buttons = Buttons ?? [];
    return this.#show('Question from the terminal', (dialog) => {
      dialog.content.set(escapeHtml(Messages?.join(' ') ?? ''));
      dialog.buttons.set(buttons.map((text) => ({ Name: text, Value: text })));
    }).pipe(map((choice) => choice ?? buttons.at(0) ?? ''));
  }

  /** Delivers true for "Check again". */
  askToCheckAgain(kind: keyof typeof UNVERIFIED, { mayCheck }: { mayCheck: boolean }): Observable<boolean> {
    const { moved, moving, none } = UNVERIFIED[kind];
    const title = `Unable to verify the ${kind}`;
    const advice = mayCheck
      ? `Use "Check again" to query the payment processor again, or "${none}" if the ${kind} did not go through.`
      : `Please check with your payment processor before ${moving} the customer again.`;
    return this.#show(title, (dialog) => {
      dialog.title.set(title);
      dialog.content.set(
        `${this.#state.appName} is unable to confirm the result of this ${kind}. The payment terminal may still have ${moved} the card. ${advice}`,
      );
      const notMoved = { Name: none, Value: 'notPaid' };
      dialog.buttons.set(mayCheck ? [notMoved, CHECK_AGAIN] : [notMoved]);
    }).pipe(map((choice) => choice === CHECK_AGAIN.Value));
  }

  /** Outlives the attempt, which goes on as paid. */
  warnUnconfirmed(): void {
    this.#dialogs.showMessage(
      'Unablet to verify the payment',
      `This transaction has been marked paid by card but ${this.#state.appName} is unable to confirm the result of the payment. Please check with your payment processor to find out more.`,
      'Ok',
    );
  }

  /** Outlives the attempt, which ends as unpaid. */
  warnAbandoned(): void {
    this.#dialogs.showWarning('Unable to verify the payment', MAY_BE_CHARGED);
  }

  #show(ariaLabel: string, fill: (dialog: MDialog) => void): Observable<string | undefined> {
    return attemptDialog(() => {
      const dialog = this.#dialogs.openDialog<MDialog, string>(MDialog, {
        ariaLabel,
        disableClose: true,
        closeOnNavigation: false,
      });
      fill(dialog.componentInstance);
      return dialog;
    }).pipe(map(({ answer }) => answer));
  }
}
