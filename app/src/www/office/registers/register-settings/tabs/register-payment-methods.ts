/*
 * Adds, removes and reorders entries directly in the array that the parent passes in. The parent
 * therefore sees each change at once, with no output to listen to, and the position in the array
 * is the only record of the order.
 */
import { CdkDrag, type CdkDragDrop, CdkDragHandle, CdkDropList, moveItemInArray } from '@angular/cdk/drag-drop';
import { Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { RegisterPaymentMethod } from '@model/register/register';
import { MoveByKeys } from '@shared/directives/move-by-keys';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { KIT } from '@shared/kit';

/** Edits a register's payment methods in place: their order, which the pay page follows, and their cash floats. */
@Component({
  selector: 'register-payment-methods',
  imports: [CdkDrag, CdkDragHandle, CdkDropList, KIT, MoveByKeys],
  templateUrl: './register-payment-methods.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
  styleUrl: './register-payment-methods.scss',
  host: { class: 'stack tight' },
})
export class RegisterPaymentMethods {
  readonly entries = input.required<RegisterPaymentMethod[]>();

  readonly #factory = inject(ModelFactory);
  protected readonly methods = ownPaymentMethods(inject(StateProvider).Store);

  /**
   * The id and the method object are set together so that they agree; the other fields keep the
   * factory's values. The new entry goes last.
   */
  protected addPaymentMethod(method: PaymentMethod): void {
    const link = { PaymentMethodId: method.PaymentMethodId, PaymentMethod: method };
    this.entries().push(Object.assign(this.#factory.createRegisterPaymentMethod(), link));
  }

  /**
   * `position` must be an index into the current list, as the entries after it move up by one.
   */
  protected removePaymentMethod(position: number): void {
    this.entries().splice(position, 1);
  }

  /**
   * The entries between the two places shift: dragging the first of A, B, C to index 2 gives B, C,
   * A.
   */
  protected drop({ previousIndex, currentIndex }: CdkDragDrop<unknown>): void {
    moveItemInArray(this.entries(), previousIndex, currentIndex);
  }
}
