import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { extraValue } from '@model/tags/common-tags';
import type { Transaction } from '@model/transaction/transaction';

export const EXTRA_FIELD_PREFIX = /^Ext-/;

/** What a pinned field reads for one transaction. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'transactionfield' })
export class TransactionFieldPipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(sale: Transaction, field: string): string {
    const value = this.#valueOf(sale, field);
    return value && ['string', 'number', 'boolean'].includes(typeof value) ? `${value as string}` : '';
  }

  #valueOf(sale: Transaction, field: string): unknown {
    const { Company, contactGroups } = this.#state;
    switch (field) {
      case 'InsertedBy':
        return Company?.Users.find(({ UserId }) => UserId === sale.InsertedByUser)?.DisplayName;
      case 'OutsourcedStoreId':
        return Company?.Stores.find(({ StoreId }) => StoreId === sale.OutsourcedStoreId)?.Name;
      case 'GroupDisplayName':
        return contactGroups.find(({ ContactId }) => ContactId === sale.CustomerGroupContactId)?.DisplayName;
    }
    if (!EXTRA_FIELD_PREFIX.test(field)) return Reflect.get(sale, field);
    return extraValue(sale.ExtraDataArray, field.replace(EXTRA_FIELD_PREFIX, ''));
  }
}
