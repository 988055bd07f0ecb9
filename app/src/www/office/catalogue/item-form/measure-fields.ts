/*
 * Edits the measure and popup settings of an item in place, as part of the form around it. Two
 * stored flags appear as one choice: a getter works the choice out of them, and a change writes
 * both back.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Item } from '@model/catalogue/item';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import { Integer } from '@shared/directives/integer';
import { KIT } from '@shared/kit';
import { SoldByPipe } from '@shared/pipes/lookup-pipes';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

enum Popup {
  None,
  Edit,
  AddOns,
}

/** The settings that a variant takes from its parent unless it overrides them, edited in place. */
@Component({
  selector: 'measure-fields',
  imports: [Integer, KIT, SoldByPipe],
  templateUrl: './measure-fields.html',
  styles: ':host { display: contents; }',
  viewProviders: [JOIN_ENCLOSING_FORM],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MeasureFields {
  readonly item = input.required<Item>();
  readonly showSoldBy = input(true);
  protected readonly measures = [MeasureUnit.Quantity, MeasureUnit.Weight, MeasureUnit.Size, MeasureUnit.Time];
  protected readonly Popup = Popup;

  /**
   * Editing wins when both flags are set, and the add-ons popup counts only while add-ons are
   * allowed. This is a getter because a computed would not notice flags changed inside the same
   * item object.
   */
  protected get selectedPopup(): Popup {
    const { AutoEditPopup, AutoPopupAddOns, AllowAddOns } = this.item();
    if (AutoEditPopup) return Popup.Edit;
    return AutoPopupAddOns && AllowAddOns ? Popup.AddOns : Popup.None;
  }

  /**
   * Both flags are written each time, so choosing one popup also switches the other off.
   */
  protected selectedPopupChanged(popup: Popup): void {
    Object.assign(this.item(), { AutoEditPopup: popup === Popup.Edit, AutoPopupAddOns: popup === Popup.AddOns });
  }
}
