import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { isQueued } from '@core/storage/sync-status';
import { claim, release } from '@core/storage/window-claims';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { isOnlyOpened, withCurrentUser } from '@model/transaction/saving/cart-owner';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';

/** Keeps what waits in a cart for a stored order from being saved over. */
@Injectable({ providedIn: 'root' })
export class CartGuard {
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /**
   * To be asked before a stored order is saved or paid. False while a cart, in use or left, holds goods or a payment for it
   * that are saved nowhere, or a save without an answer: any other save would replace their only record, and any other payment
   * repeat theirs. So whoever asks gets it in their own cart, since its user may have gone home, and is told.
   */
  async mayChange(transactionIds: readonly string[]): Promise<boolean> {
    const held = await this.#heldInCart(transactionIds);
    if (held) await this.#finishInCart(held);
    return !held;
  }

  async #heldInCart(transactionIds: readonly string[]): Promise<Transaction | undefined> {
    const isMeant = ({ TransactionId }: { TransactionId: string }) => transactionIds.includes(TransactionId);
    const current = this.#state.currentTransaction;
    const inHand = current && isMeant(current) && !isQueued(current) ? current : undefined;
    if (inHand?.unsavedPayments.length) return inHand;
    // Its copy tells about the goods: the sale in hand still has its owner after it was saved.
    const rows = await this.#factory
      .createTransaction()
      .load()
      .catch(() => []);
    const held = fillAll(this.#factory.createTransaction, rows.filter(isMeant)).find(
      (sale) => sale.mustBeFinished || (sale.cartOf && !isOnlyOpened(sale)),
    );
    return held && held.TransactionId === inHand?.TransactionId ? inHand : held;
  }

  async #finishInCart(sale: Transaction): Promise<void> {
    const what = sale.unsavedPayments.length ? 'an unsaved payment' : 'unsaved changes';
    this.#toasts.toastError(`${sale.TransactionIds} is in the cart with ${what}. Finish it there first.`);
    // Another window may be working on it.
    if (sale === this.#state.currentTransaction || !(await claim(sale.TransactionId))) return;
    sale.cartOf = withCurrentUser(sale, this.#state);
    // The failure has been logged, and the payment is still where it was.
    await firstValueFrom(sale.saveOfflineToSync()).catch(() => undefined);
    release(sale.TransactionId);
  }
}
