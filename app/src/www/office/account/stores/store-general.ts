/*
 * Presents the general settings of one store as part of the form that encloses it. The parent
 * hands in the record and saving happens elsewhere; this component only prepares what the template
 * needs. The choices of the regional fields depend on the record, so they are worked out again
 * when another store arrives.
 */
import { Component, computed, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { BARCODE_TEXT } from '@core/utilities/barcodes';
import type { Store } from '@model/store/store';
import { TranslatePipe } from '@ngx-translate/core';
import { WeekPicker } from '@shared/dates/week-picker/week-picker';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { including, REGIONAL_FIELDS } from './regional-choices';

@Component({
  selector: 'store-general',
  imports: [KIT, TranslatePipe, WeekPicker],
  templateUrl: './store-general.html',
  styles: 'img { align-self: start; max-inline-size: 200px; max-block-size: 100px; }',
  viewProviders: [JOIN_ENCLOSING_FORM],
  host: { class: 'stack' },
})
export class StoreGeneral {
  readonly store = input.required<Store>();

  protected readonly state = inject(StateProvider);
  protected readonly barcodeText = BARCODE_TEXT;
  /**
   * The spread makes a new object for each field, so the shared REGIONAL_FIELDS are not altered.
   * The store's present value goes into including together with the field's own choices.
   */
  protected readonly regionalFields = computed(() =>
    REGIONAL_FIELDS.map((field) => ({ ...field, choices: including(this.store()[field.name], field.choices) })),
  );
  protected readonly logos = [
    { name: 'HeadingLogoUrl', kind: 'logo', where: '' },
    { name: 'HeadingSquareLogoUrl', kind: 'square logo', where: ' on small screens' },
  ] as const;
}
