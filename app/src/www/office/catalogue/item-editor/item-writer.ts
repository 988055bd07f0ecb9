import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { RealtimeServiceProvider } from '@core/realtime/realtime-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { NOT_DELETED, RecordWriter } from '@shared/records/record-writer';
import { firstValueFrom } from 'rxjs';
import { HeldItems } from '../held-items';
import { ItemSettingsService } from '../item-settings-service';
import { entriesOf, holding, withPrice } from '../price-books/price-entries';
import { PricePrompts } from '../price-books/price-prompts';
import { storeRecordsOf } from '../store-availability/store-records';

/** Stores and deletes items. What this device sells changes only once the back-end has agreed. */
@Injectable({ providedIn: 'root' })
export class ItemWriter {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #held = inject(HeldItems);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #itemSettingsService = inject(ItemSettingsService);
  readonly #prompts = inject(PricePrompts);
  readonly #realtime = inject(RealtimeServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);
  /** A new item keeps its key while it is edited. Saved again after a lost reply, it would else be stored twice. */
  readonly #newKeys = new WeakMap<Item, string>();

  /** A copy is read from the JSON texts, so these are first written from the lists that were edited. */
  copyOf(item: Item, changes: Partial<Item> = {}): Item {
    const source = { ...item, ...changes };
    return filled(this.#factory.createItem(), {
      ...source,
      Attributes: Utilities.stringify(source.ItemAttributes),
      Taxes: Utilities.stringify(source.ItemTaxes),
      Variants: Utilities.stringify(source.ItemVariants),
    });
  }

  /** Gives the store's own record, or nothing when the save failed. Whoever waits for it finds that record renewed. */
  save(item: Item, changes?: Partial<Item>): Promise<Item | undefined> {
    return this.#busy.during(this.#save(item, changes));
  }

  async #save(item: Item, changes?: Partial<Item>): Promise<Item | undefined> {
    const draft = this.copyOf(item, changes);
    draft.ItemId ||= this.#keyOfNew(item);
    await this.#catchUpOnStock(draft);
    const list = this.#state.Store?.Items ?? [];
    const saved = await this.#writer.save(draft, { list, create: this.#factory.createItem });
    if (!saved) return undefined;
    this.#held.take([saved.record]);
    this.#realtime.updateItems([saved.record]);
    this.#log.log('Item after update: ');
    this.#log.log(saved.record);
    return saved.record;
  }

  /** Lists the parent's variants anew, in the given order with any that it lacks at the end, and gives that list. */
  async saveVariantList(parentId: string, order: readonly string[]): Promise<string[]> {
    const ids = this.#held.all().flatMap((item) => (item.ParentItemId === parentId ? item.ItemId : []));
    // An id that this store does not hold may be a variant that only other stores sell.
    const ItemVariants = [...new Set([...order, ...ids])];
    const parent = this.#state.Store?.getItem(parentId);
    if (parent) await this.save(parent, { ItemVariants });
    return ItemVariants;
  }

  async deleteWithVariants(item: Item, fromAllStores: boolean): Promise<boolean> {
    const { Name } = item;
    const variants = item.ItemVariants.length ? ' and all variants' : '';
    const question = this.#dialogs.showYesNo(
      `Delete ' ${Name}'${variants}`,
      `Are you sure you want to delete ' ${escapeHtml(Name)}' ${variants.trim()}?`,
      `Yes, delete '${Name}'${variants}`,
      'Cancel',
    );
    if (!(await firstValueFrom(question))) return false;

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
    const deleted = await this.#writer.delete(variant, [], {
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
    const saved = await this.#itemSettingsService.priceBooks.saveCopy(
      priceBook,
      holding(withPrice(entriesOf(priceBook), item, price)),
    );
    if (saved) this.#toasts.toast('Item added to price book');
  }

  #keyOfNew(item: Item): string {
    const key = this.#newKeys.get(item) ?? newGuid();
    this.#newKeys.set(item, key);
    return key;
  }

  /** Sales have moved the stock since it was loaded; a save that does not set it must not put the old count back. */
  async #catchUpOnStock(draft: Item): Promise<void> {
    const store = this.#state.Store;
    const held = store?.getItem(draft.ItemId);
    if (!held?.StockTracking || held.Stock !== draft.Stock) return;
    const records = await firstValueFrom(storeRecordsOf(this.#http, draft));
    const current = records?.find(({ ItemId, StoreId }) => ItemId === draft.ItemId && StoreId === store?.StoreId);
    if (current) draft.Stock = current.Stock;
  }
}
