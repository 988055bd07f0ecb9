import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Payment } from '@model/transaction/payment';
import { firstValueFrom } from 'rxjs';

type CardCharge = Pick<Payment, 'Amount' | 'ProcessorRef'>;

/** A list has no cart that would keep a charge until it is saved, so the save is repeated while the user waits. */
@Injectable({ providedIn: 'root' })
export class CardCharges {
  readonly #dialogs = inject(DialogProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** Null when the save gave nothing and the user has given up. Without a charge it is tried once. */
  async record<T>(charge: CardCharge | undefined, save: () => Promise<T | null>): Promise<T | null> {
    let saved = await save();
    while (!saved && charge && (await this.#triesAgain(charge))) saved = await save();
    return saved;
  }

  #triesAgain({ Amount: amount, ProcessorRef: reference }: CardCharge): Promise<boolean | undefined> {
    const details = reference ? ` (reference ${escapeHtml(reference)})` : '';
    const text =
      `The card payment of ${this.#utilities.formatCurrency(amount, true)} went through${details} but could not be saved. ` +
      'Do not charge the card again.';
    return firstValueFrom(this.#dialogs.showYesNo('Payment not saved', text, 'Save again', 'Leave unsaved'));
  }
}
