/*
 * Shows the sale in hand as a menu entry and lets the user change its type or cancel an edit. What
 * it displays is computed from the shared state, so it follows the cart without being told.
 * Changing the type first makes sure that the cart is open, then hands the type to GlobalsProvider
 * and tells the user what to do next.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import type { EditAction, MenuLink } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import { ViewSize } from '@core/state/view-size';
import { ModelFactory } from '@model/model-factory';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { transactionTypeName } from '@model/transaction/transaction-type-name';
import { KIT } from '@shared/kit';
import { DroppedSales } from '@www/counter/sale/payments/dropped-sales';
import { saleTask } from '@www/counter/sale/sale-task';
import { UNSAVED_CARD_PAYMENT } from '@www/payments/charging/unsaved-card-payment';
import { firstValueFrom, timer } from 'rxjs';

/**
 * The Record type makes the compiler ask for an icon whenever an action is added.
 */
const EDIT_ACTION_ICONS: Record<EditAction, string> = {
  Continue: 'arrow_forward',
  Convert: 'add_shopping_cart',
  Edit: 'edit',
  Pay: 'payment',
};
const TYPES_WITHOUT_ITEMS = [TransactionType.Quote, TransactionType.PickupDelivery, TransactionType.DropDelivery];
/** A cart that has just opened first restores the sale that was left in it. */
const CART_SETTLES_MS = 500;

/** The main menu's way to the cart. It says what the cart holds, and starts another kind of sale. */
@Component({
  selector: 'sale-entry',
  imports: [KIT, TransactionTypePipe],
  templateUrl: './sale-entry.html',
  styleUrl: './sale-entry.scss',
})
export class SaleEntry {
  readonly link = input.required<MenuLink>();
  readonly linkClick = output();

  readonly #dropped = inject(DroppedSales);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #router = inject(Router);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  /**
   * Falsy when there is no task to show. Without an edit action the icon is the link's own, and so
   * is the title when the task has none.
   */
  protected readonly task = computed(() => {
    const task = saleTask(this.state);
    const { editAction } = this.state;
    return (
      task && {
        icon: editAction ? EDIT_ACTION_ICONS[editAction] : this.link().Icon,
        title: task.title ?? this.link().Title,
        line: task.line,
      }
    );
  });

  /**
   * Needs a register with at least one layout, and is refused while an existing sale is being
   * edited, whose type would otherwise be changed.
   */
  protected readonly canStartSale = computed(
    () => !!this.state.currentRegister?.RegisterLayouts?.length && !this.state.currentTransaction?.IsEdited,
  );

  protected async setTransactionType(type: TransactionType): Promise<void> {
    const isPhone = this.state.currentViewSize === ViewSize.XS;
    const isOnCart = this.#router.url.includes('transact/cart');
    this.linkClick.emit();
    if (!isOnCart) {
      // If the router refuses the cart, for instance because a guard says no, the type stays as it
      // was.
      if (!(await this.#open('transact/cart'))) return;
      // Setting the type sooner could be undone by the sale that the cart restores. A cart that
      // was already open skips the wait.
      await firstValueFrom(timer(CART_SETTLES_MS));
    }
    this.#globals.setTransactionType(type);

    const message = `Creating new ${transactionTypeName(type)}. Add items to continue.`;
    // Only on the smallest view, and only for these three types, is there a way on to payment with
    // an empty cart. That message stays for 10 seconds instead of 4, to leave time to press its
    // action.
    if (isPhone && TYPES_WITHOUT_ITEMS.includes(type)) {
      const toast = this.#toasts.toast(message, 'Create without items', 10_000);
      toast.onAction().subscribe(() => void this.#open('transact/pay'));
    } else {
      this.#toasts.toast(message, '', 4000);
    }
  }

  protected cancelEdit(): void {
    const sale = this.state.currentTransaction;
    // The sale is left untouched, because cancelling would drop a card payment that has not been
    // saved yet.
    if (sale?.HasUnsavedCardPayment) return void this.#toasts.toast(UNSAVED_CARD_PAYMENT);
    // Uses the sale read above, before the next call replaces the one in hand. Neither call is
    // waited for.
    void this.#dropped.followUp(sale);
    this.#globals.cancelAndPrepareForNewTransaction(this.#factory).subscribe();
  }

  /**
   * Resolves to false when the navigation was cancelled, which setTransactionType relies on.
   */
  #open(page: string): Promise<boolean> {
    return this.#router.navigateByUrl(joinRoute(this.state.appRoot, page));
  }
}
