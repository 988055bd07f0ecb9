import { Component, computed, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '../kit';
import { StoreIdToNamePipe } from '../pipes/lookup-pipes';

/** Shares a record with the company's other stores. Only the store that it belongs to can take it back from them. */
@Component({
  selector: 'all-stores',
  imports: [KIT],
  template: `
    @if (state.Company?.Stores?.length) {
      <mat-checkbox [checked]="!!record().CompanyId" [disabled]="!!owner()" (change)="shared.emit($event.checked)"
        >Available on all stores{{ owner() && ', shared by ' + owner() }}</mat-checkbox
      >
    }
  `,
  // It says why it is disabled.
  styles: 'mat-checkbox { --mat-checkbox-disabled-label-color: var(--mat-sys-on-surface-variant) }',
})
export class AllStores {
  readonly record = input.required<{ CompanyId?: string | null; StoreId?: string }>();
  readonly shared = output<boolean>();

  readonly #storeName = inject(StoreIdToNamePipe);
  protected readonly state = inject(StateProvider);
  /** The other store that shares it here. */
  protected readonly owner = computed(() => {
    const { CompanyId, StoreId } = this.record();
    return CompanyId && StoreId !== this.state.Store?.StoreId ? this.#storeName.transform(StoreId) : '';
  });
}
