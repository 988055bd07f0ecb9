import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { RealtimeServiceProvider } from '@core/realtime/realtime-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { NOT_DELETED, RecordWriter } from '@shared/records/record-writer';
import { HeldItems } from '../held-items';
import { ItemSettingsService } from '../item-settings-service';
import { entriesOf, holding, withPrice } from '../price-books/price-entries';
import { PricePrompts } from '../price-books/price-prompts';

/** Stores and deletes items. What this device sells changes only once the back-end has agreed. */
@Injectable({ providedIn: 'root' })
export class ItemWriter {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #held = inject(HeldItems);
  readonly #log = inject(LogProvider);
  readonly #itemSettingsService = inject(ItemSettingsService);
  readonly #prompts = inject(PricePrompts);
  readonly #realtime = inject(RealtimeServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /** A copy to edit of the store's own record, or another one of a copy. */
  copyOf(item: Item, changes: Partial<Item> = {}): Item {
    const isHeld = this.#state.Store?.getItem(item.ItemId) === item;
    return this.#writer.edit(isHeld ? this.#writer.open(item) : item, changes);
  }

  /** Gives the store's own record, or nothing when the save failed. Whoever waits for it finds that record renewed. */
  async save(edited: Item, changes?: Partial<Item>): Promise<Item | undefined> {
    const store = this.#state.Store;
    const saved = await this.#writer.save(edited, {
      changes,
      keep: (row) => {
        if (store === this.#state.Store) this.#held.take([row]);
        return store?.getItem(row.ItemId) ?? edited.remade(row);
      },
    });
    if (!saved) {
      // One that was deleted elsewhere is in the store no more, and its buttons go too.
      if (!this.#state.Store?.getItem(edited.ItemId)) this.#held.removeWithVariants(edited.ItemId);
      return undefined;
    }
    this.#realtime.updateItems([saved.record]);
    this.#log.log(['Item after update: ', saved.record]);
    return saved.record;
  }

  /** Lists the parent's variants anew, in the given order with any that it lacks at the end, and gives that list. */
  async saveVariantList(parentId: string, order: readonly string[]): Promise<string[]> {
    const ids = this.#held.all().flatMap((item) => (item.ParentItemId === parentId ? item.ItemId : []));
    // An id that this store does not hold may be a variant that only other stores sell.
    const ItemVariants = [...new Set([...order, ...ids])];
    const parent = this.#state.Store?.getItem(parentId);
    if (parent) await this.save(this.copyOf(parent), { ItemVariants });
    return ItemVariants;
  }

  async deleteWithVariants(item: Item, fromAllStores: boolean): Promise<boolean> {
    const { Name } = item;
    const variants = item.ItemVariants.length ? ' and all variants' : '';
    const isSure = await this.#dialogs.confirm({
      title: `Delete ' ${Name}'${variants}`,
      text: `Are you sure you want to delete ' ${escapeHtml(Name)}' ${variants.trim()}?`,
      yes: `Yes, delete '${Name}'${variants}`,
    });
    if (!isSure) return false;

    const reply = await this.#busy.during(this.#itemSettingsService.deleteItemWithVariants(item, fromAllStores));
    if (reply === null) {
      this.#toasts.toastError(NOT_DELETED);
    } else if (reply) {
      this.#held.removeWithVariants(item.ItemId);
      this.#toasts.toast(`'${Name}'${variants} are deleted successfully.`);
    } else {
      const subject = variants ? `'${Name}' or one of it's variants are` : `'${Name}' is`;
      this.#toasts.toast(`${subject} used in a transaction. Delete transactions and try again.`);
    }
    return !!reply;
  }

  async deleteVariant(variant: Item): Promise<boolean> {
    const { Name } = variant;
    const text = `Are you sure you want to delete '${escapeHtml(Name)}'?`;
    const deleted = await this.#writer.delete(variant, {
      confirm: { title: `Delete '${Name}'`, text, yes: `Yes, delete ${Name}` },
      refused: `Cannot delete. '${Name}' is used in a transaction.`,
    });
    if (!deleted) return false;
    this.#held.removeWithVariants(variant.ItemId);
    this.#toasts.toast(`'${Name}' deleted successfully`);
    return true;
  }

  async addToPriceBook(item: Item, priceBook: PriceBook): Promise<void> {
    const price = await this.#prompts.ask('add', 0);
    if (price === undefined) return;
    const saved = await this.#itemSettingsService.priceBooks.change(
      priceBook,
      holding(withPrice(entriesOf(priceBook), item, price)),
    );
    if (saved) this.#toasts.toast('Item added to price book');
  }
}
