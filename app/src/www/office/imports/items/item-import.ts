/*
 * Turns the rows of a file into previewed items and later uploads the chosen ones over the store's
 * present data. buildRecords remembers the known items, the rows that give a stock and a snapshot
 * of each stored item, and importRecords depends on all three, so it must receive models from the
 * latest preview. Before the upload, families are settled, the stock question is answered and
 * fresh values are merged in. Afterwards the stored rows are taken into the session, and parents
 * outside the upload are extended.
 */
import { computed, inject, Injectable } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { NewTaxes } from '@core/session/new-taxes';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { NotificationType } from '@model/messaging/notification';
import { ModelFactory } from '@model/model-factory';
import {
  type ImportCells,
  type ImportProgress,
  type ImportRecord,
  ImportUnanswered,
} from '@shared/import-wizard/definition/import-definition';
import { Notices } from '@shared/notification/notices';
import { RecordWriter } from '@shared/records/record-writer';
import { type Fields, fieldsOf, mergedToSend } from '@shared/records/record-fields';
import { environment } from '@www/environments/environment';
import { HeldItems } from '@www/office/catalogue/held-items';
import { StoredItems } from '@www/office/catalogue/stored-items';
import { filter, firstValueFrom } from 'rxjs';
import { NO_REPLY } from '../no-reply';
import { previewItems } from './item-preview';
import { readRow } from './item-row';
import { KnownItems } from './known-items';
import { unknownIds } from './row-identities';
import { lackedBy, settleFamilies } from './upload-families';

const MAX_ITEMS = environment.production ? 20_000 : 100_000;

interface UploadReply {
  Revision?: number;
  Collection?: Item[];
}

/** Previews a file's items, and uploads the ticked ones of the latest preview. */
@Injectable()
export class ItemImport {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #held = inject(HeldItems);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #newTaxes = inject(NewTaxes);
  readonly #notices = inject(Notices);
  readonly #state = inject(StateProvider);
  readonly #stored = inject(StoredItems);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /**
   * Passes only once loading has ended, so buildRecords can wait for the first value.
   */
  readonly #itemsLoaded = toObservable(computed(() => this.#state.IsLoadingItemsAndImages)).pipe(
    filter((isLoading) => !isLoading),
  );
  /**
   * Replaced by each preview and used again when the families are settled.
   */
  #known = new KnownItems([]);
  /** The items whose row gives a stock count. */
  readonly #counted = new WeakSet<Item>();
  /** What the store's own items were like when the file was read. */
  readonly #opened = new WeakMap<Item, Fields>();

  async buildRecords(cellMaps: ImportCells[], attributeIds: string[]): Promise<ImportRecord<Item>[]> {
    // Held against half a catalogue, the store's own items would pass for new ones.
    if (this.#state.IsLoadingItemsAndImages) await firstValueFrom(this.#itemsLoaded);
    // A row without taxes leaves the item's own, of those that are known.
    await this.#newTaxes.add();
    const store = this.#state.Store;
    if (!store) throw new Error('No store is open');
    const rows = cellMaps.map(readRow);
    const known = (this.#known = new KnownItems(store.Items));
    // Only ids that the store does not know are looked up. A failed look-up counts as nothing
    // found, and the preview still goes on.
    known.addCompanyItems([...((await this.#stored.find(unknownIds(rows, known)))?.values() ?? [])]);

    const { createItem, createItemAttribute } = this.#factory;
    const source = { store, switches: this.#state, attributeIds, createItem, createItemAttribute };
    const records = previewItems(rows, known, source);
    for (const { model, cells } of records) {
      const stored = known.inStore(model?.ItemId);
      // The cell is text, so "0" is truthy and counts as a given stock, while a blank cell does
      // not.
      if (model && cells['Stock']) this.#counted.add(model);
      // The snapshot is taken from the stored item, not from the model, which already holds the
      // row's values. It is the base from which changes are measured later.
      if (model && stored) this.#opened.set(model, fieldsOf(stored));
    }
    return records;
  }

  async importRecords(items: Item[], onProgress: ImportProgress): Promise<true> {
    if (items.length > MAX_ITEMS) {
      this.#toasts.toast(
        `You are importing ${items.length} items. The maximum supported import is: ${MAX_ITEMS} items. Please contact us to help you upload your products or services.`,
        'OK',
        0,
      );
      throw new Error('Import limit exceeded');
    }
    // Comes first because it can change which item is the parent, and the upload must carry the
    // final links.
    settleFamilies(items, this.#known);
    onProgress(0, items.length);
    // Must run before the merge, because it sets the stock from which the merge measures the
    // difference. With 2 found here, 5 in the file and 1 at the next look-up, the merged stock is
    // 4.
    await this.#settleStock(items);
    await this.#catchUp(items);
    const reply = await firstValueFrom(this.#http.updateMulti<UploadReply>('Items', 0, items));
    // A reply without a revision, or none at all, is not yet a failure: the items may have been
    // stored anyway.
    const stored = reply?.Revision ? (reply.Collection ?? items) : await this.#storedAfterAll(items);
    // An answer that was not a success means the import failed. Without an answer, the outcome is
    // reported as unknown.
    if (!stored) throw reply ? new Error('Import failed') : new ImportUnanswered();

    onProgress(items.length, items.length);
    // The stored rows have the numbers that the item pages are routed by.
    this.#log.muted(() => this.#held.take(stored));
    this.#log.log('All Items Imported into DB');
    this.#notices.deleteNotifications(NotificationType.SetupIncomplete);
    // Waits until the variants are stored, so that a failed upload leaves no parent listing items
    // that do not exist.
    await this.#extendParents(items);
    return true;
  }

  /** The reply may be all that was lost, and a second import would then make every new item twice. */
  async #storedAfterAll(items: Item[]): Promise<Item[] | undefined> {
    // Items that all have an Id exist already, so sending them again cannot duplicate them and no
    // look-up is needed.
    if (items.every(({ Id }) => Id)) return undefined;
    const found = await this.#stored.find(items.map(({ ItemId }) => ItemId));
    if (!found) throw new ImportUnanswered(NO_REPLY);
    // A partial find does not count as success: each uploaded id has to be there.
    return items.every(({ ItemId }) => found.has(ItemId)) ? [...found.values()] : undefined;
  }

  /** The tills have sold since the file was made. Only its user knows whether its numbers are a new count. */
  async #settleStock(items: Item[]): Promise<void> {
    const counted = items.filter((item) => this.#counted.has(item) && this.#opened.has(item));
    const stored = await this.#stored.find(counted.map(({ ItemId }) => ItemId));
    if (!stored) throw new ImportUnanswered();
    for (const item of counted) {
      // Moves the base of the merge to the stock that the user's answer is about, and leaves the
      // other fields as they were when the file was read.
      this.#opened.set(item, { ...this.#opened.get(item), Stock: stored.get(item.ItemId)?.Stock });
    }
    // Items that do not track stock, or are no longer found, are not asked about. A tracked item
    // without a stock counts as 0.
    const others = counted.filter((item) => {
      const { StockTracking, Stock = 0 } = stored.get(item.ItemId) ?? {};
      return StockTracking && item.Stock !== Stock;
    });
    if (!others.length || (await this.#isNewCount(others.length))) return;
    // After a no, the item gets the stock it was compared with, so the merge sees no change and
    // later sales stay counted.
    for (const item of others) item.Stock = stored.get(item.ItemId)?.Stock;
  }

  async #isNewCount(items: number): Promise<boolean> {
    const text = `For ${items} ${items > 1 ? 'items' : 'item'}, the file has another stock than your shop. Say yes only after a new count: what was sold since the file was made would be in stock again.`;
    const answers = [
      { Name: 'Yes, set the stock', Value: true },
      { Name: "No, keep the shop's stock", Value: false },
    ];
    // A question closed without an answer counts as no.
    return !!(await firstValueFrom(this.#dialogs.showChoice('Set the stock?', text, answers)));
  }

  /** Of an item that the store has, only what the file changes goes over the stored record. */
  async #catchUp(items: Item[]): Promise<void> {
    // New items have no snapshot and are sent as they are.
    const known = items.filter((item) => this.#opened.has(item));
    const fresh = await this.#stored.find(known.map(({ ItemId }) => ItemId));
    if (!fresh) throw new ImportUnanswered();
    for (const item of known) {
      const [opened, stored] = [this.#opened.get(item), fresh.get(item.ItemId)];
      // An item that is no longer found has nothing to merge with and keeps the values from the
      // file.
      if (!opened || !stored) continue;
      const now = fieldsOf(stored);
      // Compares three states: the snapshot, the model from the file and the record as stored now.
      // A field that the file leaves alone takes the present value, so a price changed in the
      // meantime survives an import that only sets a description.
      Object.assign(item, mergedToSend({ opened, edited: fieldsOf(item), stored: now }, item));
      // If there is no reply, the same file is sent again.
      this.#opened.set(item, now);
    }
  }

  async #extendParents(items: Item[]): Promise<void> {
    const failed: string[] = [];
    // Grouped so that a parent with several new variants is saved once, with all of them in one
    // change.
    for (const [parentId, variants] of Map.groupBy(items, ({ ParentItemId }) => ParentItemId)) {
      const parent = this.#state.Store?.getItem(parentId);
      const changes = parent && lackedBy(parent, variants);
      // A failure is only noted here, so the remaining parents still get their turn.
      if (changes && !(await this.#extend(parent, changes))) failed.push(`"${parent.Name}"`);
    }
    if (!failed.length) return;
    const message = `The items are stored, but the new variants could not be listed under ${failed.join(', ')}.`;
    this.#toasts.toastError(message, 'OK', 0);
    // Rejects although the items themselves are stored, which is why the message says so.
    throw new Error(message);
  }

  async #extend(parent: Item, changes: Partial<Item>): Promise<boolean> {
    // Passes only the changed fields, not the whole session copy, whose stock and price may be out
    // of date.
    const saved = await this.#writer.save(this.#writer.open(parent), { changes });
    if (saved) this.#held.take([saved.record]);
    return !!saved;
  }
}
