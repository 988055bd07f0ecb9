/*
 * Offers the store's payment methods in a select and passes the chosen id back through a two-way
 * binding. A method appears only if it belongs to the current store and passes
 * `showpaymentmethod`. With `offersEach` the user can also leave the choice to each transaction.
 */
import { booleanAttribute, Component, inject, input, model } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { ShowPaymentMethodPipe } from '@shared/pipes/payment-pipes';

/** Chooses among the methods that can pay any customer's transaction. */
@Component({
  selector: 'payment-method-select',
  imports: [KIT, ShowPaymentMethodPipe],
  template: `
    <mat-form-field class="full-width" floatLabel="always">
      <mat-label>Select payment method</mat-label>
      <mat-select [placeholder]="offersEach() ? 'Select on each transaction' : ''" [(value)]="methodId">
        @if (offersEach()) {
          <mat-option value=""> Select on each transaction </mat-option>
        }
        @for (method of state.Store?.PaymentMethods; track method.PaymentMethodId) {
          @if (method.StoreId === state.Store?.StoreId && (method | showpaymentmethod)) {
            <mat-option [value]="method.PaymentMethodId">{{ method.Name }}</mat-option>
          }
        }
      </mat-select>
    </mat-form-field>
  `,
})
export class PaymentMethodSelect {
  /**
   * The empty string means that no method is fixed. It can be picked again only where `offersEach`
   * is set.
   */
  readonly methodId = model.required<string>();
  /** Offers the empty id too. */
  readonly offersEach = input(false, { transform: booleanAttribute });

  protected readonly state = inject(StateProvider);
}
