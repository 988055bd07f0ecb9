import { Component, computed, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget, pinnableFields } from '@core/utilities/field-lists';
import type { Transaction } from '@model/transaction/transaction';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { EXTRA_FIELD_PREFIX, TransactionFieldPipe } from './transaction-field-pipe';

const BUILT_IN_FIELDS = pinnableFields(ExtraFieldTarget.Transaction);

/** Those of the company's pinned fields for which a transaction has a value: labels over values. */
@Component({
  selector: 'transaction-pinned-fields',
  template: `
    @for (field of fields(); track field.label) {
      <dl>
        <dt>{{ field.label }}</dt>
        <dd class="truncate">{{ field.value }}</dd>
      </dl>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-1) var(--space-3);
      min-inline-size: 0;
    }
    dl {
      max-inline-size: min(100%, 400px);
      margin: 0;

      + dl {
        padding-inline-start: var(--space-3);
        border-inline-start: var(--app-border);
      }
    }
    dt {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-label-medium);
    }
    dd {
      margin: 0;
    }
  `,
  host: { class: 'hide-xs' },
})
export class TransactionPinnedFields {
  readonly transaction = input.required<Transaction>();

  readonly #state = inject(StateProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #values = inject(TransactionFieldPipe);

  protected readonly fields = computed(() => {
    const sale = this.#saved.watch(this.transaction());
    return (this.#state.Company?.PinnedFieldsArray ?? [])
      .filter(({ Type }) => Type === 'transaction')
      .map(({ Name }) => ({
        label: BUILT_IN_FIELDS.find(({ Key }) => Key === Name)?.Name ?? Name.replace(EXTRA_FIELD_PREFIX, ''),
        value: this.#values.transform(sale, Name),
      }))
      .filter(({ value }) => value);
  });
}
