/*
 * Collects a method, a date and an amount for a joint payment and returns them as the dialog's
 * result. The total set by the opener fills in the amount, and the two together give the change.
 * Clicking a method ends the dialog, after a question if too little was received.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { roundToCents } from '@model/transaction/line-amounts';
import { KIT } from '@shared/kit';
import { ShowPaymentMethodPipe } from '@shared/pipes/payment-pipes';

export interface PaymentChoice {
  paymentMethod: PaymentMethod;
  paymentDateTime: Dayjs;
  /**
   * As entered, so it can be more or less than the total; an emptied field gives 0.
   */
  amountReceived: number;
}

/**
 * Asks how several transactions are paid at once; it takes no payment itself. Open it with
 * `openFullScreenNarrowVarHeight` and set `totalDue`. It closes with a `PaymentChoice`, or with nothing.
 */
@Component({
  selector: 'paymentMethodSelector',
  imports: [KIT],
  templateUrl: './payment-method-selector.html',
  styles: `
    .methods button {
      flex: 1;
      min-inline-size: 120px;
    }
    mat-expansion-panel {
      border: var(--app-border);
    }
    mat-form-field {
      margin-block-start: var(--space-2);
    }
  `,
})
export class PaymentMethodSelector {
  readonly totalDue = signal(0);

  protected readonly state = inject(StateProvider);
  readonly #dialog = inject<MatDialogRef<unknown, PaymentChoice>>(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #offer = inject(ShowPaymentMethodPipe);
  readonly #utilities = inject(UtilitiesProvider);

  /**
   * Starts at the moment the dialog is created, not when a method is clicked.
   */
  protected paymentDateTime = dayjs();
  /**
   * Can be overwritten, but a new `totalDue` replaces whatever was entered.
   */
  protected readonly amountReceived = linkedSignal<number | null>(() => roundToCents(this.totalDue()));
  /**
   * Negative when too little was received: 40 against 42.50 gives -2.50, and 50 gives 7.50.
   */
  protected readonly change = computed(() => roundToCents((this.amountReceived() ?? 0) - this.totalDue()));
  /** Points and in-store credit belong to one customer, so they are not offered. */
  protected readonly methods = (this.state.currentRegister?.RegisterPaymentMethods ?? [])
    .map(({ PaymentMethod }) => PaymentMethod)
    .filter((method) => this.#offer.transform(method));

  protected async paymentClick(paymentMethod: PaymentMethod): Promise<void> {
    // A total of zero or less is never questioned. Declining returns without closing, so the
    // entries stay for correction.
    if (this.change() < 0 && this.totalDue() > 0 && !(await this.#acceptsLess())) return;
    const { paymentDateTime } = this;
    this.#dialog.close({ paymentMethod, paymentDateTime, amountReceived: this.amountReceived() ?? 0 });
  }

  #acceptsLess(): Promise<boolean> {
    // An emptied field is shown as zero, just as `change` counts it.
    const [received, due] = [this.amountReceived() ?? 0, this.totalDue()].map((amount) =>
      this.#utilities.formatCurrency(amount, true),
    );
    const text = `${received} was received, but ${due} is due. Mark everything paid all the same?`;
    return this.#dialogs.confirm({ title: 'Less than is due', text, yes: 'Mark paid', no: 'Back' });
  }
}
