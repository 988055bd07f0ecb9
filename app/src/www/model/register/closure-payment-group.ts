import { assignCopy } from '@core/storage/assign-copy';

/** The money of one payment method at a register closure. Amounts may be numeric texts; a missing one counts 0. */
export class ClosurePaymentGroup {
  declare paymentMethodId: string;
  /** The money counted, float included. */
  actual: number | string | null = '0';
  /** The sum of the period's payments. */
  recorded: number | string = '0';
  cashFloat: number | null = 0;
  /** JSON text of the method's denominations. */
  breakup?: string;
  /** JSON text of the counts entered, when the money was counted by denominations. */
  breakups?: string;

  get excludingCashFloat(): number {
    return Number(this.actual ?? 0) - (this.cashFloat ?? 0);
  }

  get difference(): number {
    return this.excludingCashFloat - Number(this.recorded ?? 0);
  }

  updateFrom(source: object | null | undefined): void {
    assignCopy(this, source);
  }
}
