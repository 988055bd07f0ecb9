import {
  ChangeDetectionStrategy,
  Component,
  effect,
  ElementRef,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { type PaymentMethod, PaymentMethodUse, spendsBalance } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { Scans } from '@shared/finder/scans';
import { KIT } from '@shared/kit';
import { ShowPaymentMethodPipe } from '@shared/pipes/payment-pipes';
import { balanceLeft } from '@www/payments/gate/payment-verdict';
import type { AmountToPay } from './amount-to-pay';

/** Whoever pays in parts has looked at the next amount by then. */
const READ_AFTER_MS = 1000;
const AMOUNT_KEY = /[\p{Nd}.,٫-]/u;

/** The amount paid now, and a button for each of the register's methods. Its content stands between the two. */
@Component({
  selector: 'tender-pad',
  imports: [KIT],
  templateUrl: './tender-pad.html',
  styleUrl: './tender-pad.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TenderPad {
  readonly sale = input.required<Transaction>();
  readonly amount = input.required<AmountToPay>();
  readonly amountDisabled = input(false);
  readonly methodsDisabled = input(false);
  /** The `PaymentMethodId`. */
  readonly methodClick = output<string>();

  readonly #offer = inject(ShowPaymentMethodPipe);
  readonly #state = inject(StateProvider);
  private readonly paying = viewChild.required<ElementRef<HTMLElement>>('paying');
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  constructor() {
    effect((onCleanup) => {
      const amount = this.amount();
      if (!amount.justUsed) return;
      // Digits go into the field from here, an Enter pays nothing, and no keyboard covers a phone's buttons.
      this.paying().nativeElement.focus({ preventScroll: true });
      const reading = setTimeout(() => amount.markRead(), READ_AFTER_MS);
      onCleanup(() => clearTimeout(reading));
    });
    inject(Scans).offerTo({
      host: inject<ElementRef<HTMLElement>>(ElementRef).nativeElement,
      read: () => false,
      fieldFor: (key) => (AMOUNT_KEY.test(key) ? this.field().nativeElement : undefined),
    });
  }

  protected get methods(): PaymentMethod[] {
    const sale = this.sale();
    return (this.#state.currentRegister?.RegisterPaymentMethods ?? [])
      .map(({ PaymentMethod }) => PaymentMethod)
      .filter((method) => this.#offer.transform(method, sale.Customer, sale));
  }

  /** The one just used is not off, though: that it is on again tells the double-tap guard to watch its neighbours too. */
  protected choose({ PaymentMethodId: id }: PaymentMethod): void {
    if (id !== this.amount().justUsed) this.methodClick.emit(id);
  }

  /** What the customer has left to pay with through this method: money, and for loyalty the points behind it. */
  protected balance(method: PaymentMethod) {
    const { Customer } = this.sale();
    const held = method.UsedFor === PaymentMethodUse.StoreCredit ? Customer?.InStoreCredits : Customer?.TotalPoints;
    return held && spendsBalance(method) ? balanceLeft(this.sale(), method) : undefined;
  }
}
