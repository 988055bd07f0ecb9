/*
 * Shows the users of one store, offers those who can still join it, and has StoreAccess carry out
 * removals. Both lists are derived from the company in the shared state by store id, so the
 * component keeps no copy of its own to bring up to date.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { escapeHtml } from '@core/utilities/escape-html';
import type { StoreUser } from '@model/access/store-user';
import { KIT } from '@shared/kit';
import { FilterStoreUsersPipe } from '@shared/pipes/store-user-pipes';
import { StoreAccess } from './store-access';
import { StoreUserCard } from './store-user-card';

/** Who works in a store. It acts at once, so it shows the company's own record. */
@Component({
  selector: 'store-users-tab',
  imports: [FilterStoreUsersPipe, KIT, StoreUserCard],
  templateUrl: './store-users-tab.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class StoreUsersTab {
  readonly storeId = input.required<string>();

  protected readonly access = inject(StoreAccess);
  protected readonly state = inject(StateProvider);
  protected readonly usersFilter = signal('');
  /**
   * An unknown size counts as the smallest, so the layout is narrow until the size is set.
   */
  protected readonly isWide = computed(() => (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.MD);
  /**
   * Spreading makes a new array on each run. A computed signal that returned the same array again
   * would count as unchanged, and its readers would miss rows added or removed in place.
   */
  protected readonly storeUsers = computed(() => [
    ...(this.state.Company?.Stores.find(({ StoreId }) => StoreId === this.storeId())?.StoreUsers ?? []),
  ]);
  /**
   * Undefined, not an empty list, while there is no company.
   */
  protected readonly candidates = computed(() =>
    this.state.Company?.Users.filter((user) => user.IsActive && !this.access.userInStore(user.UserId, this.storeId())),
  );

  protected async removeStoreUser(storeUser: StoreUser): Promise<void> {
    // The name becomes part of the question's text, so its special characters are escaped first.
    const store = escapeHtml(this.access.storeOf(storeUser)?.Name ?? '');
    await this.access.confirmAndRemove(storeUser, {
      title: 'Delete User / Employee',
      text: `Are you sure you want to remove this user and all weekly scheduls from this ${store}? This action cannot be reverted.`,
      yes: 'Yes remove user',
    });
  }
}
