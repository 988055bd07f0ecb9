/*
 * Runs the taxes page on top of the taxes kept by ItemSettingsService, adding dialogs, a
 * confirmation and messages. The id in the route picks the tax that is shown. An existing tax is
 * saved through its form, while a new one is edited in a dialog and then inserted. Before a
 * deletion the current store's items are searched for the tax.
 */
import { Component, inject } from '@angular/core';
import type { NgForm } from '@angular/forms';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { routedId } from '@core/routing/routed-id';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Tax } from '@model/catalogue/tax';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { ItemSettingsService } from '../item-settings-service';
import { TaxesDetails } from './taxes-details';

const SAVED = 'Tax saved successfully.';
const IN_USE_TOAST_MS = 5000;

@Component({
  selector: 'taxes-settings',
  imports: [KIT, SidenavSelector, TaxesDetails],
  templateUrl: './taxes-settings.html',
  host: { class: 'page' },
})
export class TaxesSettings {
  protected readonly settings = inject(ItemSettingsService);
  protected readonly taxes = this.settings.taxes;
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  constructor() {
    routedId().subscribe((id) => this.setSelectedTax(this.taxes.withId(id)));
  }

  protected setSelectedTax(tax: Tax | undefined): void {
    this.taxes.show(tax);
  }

  protected async save(form?: NgForm): Promise<void> {
    // save() takes no argument, so the form has to be in place before the call. Without a form
    // nothing is saved.
    this.taxes.form = form;
    if (form && (await this.taxes.save())) this.#toasts.toast(SAVED);
  }

  protected async addNewTax(): Promise<void> {
    // The first callback starts from a new tax when it gets none, and edits the given one
    // otherwise. The second inserts what the dialog returned. The toast appears only if a tax
    // comes back.
    const tax = await askUntilStored<Tax, Tax>(
      (currentTax = this.#factory.createTax()) =>
        resultOf(this.#dialogs.openNarrowVarHeight<TaxesDetails, Tax>(TaxesDetails), { currentTax }),
      (draft) => this.taxes.insert(draft),
    );
    if (tax) this.#toasts.toast(SAVED);
  }

  protected async deleteTax(tax: Tax): Promise<void> {
    // Compares with undefined because an empty string also means that an item uses the tax, just
    // one without a name to show.
    const user = this.#nameOfFirstItemWith(tax);
    if (user !== undefined) {
      const message = `Cannot delete the tax as it's been used by "${user}". Please make sure to remove the tax from "${user}" and all it's variants.`;
      return void this.#toasts.toastError(message, '', IN_USE_TOAST_MS);
    }
    const text = `Are you sure you want to delete ${escapeHtml(tax.Name)}?`;
    // The search above covers the current store's items; use in transactions shows up here, as a
    // refusal with its own message.
    await this.taxes.delete(tax, {
      confirm: { title: `Delete ${tax.Name}?`, text, yes: 'Yes, delete' },
      refused: 'The tax you are trying to delete is used in some transactions and cannot be removed.',
    });
  }

  /**
   * Gives undefined when no item has the tax. A variant without a name of its own goes by its
   * parent's: an empty Name under the parent "Shirt" gives "Shirt", and without a parent's name
   * the result is an empty string.
   */
  #nameOfFirstItemWith({ TaxId }: Tax): string | undefined {
    const store = this.#state.Store;
    const item = store?.Items.find(({ ItemTaxes }) => ItemTaxes.includes(TaxId));
    return item && (item.Name || (store?.getItem(item.ParentItemId)?.Name ?? ''));
  }
}
