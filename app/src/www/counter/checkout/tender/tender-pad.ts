import {
  afterEveryRender,
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { StateProvider } from '@core/state/state-provider';
import { type PaymentMethod, PaymentMethodUse } from '@model/payment-method/payment-method';
import { toCents } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { CurrencySymbol } from '@shared/currency-symbol/currency-symbol';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import { ShowPaymentMethodPipe } from '@shared/pipes/payment-pipes';
import type { AmountToPay } from './amount-to-pay';

/** The amount paid now, and a button for each of the register's methods. Its content stands between the two. */
@Component({
  selector: 'tender-pad',
  imports: [CurrencySymbol, MatButton, MoneyPipe],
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

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  constructor() {
    afterEveryRender({ write: () => this.showAmount() });
  }

  protected readAmount(): void {
    this.amount().value = amountIn(this.field().nativeElement);
  }

  /** Shows the cents too, but leaves alone what the cashier is typing. */
  protected showAmount(): void {
    const field = this.field().nativeElement;
    const { value } = this.amount();
    const isTyping = field.matches(':focus') && amountIn(field) === value;
    if (!isTyping) field.value = value?.toFixed(2) ?? '';
  }

  protected get methods(): PaymentMethod[] {
    const sale = this.sale();
    return (this.#state.currentRegister?.RegisterPaymentMethods ?? [])
      .map(({ PaymentMethod }) => PaymentMethod)
      .filter((method) => this.#offer.transform(method, sale.Customer, sale));
  }

  /** What the customer has left to pay with through this method: money, and for loyalty the points behind it. */
  protected balance({ UsedFor, LoyaltyPointClaimRatio: ratio }: PaymentMethod) {
    const { Customer, TotalInStoreCreditSpent, TotalPointsSpent } = this.sale();
    if (UsedFor === PaymentMethodUse.StoreCredit && Customer?.InStoreCredits) {
      return { money: Customer.InStoreCredits - TotalInStoreCreditSpent, points: undefined };
    }
    if (UsedFor !== PaymentMethodUse.Loyalty || !ratio || !Customer?.TotalPoints) return undefined;
    const points = toCents(Customer.TotalPoints - TotalPointsSpent);
    return { money: points / ratio, points };
  }
}

function amountIn({ valueAsNumber }: HTMLInputElement): number | null {
  return Number.isFinite(valueAsNumber) ? valueAsNumber : null;
}
