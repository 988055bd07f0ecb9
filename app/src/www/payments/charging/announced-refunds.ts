import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { escapeHtml } from '@core/utilities/escape-html';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { isCardMethod, type PaymentMethod } from '@model/payment-method/payment-method';
import { noteRefund, refundBegunOn } from '@model/transaction/statuses/till-notes';
import type { Transaction } from '@model/transaction/transaction';
import { concatMap, defer, type Observable, of } from 'rxjs';
import { StoredVersions } from '../gate/stored-versions';
import { isUnpaid, PaymentResult, PaymentResultStatus } from './payment-result';

const CHANGED = 'The sale was changed on another device meanwhile, so nothing was refunded.';
const STOPPED = 'Nothing more was refunded.';

/**
 * Two tills can refund one sale in the same second. So a refund is announced on the stored sale before any money moves,
 * in the notes of a status: only one till can save that version, and a later one reads of it. Once the result is known,
 * the sale's next save takes the note off again. Otherwise it goes on telling of a refund that may have gone through.
 */
@Injectable({ providedIn: 'root' })
export class AnnouncedRefunds {
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #versions = inject(StoredVersions);
  /** They never began, but their announcement may be stored all the same: only its reply was lost. */
  readonly #dropped = new Set<string>();

  /**
   * What needs no card goes ahead when the back-end cannot be asked.
   *
   * @param sale the one in hand, which takes the refund
   * @param paid the one that the card had paid, as it was last read. It follows the revisions that this makes.
   */
  during(
    { sale, paid, amount, method }: { sale: Transaction; paid: Transaction; amount: number; method: PaymentMethod },
    refund: () => Observable<PaymentResult>,
  ): Observable<PaymentResult> {
    const announcement = this.#announcementOf(amount, method);
    const settle = async (result: PaymentResult) => {
      const hasFailed = isUnpaid(result.Status);
      if (!hasFailed && result.Status !== PaymentResultStatus.Success) return result;
      sale.knownRefund = announcement;
      noteRefund(paid);
      if (hasFailed) await this.#note(paid, () => '');
      return result;
    };
    return defer(() => this.#announce(paid, announcement, sale.knownRefund)).pipe(
      concatMap((refusal) => {
        if (!refusal || (!isCardMethod(method) && refusal === CHECK_CONNECTION))
          return refund().pipe(concatMap(settle));
        // Its note was never sent, and one of the same second may tell of a refund that went through.
        if (refusal !== STOPPED) this.#dropped.add(announcement);
        return of(PaymentResult.refused(refusal));
      }),
    );
  }

  /** Takes the note off the stored sale when the cashier cancels the refund together with the edit or the return. */
  async withdraw(cancelled: Transaction): Promise<void> {
    const { knownRefund, returnedSale, TransactionId } = cancelled;
    if (!knownRefund) return;
    const rows = await this.#versions.glance([returnedSale?.transactionId ?? TransactionId]);
    const stored = rows?.length ? cancelled.remade(rows[0]) : undefined;
    if (!stored || refundBegunOn(stored) !== knownRefund) return;
    noteRefund(stored);
    await stored.saveWithOutcome({ cloudOnly: true });
  }

  #announcementOf(amount: number, { Name }: PaymentMethod): string {
    const { currentRegister, currentStoreUser } = this.#state;
    const where = `${currentStoreUser?.User.DisplayName}, ${currentRegister?.Name}`;
    // One press can refund two cards in the same second.
    const when = dayjs().format('L hh:mm:ss.SSS A');
    return `${this.#utilities.formatCurrency(-amount, true)} by ${Name}, ${when}, ${where}`;
  }

  /** Asks the cashier before a void that refunds no card: it is also how a sale is voided whose money has gone back. */
  mayVoid(stored: Transaction): Promise<boolean> {
    const advice =
      'Void it only if no other till is refunding it right now, and give nothing back that the customer has received.';
    return this.#isSure(stored, advice, 'Void it');
  }

  /** Answers why nothing may be refunded. */
  #announce(paid: Transaction, announcement: string, known?: string): Promise<string | undefined> {
    const advice =
      'Refund it again only if the customer has not received it. For a card, please check with your payment processor.';
    return this.#note(paid, async (stored) => {
      const mayRefund = refundBegunOn(stored) === known || (await this.#isSure(stored, advice, 'Refund again'));
      return mayRefund ? announcement : undefined;
    });
  }

  /** Asks only when money may have been given back before. */
  async #isSure(stored: Transaction, advice: string, yes: string): Promise<boolean> {
    const refund = refundBegunOn(stored);
    if (!refund || this.#dropped.has(refund)) return true;
    const text = `A refund of this sale was begun before, and may have gone through (${refund}). ${advice}`;
    return this.#dialogs.confirm({ title: 'Refunded already?', text: escapeHtml(text), yes });
  }

  /** Stores the note that follows the earlier one, unless there is none to follow it. Answers why it was not stored. */
  async #note(
    sale: Transaction,
    next: (stored: Transaction) => string | undefined | Promise<string | undefined>,
  ): Promise<string | undefined> {
    const rows = await this.#versions.glance([sale.TransactionId]);
    if (!rows) return CHECK_CONNECTION;
    const stored = sale.remade(rows.at(0));
    if (stored.Revision !== Math.abs(sale.Revision)) return CHANGED;
    const note = await next(stored);
    if (note === undefined) return STOPPED;
    noteRefund(stored, note);
    const { kind, reply } = await stored.saveWithOutcome({ cloudOnly: true });
    if (kind !== 'answered' || !reply) return kind === 'notReached' ? CHECK_CONNECTION : CHANGED;
    sale.Revision = reply.Revision;
    noteRefund(sale, note);
    return undefined;
  }
}
