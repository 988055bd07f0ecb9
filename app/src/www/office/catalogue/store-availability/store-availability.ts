/*
 * Loads the records of an item and of its parent in one call and shows one row for each store in
 * the user's list, with a placeholder where the item has no record. A row without a StoreItemId is
 * such a placeholder, and that test separates adding from editing. The dialog just returns an
 * answer; saving and deleting happen here, and each replaces the row of its store. A change in the
 * current store is also passed to the held items.
 */
import { Component, inject, model, type OnInit, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { type StoreItem } from '@model/catalogue/store-item';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { type LoadStatus } from '@shared/load-state/load-state';
import { CategoryIdToNamePipe, StoreIdToNamePipe, TaxIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { RecordWriter } from '@shared/records/record-writer';
import { firstValueFrom } from 'rxjs';
import { HeldItems } from '../held-items';
import { NewEditStoreItem, type StoreItemAnswer } from './newedit-store-item';
import { storeRecordsOf } from './store-records';

/** An item's record in each of the user's stores. Every change is stored at once. */
@Component({
  selector: 'store-availability',
  imports: [CategoryIdToNamePipe, KIT, StoreIdToNamePipe],
  templateUrl: './store-availability.html',
})
export class StoreAvailability implements OnInit {
  readonly item = model.required<Item>();
  protected readonly state = inject(StateProvider);
  protected readonly status = signal<LoadStatus>('loading');
  protected readonly storeItems = signal<StoreItem[]>([]);
  /**
   * The parent's records from the last load, read to decide whether a variant may be added to a
   * store.
   */
  #parentStoreItems: StoreItem[] = [];

  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #held = inject(HeldItems);
  readonly #http = inject(HttpServiceProvider);
  readonly #taxNames = inject(TaxIdToNamePipe);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  ngOnInit(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.status.set('loading');
    const reply = await this.#busy.during(storeRecordsOf(this.#http, this.item()));
    // An empty list is truthy, so an item that is in no store yet still counts as ready; a null
    // reply counts as failed.
    this.status.set(reply ? 'ready' : 'failed');

    const records = fillAll(this.#factory.createStoreItem, reply);
    // The reply mixes the records of the item and of its parent, and the ItemId tells them apart.
    const own = records.filter(({ ItemId }) => ItemId === this.item().ItemId);
    this.#parentStoreItems = records.filter((record) => !own.includes(record));
    // With stores A and B in the user's list and a record in A alone, the rows are that record and
    // a placeholder for B. A record in a store outside the list gets no row.
    const rowOf = (storeId: string) => own.find(({ StoreId }) => StoreId === storeId) ?? this.#unavailableIn(storeId);
    this.storeItems.set(this.state.userStoreList?.map(({ StoreId }) => rowOf(StoreId)) ?? []);
  }

  protected taxesOf({ taxIds }: StoreItem): string {
    // A tax without a name becomes an empty array, which flatMap drops, so the names "VAT", "" and
    // "City" join to "VAT, City" without a stray comma.
    return taxIds.flatMap((id) => this.#taxNames.transform(id) || []).join(', ');
  }

  protected async editStoreItem(row: StoreItem): Promise<void> {
    const item = this.item();
    const hasParent = this.#parentStoreItems.some(({ StoreId }) => StoreId === row.StoreId);
    // Holds back a variant only while it is being added; a record that already exists can be
    // edited whatever the parent has.
    if (!row.StoreItemId && item.ParentItemId && !hasParent) {
      this.#toasts.toastError("Error, Item's parent must be added to this store first.");
      return;
    }
    const dialog = this.#dialogs.openDialog<NewEditStoreItem, StoreItemAnswer>(NewEditStoreItem, { width: '600px' });
    const storeItem = row.StoreItemId ? this.#writer.open(row) : row.remade(row);
    // A new record takes over the item's values before the dialog gets it, while an existing one
    // keeps its own.
    if (!row.StoreItemId) storeItem.updateFromItem(item);
    dialog.componentRef?.setInput('item', item);
    dialog.componentRef?.setInput('storeItem', storeItem);

    // Closing the dialog without an answer gives undefined and changes nothing. Otherwise the
    // answer is the word 'delete' or the edited record; a deletion works on the original row, not
    // on the edited one.
    const answer = await firstValueFrom(dialog.afterClosed());
    if (answer) await this.#busy.during(answer === 'delete' ? this.#delete(row) : this.#save(answer));
  }

  async #save(edited: StoreItem): Promise<void> {
    const failed = 'Error saving. Please try again later.';
    const saved = (await this.#writer.save(edited, { failed }))?.record;
    if (!saved) return;
    this.#show(saved);
    // The other stores' records matter to this list alone, so the work on the held item is skipped
    // for them.
    if (saved.StoreId !== this.state.Store?.StoreId) return;

    // The store may not have the item yet, as after a first add, and then the shown item is used.
    // It must be updated from the record before it is handed on, as both following steps pass it
    // along.
    const held = this.state.Store.getItem(saved.ItemId) ?? this.item();
    held.updateFromStoreItem(saved);
    this.#held.take([held]);
    this.item.update((shown) => this.#writer.open(held, shown));
  }

  async #delete(row: StoreItem): Promise<void> {
    const refused = 'Error deleting store item. Item in use by a transaction and cannot be removed.';
    if (!(await this.#writer.delete(row, { refused }))) return;
    // The row turns into a placeholder instead of vanishing, so the item can be added to that
    // store again.
    this.#show(this.#unavailableIn(row.StoreId));
    if (row.StoreId === this.state.Store?.StoreId) this.#held.removeWithVariants(row.ItemId);
  }

  #show(record: StoreItem): void {
    // Matches by StoreId because a placeholder has no id of its own. The new array keeps the order
    // of the rows and makes the signal notify.
    this.storeItems.update((rows) => rows.map((row) => (row.StoreId === record.StoreId ? record : row)));
  }

  #unavailableIn(StoreId: string): StoreItem {
    return Object.assign(this.#factory.createStoreItem(), { StoreId, ItemId: this.item().ItemId });
  }
}
