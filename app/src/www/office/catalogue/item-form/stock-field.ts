import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import type { Item } from '@model/catalogue/item';
import type { StoreItem } from '@model/catalogue/store-item';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { RecordWriter } from '@shared/records/record-writer';
import { followStock } from '../stored-items';

/**
 * The stock of an item, or of its record in one store, edited in place. Until then it shows what the tills have left. It stands
 * still once the user is at it: what is typed was worked out from the number on show.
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
        [(ngModel)]="record().Stock"
        (focus)="isInUse = true"
        (blur)="isInUse = false"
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
  protected isInUse = false;

  constructor() {
    const writer = inject(RecordWriter);
    followStock(toObservable(this.record), async () => {
      if (!this.isInUse) await writer.catchUp(this.record(), 'Stock');
    });
  }
}
