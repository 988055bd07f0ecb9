import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatInputModule } from '@angular/material/input';
import { Router } from '@angular/router';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { InstalledPages } from '@core/routing/installed-pages';
import { joinRoute } from '@core/routing/join-route';
import { AuthProvider } from '@core/session/auth-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { Busy } from '@shared/busy/busy';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { MailedCode } from '../mailed-code';

const MESSAGE_MS = 7000;

/** Empties the signed-in store. */
@Component({
  selector: 'factory-reset',
  imports: [FocusOnInit, FormsModule, MatButton, MatInputModule],
  templateUrl: './factory-reset.html',
  styleUrl: '../account.scss',
})
export class FactoryReset {
  readonly #auth = inject(AuthProvider);
  readonly #busy = inject(Busy);
  readonly #database = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #hasWizard = inject(InstalledPages).hasStaffPage('wizard');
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
    if (!reply) return;
    await this.#busy.during(this.#forgetOldStore());
    if (!(await this.#busy.during(this.#globals.loadStore(this.#factory, this.#auth, false)))) return;

    const { Store, currentStoreUser, appRoot } = this.state;
    const user = Store?.StoreUsers.find(({ StoreUserId }) => StoreUserId === currentStoreUser?.StoreUserId);
    this.state.currentStoreUser = this.#hasWizard ? user : undefined;
    this.#globals.updateMenus();
    await this.#router.navigateByUrl(joinRoute(appRoot, this.#hasWizard ? 'wizard' : 'pin'));
    if (reply.message) this.#toasts.toast(reply.message, '', MESSAGE_MS);
  }

  /** The sale in hand, the cached sales and the pictures all belong to what is gone. */
  async #forgetOldStore(): Promise<void> {
    await this.state.currentTransaction?.removeModifiedFromIdb();
    this.#globals.forgetSale();
    this.state.imageLibraryLoaded = false;
    await this.#database.clearCache('Transactions');
  }
}
