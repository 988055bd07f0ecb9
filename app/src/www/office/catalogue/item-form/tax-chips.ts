/*
 * Edits a list of tax ids as chips, offering the taxes of the current store. Changes replace the
 * whole array, which reaches the parent through the two-way model.
 */
import { Component, inject, input, model } from '@angular/core';
import { MatChipsModule } from '@angular/material/chips';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Tax } from '@model/catalogue/tax';
import { KIT } from '@shared/kit';
import { TaxIdToNamePipe } from '@shared/pipes/lookup-pipes';

@Component({
  selector: 'tax-chips',
  imports: [KIT, MatChipsModule, TaxIdToNamePipe],
  templateUrl: './tax-chips.html',
  host: { class: 'row wrap spread' },
})
export class TaxChips {
  readonly taxIds = model.required<string[]>();
  /** Begins the log line of a removal. */
  readonly removalLog = input.required<string>();
  /**
   * Read once, when the component is made, and empty without a store.
   */
  protected readonly taxes = inject(StateProvider).Store?.Taxes ?? [];
  readonly #log = inject(LogProvider);

  protected addTax({ TaxId }: Tax): void {
    // A new array is needed: pushing into the old one keeps its reference, and the signal would
    // report no change.
    this.taxIds.update((ids) => [...ids, TaxId]);
  }

  protected removeTax(taxId: string): void {
    this.#log.log(this.removalLog() + taxId);
    this.taxIds.update((ids) => ids.toSpliced(ids.indexOf(taxId), 1));
  }
}
