/*
 * Shows where one user works, from the memberships that CompanyStaff has for the user's key.
 * Adding and removing take different paths: the key of a chosen store is emitted for the parent to
 * handle, while a removal is carried out here through StoreAccess after a question.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { StoreUser } from '@model/access/store-user';
import type { User } from '@model/company/user';
import { TranslatePipe } from '@ngx-translate/core';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { CompanyStaff } from '../company-staff';
import { StoreAccess } from '../store-users/store-access';
import { StoreUserCard } from '../store-users/store-user-card';

/** The stores in which a user works. */
@Component({
  selector: 'user-stores',
  imports: [KIT, StoreIdToNamePipe, StoreUserCard, TranslatePipe],
  templateUrl: './user-stores.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class UserStores {
  readonly user = input.required<User>();
  readonly canAdd = input(false);
  readonly storeChosen = output<string>();

  readonly #staff = inject(CompanyStaff);
  readonly #toasts = inject(ToastProvider);
  protected readonly access = inject(StoreAccess);
  protected readonly state = inject(StateProvider);
  protected readonly userStores = computed(() => this.#staff.membershipsOf(this.user().UserId));

  /**
   * Both names are taken before the question is asked, so the dialog and the closing toast speak
   * of the same store even if the membership is gone by then.
   */
  protected async removeUser(storeUser: StoreUser): Promise<void> {
    const name = this.user().DisplayName || 'this user';
    const store = this.access.storeOf(storeUser)?.Name ?? '';
    // The names are escaped because the question goes in as HTML; an ampersand in a store's name
    // then shows as it was typed. The toast gets the plain name.
    const isRemoved = await this.access.confirmAndRemove(storeUser, {
      title: 'Remove from store?',
      text: `Are you sure you want to remove ${escapeHtml(name)}  and all schedules from ${escapeHtml(store)}?`,
      yes: 'Yes, remove access',
    });
    // Nothing is reported here unless the removal went through.
    if (isRemoved) this.#toasts.toast(`User removed from ${store}`);
  }
}
