/*
 * Lets the user choose, save, add and delete attributes. ItemSettingsService holds the selection,
 * and its attributes object does the storing, while this page opens the dialog and reports the
 * outcome. An existing attribute is edited on the page and a new one in a dialog, both with
 * AttributeDetails.
 */
import { Component, inject } from '@angular/core';
import type { NgForm } from '@angular/forms';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Attribute } from '@model/catalogue/attribute';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { ItemSettingsService } from '../item-settings-service';
import { AttributeDetails } from './attribute-details';

const SAVED = 'Attribute saved successfully.';

/** The properties by which variants differ. */
@Component({
  selector: 'attributes-settings',
  imports: [AttributeDetails, KIT, SidenavSelector],
  templateUrl: './attributes-settings.html',
  host: { class: 'page' },
})
export class AttributesSettings {
  protected readonly itemSettingsService = inject(ItemSettingsService);
  protected readonly attributes = this.itemSettingsService.attributes;
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  constructor() {
    this.attributes.updateNavItems({ selectFirst: true });
  }

  protected setSelectedAttribute(attribute: Attribute): void {
    this.itemSettingsService.selectedAttribute.set(attribute);
  }

  protected async save(form?: NgForm): Promise<void> {
    // The form has to be handed over first, because attributes.save takes no argument. A call
    // without a form clears the former one and saves nothing.
    this.attributes.form = form;
    if (form && (await this.attributes.save())) this.#toasts.toast(SAVED);
  }

  protected async addNewAttribute(): Promise<void> {
    // The default makes an empty attribute when askUntilStored asks without a draft. A draft that
    // it does pass is shown again, so the entries need not be typed twice.
    const attribute = await askUntilStored<Attribute, Attribute>(
      (currentAttribute = this.#factory.createAttribute()) =>
        resultOf(this.#dialogs.openNarrowVarHeight<AttributeDetails, Attribute>(AttributeDetails), {
          currentAttribute,
        }),
      (draft) => this.attributes.insert(draft),
    );
    // Without a stored attribute, as after a cancelled dialog, there is no message.
    if (attribute) this.#toasts.toast(SAVED);
  }

  protected async deleteAttribute(attribute: Attribute): Promise<void> {
    this.#log.log(['Deleting attribute: ', attribute]);
    // Looks through the items in memory first, which spares a call. Only the present store's items
    // are seen this way, so the deletion can still be refused, and the text for that case goes
    // along.
    if (this.#isOnAnItem(attribute)) {
      this.#toasts.toastError('Attribute is in use and cannot be deleted.');
    } else if (await this.attributes.delete(attribute, { refused: 'Cannot delete. Attribute is used.' })) {
      this.#toasts.toast('Attribute is deleted successfully.');
    }
  }

  #isOnAnItem({ AttributeId }: Attribute): boolean {
    // One entry on one item is enough to block the deletion. Without a store the answer is false,
    // and the decision is left to the delete call.
    const items = this.#state.Store?.Items ?? [];
    return items.some((item) => item.ItemAttributes.some((entry) => entry.AttributeId === AttributeId));
  }
}
