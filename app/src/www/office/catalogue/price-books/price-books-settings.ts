/*
 * Lets the user pick, add, copy, save and delete price books. Which book is shown follows the
 * route's id, the books announced by the settings service and the user's own choice, and all three
 * go through `setSelectedPriceBook`. The storing is done by the service's records object, and the
 * details component saves the open book.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { routedId } from '@core/routing/routed-id';
import { StateProvider } from '@core/state/state-provider';
import type { PriceBook } from '@model/catalogue/price-book';
import { ModelFactory } from '@model/model-factory';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { askUntilStored } from '@shared/records/ask-until-stored';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { ItemSettingsService } from '../item-settings-service';
import { PriceBooksDetails } from './price-books-details';

/** Lists of prices that replace the items' own where a sale uses them. */
@Component({
  selector: 'priceBooks-settings',
  imports: [KIT, PriceBooksDetails, SidenavSelector],
  templateUrl: './price-books-settings.html',
  host: { class: 'page' },
})
export class PriceBooksSettings {
  protected readonly settings = inject(ItemSettingsService);
  protected readonly state = inject(StateProvider);
  protected readonly priceBooks = this.settings.priceBooks;
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #toasts = inject(ToastProvider);

  constructor() {
    // An id without a matching book is passed on like any other result, which is why the setter
    // accepts undefined.
    routedId().subscribe((id) => this.setSelectedPriceBook(this.priceBooks.withId(id)));
    // The stream belongs to the service and not to this page, so the subscription has to end with
    // the component.
    this.settings.priceBooksUpdated.pipe(takeUntilDestroyed()).subscribe((book) => this.setSelectedPriceBook(book));
  }

  protected setSelectedPriceBook(book: PriceBook | undefined): void {
    this.priceBooks.show(book);
  }

  protected async savePriceBook(editor: PriceBooksDetails): Promise<void> {
    await editor.save();
  }

  protected async addNewPriceBook(): Promise<void> {
    // The helper supplies both the name and the id for the insert, and both are written onto a
    // fresh book from the factory.
    await askUntilStored<string, PriceBook>(
      (name) => this.#entryForm.askForNew('price book', { typed: name }),
      (Name, PriceBookId) =>
        this.priceBooks.insert(Object.assign(this.#factory.createPriceBook(), { Name, PriceBookId })),
    );
  }

  protected async duplicatePriceBook(book: PriceBook): Promise<void> {
    // The spread comes first so that the new name and the blanked id override the original's. The
    // entries come along with the other fields.
    const copy = await this.priceBooks.insert(book.remade({ ...book, Name: `${book.Name} copy`, PriceBookId: '' }));
    if (copy) this.#toasts.toast('Price book duplicated successfully.');
    else this.#toasts.toastError('Error duplicating the price book.');
  }

  protected async deletePriceBook(book: PriceBook): Promise<void> {
    const text = 'All its prices will be lost, and its customers will pay the usual ones.';
    // The result is not needed, as no further step here depends on the delete.
    await this.priceBooks.delete(book, { confirm: { title: `Delete ${book.Name}?`, text, yes: 'Yes, delete' } });
  }
}
