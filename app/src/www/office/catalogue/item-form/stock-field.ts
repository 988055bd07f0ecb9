import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import type { Item } from '@model/catalogue/item';
import type { StoreItem } from '@model/catalogue/store-item';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { keyOf } from '@shared/records/record-fields';
import { RecordWriter } from '@shared/records/record-writer';
import { followStock } from '../stored-items';

/**
 * The stock of an item, or of its record in one store, edited in place. What this device last knew of it is never shown: it would
 * be added to. Until somebody types, the field follows the tills.
 */
@Component({
  selector: 'stock-field',
  imports: [KIT],
  template: `
    <mat-form-field>
      <mat-label>Current stock</mat-label>
      <input
        matInput
        name="currentStock"
        numberField
        signed
        [disabled]="!isKnown()"
        [ngModel]="isKnown() ? record().Stock : null"
        (ngModelChange)="record().Stock = $event"
      />
      <mat-error>Enter a number</mat-error>
    </mat-form-field>
  `,
  styles: ':host { display: contents; }',
  viewProviders: [JOIN_ENCLOSING_FORM],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StockField {
  readonly record = input.required<Item | StoreItem>();
  protected readonly isKnown = linkedSignal({ source: computed(() => keyOf(this.record())), computation: () => false });

  constructor() {
    const writer = inject(RecordWriter);
    followStock(toObservable(this.record), async () => {
      const asked = this.record();
      if ((await writer.catchUp(asked, 'Stock')) && asked === this.record()) this.isKnown.set(true);
    });
  }
}
