/*
 * Opens picker dialogs in a size that suits the view and, for a family of variants, hands the
 * variant picker its data. `chooseVariant` opens the dialog through `open`, sets the display
 * options on the new component, starts it with `init` and returns the stream that brings its
 * result.
 */
import type { ComponentType } from '@angular/cdk/portal';
import { inject, Injectable } from '@angular/core';
import type { MatDialogRef } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { DIALOG_SIZES } from '@core/dialogs/dialog-sizes';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import type { Observable } from 'rxjs';
import type { Display } from '../item-grid/tiles';
import { AttributeSelector, type VariantResult } from './attribute-selector';

interface VariantOptions {
  display: Display;
  /** The line that is being added into. */
  line?: TransactionDetail;
  /**
   * `init` turns this on by itself when the line offers add-ons but no variants to switch to.
   */
  showAddOns?: boolean;
  showPrice?: boolean;
  showDuration?: boolean;
  priceBook?: PriceBook | null;
}

/** Opens the dialogs in which an item or a variant is chosen. */
@Injectable({ providedIn: 'root' })
export class PickerDialogs {
  readonly #dialogs = inject(DialogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  open<T, R>(component: ComponentType<T>): MatDialogRef<T, R> {
    const { xs, larger } = DIALOG_SIZES.medium;
    // A view size that is not known yet counts as the smallest.
    if ((this.#state.currentViewSize ?? ViewSize.XS) > ViewSize.XS) {
      // Hung from the top, so that the tiles stay under the finger when the dialog grows.
      return this.#dialogs.open(component, { ...larger, height: '', maxHeight: '88vh', position: { top: '8vh' } });
    }
    return this.#dialogs.open(component, this.#isEmbedded() ? { ...xs, panelClass: larger.panelClass } : xs);
  }

  chooseVariant(head: Item, options: VariantOptions): Observable<VariantResult | null | undefined> {
    const dialog = this.open<AttributeSelector, VariantResult | null>(AttributeSelector);
    const picker = dialog.componentInstance;
    picker.display.set(options.display);
    picker.showAddOns.set(!!options.showAddOns);
    picker.showPrice.set(!!options.showPrice);
    picker.showDuration.set(!!options.showDuration);
    picker.priceBook.set(options.priceBook);
    // Comes last, because it builds the tiles from the price book set above and may already close
    // the dialog. Variant ids that yield no item are dropped in `init`.
    picker.init(options.line, [head, ...head.ItemVariants.map((id) => this.#state.Store?.getItem(id))]);
    return dialog.afterClosed();
  }

  /** A page that embeds ours gives its size in the address. */
  #isEmbedded(): boolean {
    // Only presence counts, not the number: "0" is a non-empty string and is enough.
    const queries = [this.#state.queryParams, this.#router.routerState.snapshot.root.queryParams];
    return queries.some((query) => query?.['width'] || query?.['height']);
  }
}
