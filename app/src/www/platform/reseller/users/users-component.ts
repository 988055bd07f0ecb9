/*
 * Lists the reseller's users and lets their claims be changed. An edit runs in three steps: load
 * the claims, let EditResellerUserComponent change them, and save what it returns. The dialog
 * closes after a successful save and stays open on a failure, so that the user can try again.
 */
import { Component, DestroyRef, inject, Injector, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { replyOrError } from '@core/http/call-outcome';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import type { ResellerUserRole } from '@model/reseller/reseller-user-role';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { CreateReseller } from '../create/create-reseller';
import { ResellerAppService, type ResellerUser } from '../reseller-app-service';
import { readClaims } from './claims';
import { EditResellerUserComponent } from './edit-reseller-user-component';

/** The reseller's own users. */
@Component({
  selector: 'users-component',
  imports: [KIT],
  templateUrl: './users-component.html',
  host: { class: 'dialog' },
})
export class UsersComponent {
  /** Null when they could not be loaded. */
  readonly users = input<ResellerUser[] | null>(null);
  readonly enableEdit = input(false);
  readonly canAddUsers = input(false);

  readonly #busy = inject(Busy);
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialog = inject(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #resellerAppService = inject(ResellerAppService);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /**
   * The injector is passed on because ResellerAppService is provided by the reseller routes and
   * not in the root. The dialog could not find it otherwise.
   */
  protected addNewUser(): void {
    const form = this.#dialogs.openDialog(CreateReseller, { injector: this.#injector, ariaLabel: 'Create a new user' });
    form.componentRef?.setInput('resellerId', this.#resellerAppService.currentReseller()?.ResellerId);
  }

  protected async editUser(userId: string): Promise<void> {
    // While another call is running, a second click is ignored.
    if (!this.enableEdit() || this.#state.IsBusy) return;
    const texts = await this.#busy.during(
      this.#resellerAppService.getAuthorizationClaims(userId).pipe(takeUntilDestroyed(this.#destroyRef)),
    );
    this.#log.log(['user claims: ', texts]);
    // Null texts end the edit here, whereas an empty list gives undefined to `readClaims` and so
    // the default claims.
    const claims = texts && (await this.#edit(readClaims(this.#factory, texts.at(0))));
    if (!claims) return;

    const outcome = await this.#busy.during(this.#resellerAppService.saveResellerAuthorization(userId, claims));
    this.#log.log(outcome?.reply);
    // The back-end's own words are shown when it gave any. The general sentence covers a missing
    // outcome and a failure without a text.
    if (outcome?.kind === 'answered') this.#dialog.close();
    else
      this.#toasts.toastError(
        (outcome && replyOrError(outcome)?.error) ?? 'The user could not be saved. Please try again.',
      );
  }

  /**
   * Closes every open dialog, while a successful save closes just this one.
   */
  protected close(): void {
    this.#dialogs.closeAll();
  }

  #edit(resellerUserRole: ResellerUserRole): Promise<ResellerUserRole | undefined> {
    const allowed = resellerUserRole.storesList;
    // An empty list of allowed stores means all of them, so each box starts ticked. With ['B']
    // allowed out of A and B, only B does. The names come from the state that `getCompanies`
    // fills.
    const stores = (this.#state.userStoreList ?? []).map(({ Name, StoreId }) => ({
      Name,
      StoreId,
      Selected: !allowed.length || allowed.includes(StoreId),
    }));
    const editor = this.#dialogs.openFullScreenNarrow<EditResellerUserComponent, ResellerUserRole>(
      EditResellerUserComponent,
    );
    // Undefined when the editor is cancelled.
    return firstValueFrom(resultOf(editor, { resellerUserRole, stores }));
  }
}
