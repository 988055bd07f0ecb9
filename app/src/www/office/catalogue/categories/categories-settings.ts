/*
 * Runs the categories page, where a list selects a category and an editor changes it. Saving on
 * the page hands the editor's form to the shared category list, which stores the record; a new
 * category is typed into a dialog with the same editor and goes through the list's insert. Success
 * is announced here, and nothing is announced here when a save or a deletion gives no result.
 */
import { Component, inject } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Category } from '@model/catalogue/category';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { ItemSettingsService } from '../item-settings-service';
import { CategoryDetails } from './category-details';

const SAVED = 'Category saved successfully.';

/** The groups of items, some of which number their orders apart. */
@Component({
  selector: 'categories-settings',
  imports: [CategoryDetails, KIT, SidenavSelector],
  templateUrl: './categories-settings.html',
  host: { class: 'page' },
})
export class CategoriesSettings {
  protected readonly itemSettingsService = inject(ItemSettingsService);
  protected readonly categories = this.itemSettingsService.categories;
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);

  constructor() {
    // Builds the list when the page opens and selects its first row, so that the editor has a
    // category to show.
    this.categories.updateNavItems({ selectFirst: true });
  }

  protected setSelectedCatgegory(category: Category): void {
    this.itemSettingsService.selectedCategory.set(category);
  }

  protected async save(details: CategoryDetails): Promise<void> {
    // The list gets the form before save() is called on it, since save() takes no arguments.
    const form = (this.categories.form = details.categoryDetailsForm());
    // The prefix is checked once the form is valid. An invalid form skips that check and still
    // goes on to the list's save.
    if (!form || (form.valid && !details.checkPrefix())) return;
    if (await this.categories.save()) this.#toasts.toast(SAVED);
  }

  protected async addNewCategory(): Promise<void> {
    // Called without a draft, the dialog starts from a fresh category; called with one, it opens
    // with what that draft holds.
    const category = await askUntilStored<Category, Category>(
      (currentCategory = this.#factory.createCategory()) =>
        resultOf(this.#dialogs.openNarrowVarHeight<CategoryDetails, Category>(CategoryDetails), { currentCategory }),
      (draft) => this.categories.insert(draft),
    );
    if (category) this.#toasts.toast(SAVED);
  }

  protected async deleteCategory(category: Category): Promise<void> {
    this.#log.log(['Deleting category: ', category]);
    if (await this.categories.delete(category, { refused: 'Cannot delete. Category is used.' })) {
      this.#toasts.toast('Category is deleted successfully.');
    }
  }
}
