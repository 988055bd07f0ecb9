/*
 * Edits the general fields of a parent item and the attributes its variants differ by. Changes go
 * straight into the object passed in, without an event, so the page that owns the copy finds them
 * when it saves. The variants are read only to decide whether an attribute may be removed.
 */
import { Component, inject, input, viewChild } from '@angular/core';
import { NgForm } from '@angular/forms';
import { MatChipsModule } from '@angular/material/chips';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Attribute } from '@model/catalogue/attribute';
import type { Item } from '@model/catalogue/item';
import type { ItemAttribute } from '@model/catalogue/item-attribute';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { AttributeIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { MeasureFields } from '../item-form/measure-fields';

/** What a whole family shares, edited in place on its parent. */
@Component({
  selector: 'item-general',
  imports: [AttributeIdToNamePipe, KIT, MatChipsModule, MeasureFields],
  templateUrl: './item-general.html',
  styles: '.switches { row-gap: 0; }',
})
export class ItemGeneral {
  readonly item = input.required<Item>();
  readonly variants = input.required<readonly Item[]>();
  readonly settingsItemsForm = viewChild(NgForm);
  protected readonly state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #toasts = inject(ToastProvider);

  /**
   * An attribute is taken once per item, judged by its id; attributeProblem() would refuse a
   * second entry when saving.
   */
  protected addAttribute({ AttributeId, Name, DefaultValue }: Attribute): void {
    const entries = this.item().ItemAttributes;
    if (entries.some((entry) => entry.AttributeId === AttributeId)) {
      this.#toasts.toastError('Selected attribute has already been added.');
    } else {
      // Pushed into the existing array, so the item signal itself does not change. Without a
      // default the value starts as an empty text.
      entries.push(
        Object.assign(this.#factory.createItemAttribute(), { AttributeId, Name, Value: DefaultValue ?? '' }),
      );
    }
  }

  protected removeAttribute(entry: ItemAttribute): void {
    // A variant blocks the removal only if it has a value for the attribute: with "L" for size it
    // does, with an empty size it doesn't.
    const hasValue = ({ ItemAttributes }: Item) =>
      ItemAttributes.some(({ AttributeId, Value }) => AttributeId === entry.AttributeId && Value);
    // An attribute that no longer exists must be able to go, or the item could never be saved again.
    if (entry.Attribute && this.variants().some(hasValue)) {
      this.#toasts.toast('This attribute is used by a variant and cannot be removed.');
    } else {
      // Compares the entries themselves, not their ids, so that of two entries for the same
      // attribute just the chosen one goes.
      this.item().ItemAttributes = this.item().ItemAttributes.filter((other) => other !== entry);
    }
  }
}
