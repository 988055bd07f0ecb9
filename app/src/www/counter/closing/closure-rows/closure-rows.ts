/*
 * Shows a row for each payment method and reports what is entered, without changing the rows
 * itself. Each entry leaves through one output as a partial count, and the parent is expected to
 * merge it and pass new rows in. Notes and coins are counted in a dialog whose total becomes the
 * counted amount. The payments behind a row open in a list that is loaded on first use.
 */
import { booleanAttribute, Component, inject, Injector, input, output, viewChildren } from '@angular/core';
import { NgModel } from '@angular/forms';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { parseList } from '@model/json-twins';
import { Breakup } from '@model/payment-method/breakup';
import { countedMethod } from '@model/payment-method/store-methods';
import { PaymentMethodIdToNamePipe } from '@model/pipes/payment-method-id-to-name-pipe';
import type { ClosurePaymentGroup } from '@model/register/closure-payment-group';
import { sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { Breakups } from './breakups';
import { DifferenceChip } from './difference-chip';

const loadPayments = loadOnce(() => import('../payments-list/payments-list'));

/** What was entered for one payment method. */
export type Count = Pick<ClosurePaymentGroup, 'paymentMethodId'> &
  Partial<Pick<ClosurePaymentGroup, 'actual' | 'breakups' | 'cashFloat'>>;

/** The recorded and the counted money of each payment method, to fill in or to review. */
@Component({
  selector: 'closure-rows',
  imports: [DifferenceChip, KIT, PaymentMethodIdToNamePipe],
  templateUrl: './closure-rows.html',
  styleUrl: './closure-rows.scss',
})
export class ClosureRows {
  readonly rows = input.required<readonly ClosurePaymentGroup[]>();
  readonly payments = input.required<readonly Payment[]>();
  readonly readOnly = input(false, { transform: booleanAttribute });
  readonly counted = output<Count>();

  private readonly fields = viewChildren(NgModel);
  readonly #dialogs = inject(DialogProvider);
  readonly #injector = inject(Injector);
  readonly #state = inject(StateProvider);
  /** A float field stays while it is edited, also when it passes through zero. */
  readonly #editedFloats = new Set<string>();

  /** A count that cannot be read would be taken for 0. */
  get isReadable(): boolean {
    // With no fields rendered this is true, as nothing is unreadable.
    return this.fields().every(({ invalid }) => !invalid);
  }

  protected showsFloat({ paymentMethodId, cashFloat }: ClosurePaymentGroup): boolean {
    // Null is a float field that was emptied: it stays open for entry and is hidden in a review. A
    // float of 0, as number or text, shows no field unless it was edited here.
    const isSet = cashFloat === null ? !this.readOnly() : Number(cashFloat) !== 0;
    return isSet || this.#editedFloats.has(paymentMethodId);
  }

  protected hasDenominations({ breakup }: ClosurePaymentGroup): boolean {
    return parseList(breakup).length > 0;
  }

  protected setFloat(paymentMethodId: string, cashFloat: number | null): void {
    // Noted before the count goes out, because the rows that come back may already hold 0, as when
    // 200 is cleared to type 150.
    this.#editedFloats.add(paymentMethodId);
    this.counted.emit({ paymentMethodId, cashFloat });
  }

  protected async showPayentsList(paymentMethodId: string): Promise<void> {
    const code = await loadPayments();
    if (!code) return;
    const { componentRef } = this.#dialogs.openFullScreenNarrow(code.PaymentsList, { injector: this.#injector });
    // Uses the same mapping as the sums of the closing page, so the list holds the payments that
    // make up the row's recorded amount.
    componentRef?.setInput(
      'payments',
      this.payments().filter((payment) => countedMethod(payment, this.#state.Store) === paymentMethodId),
    );
    componentRef?.setInput('hideFilter', true);
    componentRef?.setInput('hideTotals', true);
  }

  protected async showBreakups({ paymentMethodId, breakups }: ClosurePaymentGroup): Promise<void> {
    // Gives the dialog its title and, as long as nothing has been counted, its denominations.
    // Counts entered earlier take precedence over the latter.
    const method = this.#state.Store?.PaymentMethods.find((method) => method.PaymentMethodId === paymentMethodId);
    // Copies, so that counts never reach the store's payment method.
    const groups = parseList<Breakup>(breakups || Utilities.stringify(method?.BreakupArray)).map(({ Name, Values }) =>
      Object.assign(new Breakup(), { Name, Values }),
    );
    const options = { data: { groups, methodName: method?.Name ?? '', readOnly: this.readOnly() } };
    const dialog = this.readOnly()
      ? this.#dialogs.openFullScreenNarrow<Breakups, Breakup[]>(Breakups, options)
      : this.#dialogs.openFullScreenNarrowVarHeight<Breakups, Breakup[]>(Breakups, options);

    const result = await firstValueFrom(dialog.afterClosed());
    // Closed without saving: the earlier count stays.
    if (!result) return;
    // The total is read from Breakup objects, which is why the groups were rebuilt as such from
    // the parsed text.
    const actual = Utilities.roundCurrency(sumOf(result, ({ total }) => total));
    // Amount and groups go out together, so the row's sum matches the notes that the dialog shows
    // when it is opened again.
    this.counted.emit({ paymentMethodId, actual, breakups: JSON.stringify(result) });
  }
}
