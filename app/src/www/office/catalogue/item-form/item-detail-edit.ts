/*
 * Gathers the fields for one item's own values, among them picture, prices, measures, stock and
 * taxes, around a single item object that the child components share. Since they change that
 * object directly, the host must pass a copy that it may throw away, not the store's own record.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, model, output, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import { KIT } from '@shared/kit';
import { AttributeIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { ItemPicture } from '../images/item-picture';
import { StoreAvailability } from '../store-availability/store-availability';
import { MeasureFields } from './measure-fields';
import { PriceFields } from './price-fields';
import { StockField } from './stock-field';
import { TaxChips } from './tax-chips';

/** The values that each member of a family has for itself. It edits the item in place; its host saves. */
@Component({
  selector: 'item-detail-edit',
  imports: [
    AttributeIdToNamePipe,
    ItemPicture,
    KIT,
    MeasureFields,
    PriceFields,
    StockField,
    StoreAvailability,
    TaxChips,
  ],
  templateUrl: './item-detail-edit.html',
  styles: `
    mat-tab-group {
      flex: 1;
      min-block-size: 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ItemDetailEdit {
  readonly item = model<Item>();
  readonly title = input('');
  readonly openAvailability = input(false);
  readonly showToolbar = input(true);
  readonly onSave = output<Item>();
  readonly onCancel = output();
  /**
   * Lets the host reach the form's state. It is undefined until the view has been rendered.
   */
  readonly itemDetailsForm = viewChild(NgForm);

  protected readonly state = inject(StateProvider);
  /**
   * The optional injection gives null outside a dialog, so the same component also works embedded
   * in a page.
   */
  protected readonly isDialog = !!inject(MatDialogRef, { optional: true });
  protected readonly MeasureUnit = MeasureUnit;
  /**
   * A new item has an Id of 0 and no availability yet to show, and with a single store there is
   * nothing to compare.
   */
  protected readonly showAvailabilityTab = computed(
    () => this.isDialog && !!this.item()?.Id && (this.state.userStoreList?.length ?? 0) > 1,
  );
}
