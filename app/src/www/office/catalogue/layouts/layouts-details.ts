/*
 * Shows a layout's stored text as a list of entries and turns each gesture into a new list. The
 * functions of the arrangement module compute that list without touching the old one, and a single
 * private method writes it into the layout and saves. Entries whose item is not known are hidden,
 * so after a save the missing items are fetched before the layouts page is told. Ticks refer to
 * entries by identity and last only as long as the list they were made on.
 */
import { CdkDrag, type CdkDragDrop, CdkDragHandle, CdkDropList } from '@angular/cdk/drag-drop';
import { Component, computed, inject, linkedSignal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { routedId } from '@core/routing/routed-id';
import { StoreItems } from '@core/session/store-items';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import type { Layout } from '@model/catalogue/layout';
import { findItem } from '@model/catalogue/list-index';
import { MoveByKeys } from '@shared/directives/move-by-keys';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { HeldItems } from '../held-items';
import { ItemSettingsService } from '../item-settings-service';
import { AddNewLayoutItem } from './add-new-layout-item';
import {
  type Entry,
  group,
  groupNames,
  moveEntry,
  readEntries,
  regroup,
  shiftGroup,
  ungroup,
  without,
} from './arrangement';
import { LayoutSettingsService } from './layout-settings-service';

/** Arranges one layout's buttons, saving after every change. Also a page of its own, for the layout in the address. */
@Component({
  selector: 'layouts-details',
  imports: [CdkDrag, CdkDragHandle, CdkDropList, KIT, MoveByKeys],
  templateUrl: './layouts-details.html',
  styleUrl: './layouts-details.scss',
  host: { '[class]': "routedId() ? 'page-content narrow' : 'stack'" },
})
export class LayoutsDetails {
  protected readonly state = inject(StateProvider);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #items = inject(HeldItems).all;
  readonly #layouts = inject(ItemSettingsService).layouts;
  readonly #onSaved = inject(LayoutSettingsService).onSaved;
  readonly #storeItems = inject(StoreItems);
  readonly #toasts = inject(ToastProvider);
  /** The items that a load did not bring either. */
  readonly #deleted = new Set<string>();

  /**
   * Null when the address names no layout, as when the editor is part of another page. The host's
   * class follows from it.
   */
  protected readonly routedId = toSignal(routedId(), { initialValue: null });
  protected readonly layout = this.#layouts.editing;
  readonly #itemCount = computed(() => this.#items().length);
  /** Read again when items come or go, but not when one changes: that would drop the ticks. */
  protected readonly entries = linkedSignal<readonly Entry[]>(() => {
    // Read only to make the count a dependency; its value is not used.
    this.#itemCount();
    const layout = this.layout();
    // Looking up each entry's item reads the whole item list. Tracked, that would read the entries
    // again at every change of an item.
    return untracked(() => this.#shownEntriesOf(layout));
  });
  /** In the order of ticking. */
  protected readonly ticked = linkedSignal<unknown, Entry[]>({ source: this.entries, computation: () => [] });
  protected readonly groupedSelected = computed(() => this.ticked().some(({ GroupName }) => GroupName));

  constructor() {
    inject(HeldItems).refresh();
    if (this.routedId()) this.#layouts.selected.set(this.#layouts.withId(this.routedId()));
  }

  async save(): Promise<Layout | undefined> {
    const layout = this.layout();
    // A layout without a name, or with blanks only, is not sent. The caller gets undefined, as
    // after a failed save.
    if (!layout?.Name.trim()) return void this.#toasts.toast('Please enter the layout name');

    // Needed here as well, since a save that follows no change of the entries would leave the
    // ticks standing.
    this.ticked.set([]);
    const saved = (await this.#layouts.save())?.record;
    // After a failed save there is neither a success message nor a signal to the layouts page.
    if (!saved) return undefined;
    // Items that arrive change the item count, which makes the entries be read again and show
    // them.
    await this.#busy.during(this.#fetchNewItems(saved));
    this.#toasts.toast('Layout saved successfully.');
    this.#onSaved.next();
    return saved;
  }

  protected itemOf({ ItemId }: Entry): Item | undefined {
    return findItem(this.#items(), ItemId);
  }

  protected tick(entry: Entry, ticked: boolean): void {
    // New ticks go to the end, and grouping relies on that: the first ticked entry sets the place
    // of a new group and the rest follow in this order.
    this.ticked.update((list) => (ticked ? [...list, entry] : without(list, [entry])));
  }

  protected async openAddDialog(): Promise<void> {
    const dialog = this.#dialogs.openFullScreenNarrow<AddNewLayoutItem, Item[]>(AddNewLayoutItem);
    const items = await firstValueFrom(dialog.afterClosed());
    // An item already in the layout may be added again. It gets an entry object of its own, which
    // is how the two are told apart.
    if (items) await this.#change([...this.entries(), ...items.map(({ ItemId }) => ({ ItemId, GroupName: null }))]);
  }

  protected removeItem(entry: Entry): Promise<void> {
    return this.#remove(
      [entry],
      'Delete item from layout',
      'Are you sure you wanto to remove this item from the layout?',
    );
  }

  protected removeSelected(): Promise<void> {
    const question = 'Are you sure you wanto to remove selected items from the layout?';
    return this.#remove(this.ticked(), 'Delete items from layout', question);
  }

  protected async groupSelected(): Promise<void> {
    const name = await this.#askForGroupName('Create new group', 'New group', groupNames(this.entries()));
    // Naming an existing group puts the ticked entries at its end.
    if (name) await this.#change(group(this.entries(), this.ticked(), name));
  }

  protected ungroupSelected(): Promise<void> {
    // If no ticked entry has a group, the same list comes back and nothing is saved.
    return this.#change(ungroup(this.entries(), this.ticked()));
  }

  protected ungroupItems(name: string): Promise<void> {
    return this.#change(regroup(this.entries(), name, null));
  }

  protected async renameGroup(name: string): Promise<void> {
    const newName = await this.#askForGroupName('Rename group', name);
    // Taking the name of another group merges the two, though their members stay where they were:
    // "aX b cY" with X renamed to Y becomes "aY b cY".
    if (newName) await this.#change(regroup(this.entries(), name, newName));
  }

  protected moveGroup(name: string, direction: 1 | -1): Promise<void> {
    // At either end of the list the group cannot move further, and the unchanged list saves
    // nothing.
    return this.#change(shiftGroup(this.entries(), name, direction));
  }

  protected drop({ previousIndex, currentIndex }: CdkDragDrop<unknown>): Promise<void> {
    // The indexes are used directly on the entries, so the drop list must have one draggable for
    // each entry, in the same order.
    return this.#change(moveEntry(this.entries(), previousIndex, currentIndex));
  }

  /** Another device may have added an item that is not known here yet. The next save would drop it as a deleted one. */
  async #fetchNewItems({ Items }: Layout): Promise<void> {
    const store = this.state.Store;
    // A function, because it is asked twice: before the load for what is missing, and after it for
    // what is missing still.
    const unknown = () => readEntries(Items).filter((entry) => !this.itemOf(entry) && !this.#deleted.has(entry.ItemId));
    // Without any items, they are still on their way.
    if (!store?.Items.length || !unknown().length) return;
    this.#storeItems.completeLater(store);
    await this.#storeItems.fetchMissing();
    // Ids are written off as deleted only when the load is no longer due. After a load that did
    // not finish they stay unknown, and the next save looks for them again. Those written off no
    // longer cause a load.
    if (!this.#storeItems.areDue) for (const { ItemId } of unknown()) this.#deleted.add(ItemId);
  }

  #shownEntriesOf(layout: Layout | undefined): Entry[] {
    return readEntries(layout?.Items ?? '').filter((entry) => this.itemOf(entry));
  }

  async #change(entries: readonly Entry[]): Promise<void> {
    const layout = this.layout();
    // The arrangement functions return the same list when nothing moved, and comparing by identity
    // spares a needless save.
    if (!layout || entries === this.entries()) return;
    // The text is written into the layout being edited, which the save then stores. That changes
    // the object in place, so the entries signal has to be set as well.
    layout.Items = Utilities.stringify(entries);
    this.entries.set(entries);
    await this.save();
  }

  async #remove(gone: Entry[], title: string, text: string): Promise<void> {
    // The entries are read only after the answer, so the removal starts from the list as it is
    // then.
    if (await this.#dialogs.confirm({ title, text, yes: 'Yes, remove', no: 'cancel' }))
      await this.#change(without(this.entries(), gone));
  }

  #askForGroupName(title: string, name: string, suggestions: string[] = []): Promise<string | undefined> {
    return firstValueFrom(
      this.#entryForm.showDialog(
        title,
        'Group name',
        'text',
        '',
        'Group name is required',
        name,
        'Create group',
        'Cancel',
        '',
        'check',
        suggestions,
      ),
    );
  }
}
