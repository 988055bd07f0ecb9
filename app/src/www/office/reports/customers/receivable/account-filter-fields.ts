/*
 * Backs the fields that filter customer accounts, with a filters model bound both ways to the
 * parent. The store picker has an extra entry for all stores: pickedStores adds it for display and
 * storesPicked removes it again, so filters hold store ids alone. Edits are merged in by change.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { ContactType } from '@model/contact/contact-type';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { KIT } from '@shared/kit';
import { ALL_STORES, MultiStorePicker } from '@shared/store-pickers/multi-store-picker';
import type { AccountFilters } from './customer-accounts';

const { Customer, Lead, Supplier, Group, Referrer, Reseller } = ContactType;
const { Invoice, Quote, Booking, PickupDelivery, DropDelivery } = TransactionType;

@Component({
  selector: 'account-filter-fields',
  imports: [KIT, MultiStorePicker, TransactionTypePipe],
  templateUrl: './account-filter-fields.html',
  styles: `
    @use 'breakpoints' as view;
    :host {
      display: contents;
    }
    @include view.above-xs {
      :host(.in-a-line) :is(mat-form-field, multi-store-picker) {
        inline-size: 176px;
      }
    }
  `,
  host: { '[class.in-a-line]': 'picksStores()' },
})
export class AccountFilterFields {
  readonly filters = model.required<AccountFilters>();
  /** Off in the settings of a report that covers every store. */
  readonly picksStores = input(true);

  protected readonly state = inject(StateProvider);
  protected readonly ContactType = ContactType;
  protected readonly contactTypes = [Customer, Lead, Supplier, Group, Referrer, Reseller];
  protected readonly allTransactions = TransactionType.All;
  protected readonly transactionTypes = [Invoice, Quote, Booking, PickupDelivery, DropDelivery];
  /**
   * Compares lengths alone: 3 picked out of 3 stores also ticks the entry for all. Without a store
   * list the lengths differ, and the ids are shown as they are.
   */
  protected readonly pickedStores = computed(() => {
    const { storeIds } = this.filters();
    return storeIds.length === this.state.userStoreList?.length ? [ALL_STORES, ...storeIds] : storeIds;
  });

  protected storesPicked(picked: string[]): void {
    // ALL_STORES is an entry of the picker and no store id, so it must not get into the filters.
    this.change({ storeIds: picked.filter((id) => id !== ALL_STORES) });
  }

  /**
   * Replaces the whole object, so that readers of the signal are notified, and keeps the fields
   * not named.
   */
  protected change(changes: Partial<AccountFilters>): void {
    this.filters.update((filters) => ({ ...filters, ...changes }));
  }
}
