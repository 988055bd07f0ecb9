/*
 * Holds what can be done with the sale as a whole: discount it, add a note, or go on to payment.
 * Changes to the sale are made on the object that is passed in and then stored with saveLocally.
 * The Pay button has three ways out: a subscription or a bundle being edited is handed to the
 * parent through an output, and any other sale gets its automatic discounts before the payment
 * page opens.
 */
import { TextFieldModule } from '@angular/cdk/text-field';
import { DecimalPipe } from '@angular/common';
import { Component, inject, input, output, signal } from '@angular/core';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { isScheduled } from '@model/transaction/appointment';
import type { Transaction } from '@model/transaction/transaction';
import type { SurchargeDiscountChoice } from '@model/transaction/offers';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { hasLockedLine, saveLocally } from '../current-sale';
import { applyToSale } from '../discounts/apply-label';
import { AutoDiscounts } from '../discounts/auto-discounts';
import { SurchargeDiscount } from '../discounts/surcharge-discount';
import { PresetNotes } from '../preset-notes';
import { CartPayments } from './cart-payments';

/**
 * These two can go on to payment with an empty cart; any other type needs a line first.
 */
const TYPES_WITHOUT_LINES = [TransactionType.Quote, TransactionType.PickupDelivery];

/** Under the sale's lines: its notes, surcharge or discount, totals, payments and the Pay button. */
@Component({
  selector: 'cart-footer',
  imports: [CartPayments, DecimalPipe, KIT, TextFieldModule, TransactionTypePipe],
  templateUrl: './cart-footer.html',
  styleUrl: './cart-footer.scss',
})
export class CartFooter {
  /** The cart stands alone on a phone, where only the totals and Pay have room. */
  readonly showCart = input(false);
  readonly saveSubscription = output();
  readonly saveBundle = output();

  protected readonly state = inject(StateProvider);
  readonly #autoDiscounts = inject(AutoDiscounts);
  readonly #dialogs = inject(DialogProvider);
  readonly #presetNotes = inject(PresetNotes);
  readonly #router = inject(Router);
  readonly #toasts = inject(ToastProvider);

  protected readonly TransactionType = TransactionType;
  protected readonly saveLocally = saveLocally;
  protected readonly showTotalDetails = signal(false);
  protected readonly showPaymentDetails = signal(false);

  /**
   * Either is enough: a label on the register, or the right to enter values by hand.
   */
  protected get offersDiscounts(): boolean {
    const { currentRegister, currentStoreUser } = this.state;
    return !!(
      currentRegister?.RegisterDiscounturchargeLabels.length ||
      currentStoreUser?.Role?.canManuallyEnterSurchargeDiscount
    );
  }

  protected canDiscount(sale: Transaction): boolean {
    return sale.TransactionDetails.length > 0 && !hasLockedLine(sale);
  }

  protected canPay(sale: Transaction): boolean {
    return sale.TransactionDetails.length > 0 || TYPES_WITHOUT_LINES.includes(sale.TransactionType);
  }

  protected async pay(sale: Transaction): Promise<void> {
    // Subscription and bundle come before the booking check, as they leave for the parent and not
    // for the payment page. With both set, the subscription wins.
    if (this.state.currentSubscriber) return this.saveSubscription.emit();
    if (this.state.currentBundleItem) return this.saveBundle.emit();
    if (sale.TransactionType === TransactionType.Booking && !isScheduled(sale)) {
      this.#toasts.toast('Booking has not been scheduled. Click edit next to each item to schedule the booking.');
      return;
    }
    // Awaited before the page changes, so that payment opens on the sale with these discounts
    // already worked out.
    await this.#autoDiscounts.applyAutoDiscounts();
    await this.#router.navigateByUrl(joinRoute(this.state.appRoot, 'transact/pay'));
  }

  protected async showSurchargeDiscount(sale: Transaction): Promise<void> {
    // Plain copies of the two numbers, so what is typed in the dialog leaves the sale alone until
    // a choice comes back.
    const data = { amount: sale.SurchargeDiscountAmount, percentage: sale.SurchargeDiscountPercentage };
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<SurchargeDiscount, SurchargeDiscountChoice>(
      SurchargeDiscount,
      { data },
    );
    const choice = await firstValueFrom(dialog.afterClosed());
    // Undefined means that the dialog was left without a choice. Removing a discount passes, as
    // its choice is an object with zeros.
    if (!choice) return;
    applyToSale(sale, choice);
    saveLocally(sale);
  }

  protected async addNote(sale: Transaction): Promise<void> {
    // Stored only if appendTo reports a change.
    if (await this.#presetNotes.appendTo(sale)) saveLocally(sale);
  }
}
