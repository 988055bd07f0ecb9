/*
 * Shows a user's claims and the stores to tick, and hands the result back through the dialog.
 * Saving closes with the claims and cancelling closes with nothing, which is how the opener tells
 * them apart.
 */
import { Component, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { ResellerUserRole } from '@model/reseller/reseller-user-role';
import { KIT } from '@shared/kit';

const CLAIMS = [
  { label: 'Can access reports ', key: 'canAccessReports' },
  { label: 'Can apply SMS credits', key: 'canApplySMSCredits' },
  { label: 'Can view users ', key: 'canViewUsers' },
  { label: 'Can add new users ', key: 'canAddUsers' },
  { label: 'Can edit users ', key: 'canEditUsers' },
  { label: 'Can access stores ', key: 'canAccessStores' },
  { label: 'Can access users with hidden roles', key: 'canAccessUsersWithHiddenRoles' },
] as const;

/** Edits the claims that it is given, and closes with them. */
@Component({
  selector: 'edit-reseller-user-component',
  imports: [KIT],
  templateUrl: './edit-reseller-user-component.html',
  host: { class: 'dialog' },
})
export class EditResellerUserComponent {
  /**
   * The object itself is changed, not a copy: `saveUser` writes the ticked stores into it.
   */
  readonly resellerUserRole = input.required<ResellerUserRole>();
  readonly stores = input.required<{ Name: string; StoreId: string; Selected: boolean }[]>();

  readonly #dialog = inject<MatDialogRef<unknown, ResellerUserRole>>(MatDialogRef);
  readonly #toasts = inject(ToastProvider);

  protected readonly CLAIMS = CLAIMS;

  /** An empty list would allow every store. So it is never made here: without a choice, the stores stay as they were. */
  protected saveUser(): void {
    const claims = this.resellerUserRole();
    // Skipped when store access is off or there are no stores to tick. `storesList` then keeps its
    // value.
    if (claims.canAccessStores && this.stores().length) {
      const ticked = this.stores().filter(({ Selected }) => Selected);
      if (!ticked.length) return void this.#toasts.toastError('Select at least one store.');
      // With A and B listed and only B ticked, this becomes ['B']. With both ticked, it names
      // both.
      claims.storesList = ticked.map(({ StoreId }) => StoreId);
    }
    this.#dialog.close(claims);
  }

  protected close(): void {
    // Closes without a value, so UsersComponent saves nothing.
    this.#dialog.close();
  }
}
