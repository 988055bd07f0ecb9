/*
 * Empties the signed-in store once a mailed code is confirmed, then leads to the wizard. After the
 * confirmation the order is fixed: local remains of the old store are dropped, the store is loaded
 * afresh, and only then are the menus updated and the route opened. A missing reply or a failed
 * load ends the sequence where it stands.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StoreReload } from '@core/session/store-reload';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { StoreCopy } from '@core/storage/store-copy';
import { KIT } from '@shared/kit';
import { MailedCode } from '../mailed-code';

const MESSAGE_MS = 7000;

/** Empties the signed-in store. */
@Component({
  selector: 'factory-reset',
  imports: [KIT],
  templateUrl: './factory-reset.html',
  styleUrl: '../account.scss',
})
export class FactoryReset {
  readonly #busy = inject(Busy);
  readonly #copy = inject(StoreCopy);
  readonly #database = inject(IndexedDbProvider);
  readonly #globals = inject(GlobalsProvider);
  readonly #reload = inject(StoreReload);
  readonly #router = inject(Router);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly reset = new MailedCode({
    sendPath: 'jwt/SendResetStoreEmail',
    confirmPath: 'jwt/ResetStore',
    notSent: 'Error resetting store',
    notConfirmed: 'Error resetting store.',
  });

  protected async confirmResetStoreCode(): Promise<void> {
    const reply = await this.reset.confirm();
    // Without a confirmed reply nothing local is touched.
    if (!reply) return;
    // Comes before the load because it needs the old sale and the old store's id, which it takes
    // from the shared state.
    await this.#busy.during(this.#forgetOldStore());
    if (!(await this.#busy.during(this.#reload.load()))) return;

    this.#globals.updateMenus();
    await this.#router.navigateByUrl(joinRoute(this.state.appRoot, 'wizard'));
    if (reply.message) this.#toasts.toast(reply.message, '', MESSAGE_MS);
  }

  /** The sale in hand, the cached sales and the copy, which a cut line would bring back, belong to what is gone. */
  async #forgetOldStore(): Promise<void> {
    // Has to precede the next line, which takes the sale out of the state and with it the way to
    // reach its stored changes.
    await this.state.currentTransaction?.removeModifiedFromIdb();
    this.state.putInHand({ currentTransaction: undefined });
    await this.#database.clearCache('Transactions');
    if (this.state.Store) await this.#copy.forget(this.state.Store.StoreId);
  }
}
