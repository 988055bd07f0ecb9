/*
 * Lets the user choose variants and stores, then asks the server in one call to make the copies.
 * The variants load when the dialog opens, and their arrival fills the preselection. On success
 * the returned items go to the held items and the dialog closes with the main copy's id. On
 * failure a toast tells what is known, and the dialog stays open with its choices.
 */
import { Component, inject, input, linkedSignal, type OnInit, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { MatListModule } from '@angular/material/list';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { unknownWhether } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import { StorageProvider } from '@core/storage/storage-provider';
import type { Item } from '@model/catalogue/item';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { ItemAttributesToValuePipe } from '@shared/pipes/item-pipes';
import { HeldItems } from '../held-items';

/** Copies an item with the chosen variants into the chosen stores. Closes with the copy's `ItemId` in this store. */
@Component({
  selector: 'duplicate-item',
  imports: [ItemAttributesToValuePipe, KIT, MatListModule],
  templateUrl: './duplicate-item.html',
  styleUrl: './duplicate-item.scss',
})
export class DuplicateItem implements OnInit {
  readonly item = input.required<Item>();

  protected readonly dialog = inject<MatDialogRef<DuplicateItem, string>>(MatDialogRef);
  protected readonly state = inject(StateProvider);
  readonly #busy = inject(Busy);
  readonly #factory = inject(ModelFactory);
  readonly #held = inject(HeldItems);
  readonly #http = inject(HttpServiceProvider);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);

  /**
   * Without a list of the user's stores the current one is the only choice, and without a loaded
   * store there is none.
   */
  protected readonly stores = this.state.userStoreList ?? (this.state.Store ? [this.state.Store] : []);
  protected readonly itemName = linkedSignal(() => `${this.item().Name} copy`);
  protected readonly itemVariants = signal<Item[]>([]);
  /**
   * Preselects the item and those enabled variants that it lists itself. It is worked out anew
   * when the variants arrive, which drops a choice made before that.
   */
  protected readonly itemSelection = linkedSignal(() => [
    this.item(),
    ...this.itemVariants().filter(({ Disable, ItemId }) => !Disable && this.item().ItemVariants.includes(ItemId)),
  ]);
  protected readonly storeSelection = signal(this.stores.map(({ StoreId }) => StoreId));

  ngOnInit(): void {
    void this.#loadVariants();
  }

  protected async duplicate(): Promise<void> {
    // The item itself goes first and is copied whatever the selection says. Variants are compared
    // by identity, so the selection has to hold the loaded objects and not copies of them.
    const chosen = [this.item(), ...this.itemVariants().filter((variant) => this.itemSelection().includes(variant))];
    // No piece of the original is one of the copy too.
    const itemAndVariants = chosen.map((item) => ({ ...item, Name: this.itemName(), Stock: 0 }));
    const body = { storeIds: this.storeSelection(), itemAndVariants };
    // Never sent again: a repeat would make further copies.
    const call = this.#http.send<Row<Item>[]>({
      method: 'POST',
      path: 'Items/DuplicateItems',
      body,
      retryOnFailure: false,
      waitsForAnswer: true,
    });
    const outcome = await this.#busy.during(call);
    // A call that yields no outcome, or an answer without a reply, ends here too, with the general
    // error. Only `notReached` gets the message that the result is unknown, because the copies may
    // exist by then.
    if (outcome?.kind !== 'answered' || !outcome.reply) {
      if (outcome?.kind === 'notReached')
        this.#toasts.toastError(unknownWhether('the item was duplicated', 'the items'), 'OK', 0);
      else this.#toasts.toastError('Error saving. Please try again later.');
      return;
    }
    // The copies are taken in before the dialog hands one of their ids to its opener.
    this.#held.take(outcome.reply);
    this.#toasts.toast('Item has been duplicated successfully.');
    // Variants carry a `ParentItemId`, so the entry without one is the main copy. If the reply has
    // none, the dialog closes with undefined.
    this.dialog.close(outcome.reply.find(({ ParentItemId }) => !ParentItemId)?.ItemId);
  }

  /**
   * Runs unawaited from `ngOnInit`, so the dialog is usable with the item alone until the variants
   * are there.
   */
  async #loadVariants(): Promise<void> {
    const call = this.#storage.getCollection<object[]>('Items', 'GetItemVariants', `itemId=${this.item().ItemId}`);
    this.itemVariants.set(fillAll(this.#factory.createItem, await this.#busy.during(call)));
  }
}
