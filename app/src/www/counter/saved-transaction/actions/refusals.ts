import { inject, Injectable } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Capabilities } from '@model/access/capabilities';
import type { Transaction } from '@model/transaction/transaction';

/** The checks of the store user's rights. Each that answers true has told the user. */
@Injectable({ providedIn: 'root' })
export class Refusals {
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #configuration = inject(ConfigurationProvider);

  /** Where nobody is signed in, as on a customer's pages, there is no role to ask. */
  lacks(capability: keyof Capabilities): boolean {
    const user = this.#state.currentStoreUser;
    if (!user || user.Role?.[capability]) return false;
    this.denied();
    return true;
  }

  /** Whether the transaction is completed or voided, and the role may not change such a one. */
  isClosedToUser(transaction: Transaction): boolean {
    const role = this.#state.currentStoreUser?.Role;
    const isClosed =
      (transaction.IsCompleted && !role?.canEditCompleted) || (transaction.IsVoided && !role?.canEditVoided);
    if (isClosed) this.#toasts.toastError(this.#configuration.text('GENERAL.ACCESSCOMPLETEDENIED'));
    return isClosed;
  }

  denied(): void {
    this.#toasts.toastError(this.#configuration.text('GENERAL.ACCESSDENIED'));
  }

  /** For what has been taken back, whatever the user's rights. */
  takenBack({ IsVoided, TransactionIds }: Transaction): void {
    this.#toasts.toastError(`${TransactionIds} is ${IsVoided ? 'voided' : 'returned'}.`);
  }
}
