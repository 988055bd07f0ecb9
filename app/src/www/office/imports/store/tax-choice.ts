/*
 * Edits the list of chosen taxes, which the parent shares through a two-way binding. An existing
 * tax is added directly, a new one only after its dialog has closed and the record has been saved.
 */
import { Component, inject, model } from '@angular/core';
import { MatChipsModule } from '@angular/material/chips';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Tax } from '@model/catalogue/tax';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { RecordWriter } from '@shared/records/record-writer';
import { TaxesDetails } from '@www/office/catalogue/taxes/taxes-details';
import { firstValueFrom } from 'rxjs';
import { inclusionText, rateText } from './tax-texts';

/** The taxes that the imported items are to carry. */
@Component({
  selector: 'tax-choice',
  imports: [KIT, MatChipsModule],
  templateUrl: './tax-choice.html',
  host: { class: 'stack' },
})
export class TaxChoice {
  readonly selectedTaxes = model.required<Tax[]>();

  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #writer = inject(RecordWriter);
  protected readonly state = inject(StateProvider);
  protected readonly inclusionText = inclusionText;
  protected readonly rateText = rateText;

  protected async addNewTax(): Promise<void> {
    const dialog = this.#dialogs.openNarrowVarHeight<TaxesDetails, Tax>(TaxesDetails);
    // The dialog gets a fresh tax to edit before it is first shown.
    dialog.componentInstance.currentTax.set(this.#factory.createTax());
    const tax = await firstValueFrom(dialog.afterClosed());
    // A dialog closed without a tax saves nothing, and a failed save adds nothing to the list.
    const saved = tax && (await this.#writer.save(tax));
    if (saved) this.addExistingTax(saved.record);
  }

  protected addExistingTax(tax: Tax): void {
    // Makes a new array, without which the signal would not notify the parent.
    this.selectedTaxes.update((taxes) => [...taxes, tax]);
  }

  /**
   * Works by position, so of two equal entries only the one clicked goes.
   */
  protected remove(index: number): void {
    this.selectedTaxes.update((taxes) => taxes.toSpliced(index, 1));
  }
}
