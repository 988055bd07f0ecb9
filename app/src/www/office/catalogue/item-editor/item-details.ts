/*
 * Keeps an editable copy of one top-level item, checks it against its family and the open forms,
 * and has ItemWriter store it. A stored record is merged back into the copy, so that input on the
 * page survives. Variants are edited in a dialog on copies of their own but pass through the same
 * saveItem(); adding or deleting one then stores the parent's variant list again. After waiting
 * for a request, the methods look up the item afresh, because it may have been changed, deleted or
 * left by then.
 */
import { Component, computed, effect, inject, linkedSignal, model, untracked, viewChild } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { KIT } from '@shared/kit';
import { waiting } from '@shared/records/record-fields';
import { RecordWriter } from '@shared/records/record-writer';
import { showFault } from '@shared/records/show-fault';
import { firstValueFrom } from 'rxjs';
import { BundleDetail } from '../bundles/bundle-detail';
import { BundleEditing } from '../bundles/bundle-editing';
import { HeldItems } from '../held-items';
import { ItemPicture } from '../images/item-picture';
import { ItemDetailEdit } from '../item-form/item-detail-edit';
import { ItemSettingsService } from '../item-settings-service';
import { attributeProblem, fullNameOf } from './family-rules';
import { ItemGeneral } from './item-general';
import { ItemWriter } from './item-writer';
import { VariantGrid } from './variant-grid';

const GENERAL_TAB = 0;
const LONG_TOAST_MS = 5000;

/** Edits a top-level item and its variants. */
@Component({
  selector: 'item-details',
  imports: [BundleDetail, ItemDetailEdit, ItemGeneral, ItemPicture, KIT, VariantGrid],
  templateUrl: './item-details.html',
  styleUrl: './item-details.scss',
  host: { class: 'stack' },
})
export class ItemDetails {
  /** A copy, which the forms change in place. */
  readonly selectedItem = model<Item>();

  protected readonly bundles = inject(BundleEditing);
  protected readonly itemSettingsService = inject(ItemSettingsService);
  protected readonly state = inject(StateProvider);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #held = inject(HeldItems);
  readonly #log = inject(LogProvider);
  readonly #records = inject(RecordWriter);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(ItemWriter);

  protected readonly item = this.selectedItem;
  /**
   * Goes back to the general tab when the service's selection changes; in between it can be set
   * like an ordinary signal.
   */
  protected readonly selectedTab = linkedSignal({
    source: this.itemSettingsService.selectedItem,
    computation: () => GENERAL_TAB,
  });
  protected readonly variants = computed(() => {
    // Read for the dependency alone: the variants are looked up again after each published change
    // of the held items. Ids that the store does not hold drop out below.
    this.#held.all();
    return this.item()?.ItemVariants.flatMap((id) => this.state.Store?.getItem(id) ?? []) ?? [];
  });
  protected readonly hasOtherStores = computed(() => (this.state.userStoreList?.length ?? 0) > 1);

  private readonly general = viewChild(ItemGeneral);
  private readonly prices = viewChild(ItemDetailEdit);
  private readonly bundle = viewChild(BundleDetail);

  constructor() {
    effect(() => {
      // Only the selection should start this. Without untracked, signals read by the call before
      // its first await would start it again as well.
      if (this.itemSettingsService.selectedItem()) untracked(() => void this.#takeLateChanges());
    });
  }

  /** Gives the stored record, or nothing when the save was refused or failed. */
  async saveItem(member = this.item(), changes?: Partial<Item>): Promise<Item | undefined> {
    // The family rules come first and the forms second, and the first failure ends it, so the user
    // gets one message at a time. A variant's save is checked against the page's forms too.
    if (!member || !this.#isValid(member) || !this.#isFilledIn()) return undefined;
    // Has to be set up before the request, so that it can tell afterwards whether the user has
    // waited for it.
    const isWaiting = waiting(this.item);
    const saved = await this.#writer.save(member, changes);
    // A dialog's copy of the item has what was typed into the page, too.
    if (saved) this.#showChangesOf(saved, isWaiting() ? member : undefined);
    return saved;
  }

  /**
   * Refuses add-ons and items without attributes. With fewer than two variants the parent is saved
   * first, and a refused or failed save stops here; from two on, the dialog opens at once.
   */
  protected async addVariant(parent: Item): Promise<void> {
    if (parent.IsAddOn) {
      this.#toasts.toast('Cannot add variant for add-on items');
    } else if (!parent.ItemAttributes.length) {
      const hint = 'Variant is a variation of an item with different attribute. Please add an attribute first.';
      this.#toasts.toast(hint, '', LONG_TOAST_MS);
    } else if (parent.ItemVariants.length >= 2 || (await this.saveItem(parent))) {
      // The new variant starts with the parent's values but not its identity: ids, variants and
      // stock are reset, and ParentItemId ties it to the family.
      const own = { ItemId: '', Id: 0, ParentItemId: parent.ItemId, ItemVariants: [], Stock: 0 };
      await this.editItem(this.#writer.copyOf(parent, own));
    }
  }

  /**
   * Opens the dialog on a copy, so cancelling discards the input. The promise settles after the
   * dialog has closed and running requests have ended.
   */
  protected async editItem(member: Item, { openAvailability = false } = {}): Promise<void> {
    this.#log.log(['Copying item for edit...', member]);
    const dialog = this.#dialogs.openMediumSize(ItemDetailEdit);
    const title = member.ItemId ? `Edit ${fullNameOf(member)}` : 'Add variant';
    const inputs = { item: this.#writer.copyOf(member), title, openAvailability };
    // Inputs of a component created in code are set by name through its reference.
    for (const [name, value] of Object.entries(inputs)) dialog.componentRef?.setInput(name, value);
    dialog.componentInstance.onCancel.subscribe(() => dialog.close());
    // Closing is handed over as a callback that runs after a successful save; a refused one leaves
    // the dialog open with its input.
    dialog.componentInstance.onSave.subscribe((edited) => void this.#saveMember(edited, () => dialog.close()));

    await firstValueFrom(dialog.afterClosed());
    // Over a slow line the stores tab may still be at it.
    await this.#busy.idle();
    // Goes on only if the page still shows the item that was edited. For a variant the ids differ,
    // and it ends here.
    if (this.item()?.ItemId !== member.ItemId) return;
    // Looked up after the wait: a held item is merged into the page, and one that is gone clears
    // the selection.
    const held = this.state.Store?.getItem(member.ItemId);
    if (held) this.#showChangesOf(held);
    else this.itemSettingsService.selectedItem.set(undefined);
  }

  protected editStoreAvailability(item: Item): Promise<void> {
    return this.editItem(item, { openAvailability: true });
  }

  protected async deleteItem(member: Item, { fromAllStores = false } = {}): Promise<void> {
    // A variant is deleted by itself, whatever fromAllStores says, and its id must then leave the
    // parent's list. A top-level item takes its variants along.
    if (member.ParentItemId) {
      if (await this.#writer.deleteVariant(member)) await this.#relistVariants(member.ParentItemId, member.ItemId);
    } else if (await this.#writer.deleteWithVariants(member, fromAllStores)) {
      this.itemSettingsService.selectedItem.set(undefined);
      // Nothing is selected any more, so the list opens for the next choice.
      this.itemSettingsService.itemsListSideNavOpen.set(true);
    }
  }

  protected async toggleDisable(member: Item): Promise<void> {
    // The page's own item is saved as it stands, with its pending input. Any other member is
    // copied first, so that a refused save leaves the held one unchanged.
    const copy = member === this.item() ? member : this.#writer.copyOf(member);
    const saved = await this.saveItem(copy, { Disable: !member.Disable });
    if (saved) this.#toasts.toast(`Item ${saved.Disable ? 'Disabled' : 'Enabled'}`);
  }

  /** Shows the change at once, and saves it with whatever else was edited. */
  protected async changeAndSave(item: Item, changes: Partial<Item>): Promise<void> {
    // Set before saving, because saveItem() without arguments takes what the signal holds at that
    // moment.
    this.item.set(this.#writer.copyOf(item, changes));
    await this.saveItem();
  }

  /** The stores tab may still have been at it when the page was left and opened again. */
  async #takeLateChanges(): Promise<void> {
    if (!this.state.IsBusy) return;
    await this.#busy.idle();
    // The item is read after the wait, as another one may have been opened meanwhile.
    const held = this.state.Store?.getItem(this.item()?.ItemId);
    if (held) this.#showChangesOf(held);
  }

  /** What has been typed stays. */
  #showChangesOf(held: Item, edited?: Item): void {
    // Input is taken from the edited copy if it is the item on the page, and otherwise from what
    // the page shows. With no item shown, nothing happens.
    this.item.update((shown) => shown && this.#records.open(held, edited?.ItemId === shown.ItemId ? edited : shown));
  }

  async #saveMember(member: Item, done: () => void): Promise<void> {
    // Asked before the save, since afterwards the store may hold the new record.
    const isNew = !this.state.Store?.getItem(member.ItemId);
    const saved = await this.saveItem(member);
    if (!saved) return;
    done();
    // A new variant changes the parent's list; a change to an existing one does not.
    if (isNew && saved.ParentItemId) await this.#relistVariants(saved.ParentItemId);
  }

  /**
   * Stores the parent's variant order again after a variant was added or deleted. With a, b, c and
   * b deleted, the writer gets a, c; the list it returns is the one the page takes over.
   */
  async #relistVariants(parentId: string, deletedId?: string): Promise<void> {
    // A function instead of a value, because the page may show another item once the request has
    // ended.
    const shown = () => (this.item()?.ItemId === parentId ? this.item() : undefined);
    // The page's order goes before the stored one, as it may hold changes that are not saved yet.
    const order = (shown() ?? this.state.Store?.getItem(parentId))?.ItemVariants.filter((id) => id !== deletedId);
    const ItemVariants = await this.#writer.saveVariantList(parentId, order ?? []);
    const held = this.state.Store?.getItem(parentId);
    // The stored parent is merged first, so that the variant list set below has the last word.
    if (held) this.#showChangesOf(held);
    const parent = shown();
    // If the list could not be stored, the next save does it.
    if (parent) this.item.set(this.#writer.copyOf(parent, { ItemVariants }));
  }

  #isValid(member: Item): boolean {
    // A parent is known by its own id and a variant by its ParentItemId, so parent p and its
    // variants all give p and form one family.
    const parentId = member.ParentItemId || member.ItemId;
    const family = this.#held.all().filter(({ ItemId, ParentItemId }) => (ParentItemId || ItemId) === parentId);
    const knownIds = this.state.Store?.Attributes.map(({ AttributeId }) => AttributeId) ?? [];
    const problem = attributeProblem(member, family, knownIds);
    if (problem) this.#toasts.toastError(problem);
    return !problem;
  }

  #isFilledIn(): boolean {
    // Forms that are not on screen are undefined and cannot block the save.
    const forms = [this.general()?.settingsItemsForm(), this.prices()?.itemDetailsForm(), this.bundle()?.form()];
    if (!forms.some((form) => form?.invalid)) return true;
    // Marks untouched fields as well, because Material shows a field's error only after it was
    // touched or the form submitted.
    for (const form of forms) form?.control.markAllAsTouched();
    this.#toasts.toastError('Error saving. Please enter all required data and then try again.');
    this.selectedTab.set(GENERAL_TAB);
    showFault();
    return false;
  }
}
