import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { StorageProvider } from '@core/storage/storage-provider';

/** What is asked before this device leaves its store, for another one or with the log-in. */
@Injectable({ providedIn: 'root' })
export class StoreLeaving {
  readonly #dialogs = inject(DialogProvider);
  readonly #interrupted = inject(InterruptedWork);
  readonly #storage = inject(StorageProvider);

  async isAgreed(): Promise<boolean> {
    return (await this.#leavesUnsent()) && !(await this.#interrupted.refuseToLeave());
  }

  /** Only the open store's queue is pushed, and this one may never be opened here again. */
  async #leavesUnsent(): Promise<boolean> {
    const unsent = (await this.#storage.getUnsynced('Transactions').catch(() => [])).length;
    if (!unsent) return true;
    const text =
      `This device holds ${unsent} unsent sale(s) of this store. ` +
      'If you leave now, they will not be sent until you open this store on this device again.';
    return this.#dialogs.confirm({ title: 'Leave unsent sales?', text, yes: 'Leave anyway', no: 'Stay' });
  }
}
