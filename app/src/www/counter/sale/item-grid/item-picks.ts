/*
 * Takes a tapped item through the checks on the sale, then on to a variant dialog, a bundle or a
 * single line, and hands the outcome to the host. Adding into an existing line first makes sure
 * that the line has a group number, then follows the same path. The line being added into is
 * shared state: it decides whether add-ons are offered and which quantity a new line gets.
 * Instances must be created in an injection context, because the fields call inject.
 */
import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { type Observable, switchMap, timer } from 'rxjs';
import { hasLockedLine, saveLocally } from '../current-sale';
import type { VariantResult } from '../variants/attribute-selector';
import { confirmAddOns, type PriceLine } from './confirm-add-ons';
import { highestGroupId, remapGroupIds } from './group-numbers';

export type AddIntoMode = 'variant' | 'add-on';

export interface AddIntoRequest {
  transactionDetail: TransactionDetail;
  mode: AddIntoMode;
}

/** One line, the lines of a bundle, or nothing to add. */
export type Selection = TransactionDetail | TransactionDetail[] | undefined;

/**
 * The sale is a function, so that it is read afresh for each pick and again when a dialog closes,
 * by which time it may be another one.
 */
interface PickHost {
  sale(): Transaction | undefined;
  priceLine: PriceLine;
  emit(selection: Selection): void;
  chooseVariant(head: Item, mode?: AddIntoMode): Observable<VariantResult | null | undefined>;
}

/** Turns what is picked in the item grid into lines for its host. */
export class ItemPicks {
  readonly #destroyRef = inject(DestroyRef);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #host: PickHost;
  #lastGroupId = 0;

  /** The line that the user is adding into. */
  transactionDetailToAddInto: TransactionDetail | undefined;

  constructor(host: PickHost) {
    this.#host = host;
  }

  itemSelected(item: Item | undefined, groupId = 0, mode?: AddIntoMode): void {
    try {
      this.#pick(item, groupId, mode);
    } catch (error) {
      this.#log.handleError(error);
    }
  }

  addInto(line: TransactionDetail, mode?: AddIntoMode): void {
    this.#log.log(['td is:', line]);
    const sale = this.#host.sale();
    // The line gets its number before the pick, so that what is chosen can join its group. With a
    // highest number of 4, both the line and the sale's counter become 5.
    if (sale && !line.GroupId) line.GroupId = sale.LastGroupId = highestGroupId(sale) + 1;
    this.transactionDetailToAddInto = line;
    this.itemSelected(line.Item, line.GroupId, mode);
  }

  #pick(item: Item | undefined, groupId: number, mode?: AddIntoMode): void {
    const sale = this.#host.sale();
    if (sale && hasLockedLine(sale)) {
      this.#log.log('Trying to edit a non-editable transaction');
      this.#toasts.toast('Cannot add items to the transaction.');
      return;
    }
    if (!item) {
      this.#log.log('no item selected or attribute window closed without selection');
      this.#host.emit(undefined);
      return;
    }

    this.#log.log(`Group Id: ${groupId}`);
    if (sale?.TransactionDetails.length === 0) {
      this.#log.log('Starting a new transaction');
      sale.LastGroupId = 0;
    }
    // A pick outside a group must not inherit an earlier line's add-ons or quantity, so this comes
    // before the two places that read it.
    if (!groupId) this.transactionDetailToAddInto = undefined;

    if (item.ItemAttributes.length > 0 || this.#offersAddOns()) {
      this.#askForVariant(item, mode);
      return;
    }
    this.#lastGroupId++;
    if (item.Bundle) this.#emitBundle(item, sale);
    else this.#emitLine(item, groupId);
  }

  #offersAddOns(): boolean {
    return !!this.transactionDetailToAddInto?.Item.AllowAddOns && this.#addOns().length > 0;
  }

  #addOns(): Item[] {
    return this.#state.Store?.Items.filter(({ IsAddOn }) => IsAddOn) ?? [];
  }

  #askForVariant(item: Item, mode?: AddIntoMode): void {
    this.#log.log('Item has attributes');
    // Sales move the stock of the store's item, not that of a layout's copy.
    const head = this.#state.Store?.getItem(item.ParentItemId || item.ItemId) ?? item;
    if (head.ParentItemId) return;
    this.#log.log('Parent node selected');
    // The dialog opens in a later task, after the current event has been handled. Because
    // takeUntilDestroyed comes last, destroying the host ends both the wait and the subscription
    // to the dialog.
    timer(0)
      .pipe(
        switchMap(() => this.#host.chooseVariant(head, mode)),
        takeUntilDestroyed(this.#destroyRef),
      )
      .subscribe((result) => this.#variantChosen(result));
  }

  #variantChosen(result: VariantResult | null | undefined): void {
    this.#log.log(['Dialog result:', result]);
    if (result?.item) {
      this.#lastGroupId++;
      this.#emitLine(result.item, result.groupId);
      return;
    }
    const sale = this.#host.sale();
    // A result without an item means that add-ons were confirmed. These are changed in the sale
    // itself, so the sale is saved here and the host is told that there is nothing to add.
    if (result && sale) {
      confirmAddOns(sale, result.groupId, this.#addOns(), this.#host.priceLine);
      saveLocally(sale);
    }
    this.#host.emit(undefined);
  }

  #emitLine(item: Item, groupId: number): void {
    // What is sold by length is measured once, however many pieces it is for.
    this.#host.emit(item.makeTransactionDetail(groupId, item.SoldBy ? 1 : this.transactionDetailToAddInto?.Quantity));
  }

  #emitBundle({ Name, Bundle: bundle }: Item, sale: Transaction | undefined): void {
    const stored = Utilities.parseJson<{ TransactionDetails?: { GroupId: number }[] }>(bundle)?.TransactionDetails;
    if (!stored?.length) return;
    // With 2 as the last number here, 4 as the highest in the sale and stored groups 1, 1 and 2,
    // the rows get 5, 5 and 6.
    const rows = remapGroupIds(stored, Math.max(this.#lastGroupId, sale ? highestGroupId(sale) : 0));
    const lines = rows.map((row) => filled(this.#factory.createTransactionDetail(), row));
    // One missing item refuses the whole bundle. The check precedes any change to the sale, so its
    // group counter stays as it was.
    if (lines.some((line) => !line.Item.ItemId)) {
      const fault = `${Name} includes an item that no longer exists, so it was not added.`;
      this.#log.handleError(new Error(fault));
      this.#toasts.toastError(fault);
      return;
    }
    for (const line of lines) {
      line.Item.taxBundled(line);
      line.measure(line.Amount);
    }
    // The new lines are passed along because the host has not received them yet; the next group is
    // then numbered above theirs.
    if (sale) sale.LastGroupId = highestGroupId(sale, lines);
    this.#host.emit(lines);
  }
}
