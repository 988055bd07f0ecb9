/*
 * Turns a typed order number, and whatever identity details the settings ask for, into an opened
 * transaction. A search first checks that the boxes are filled, then fetches the orders with that
 * number and prefers one whose customer agrees with what was typed. That order goes on to #open,
 * which may send the customer to the staff or have the form verify them before the order reaches
 * KioskService and the screen changes. Refusals go through the form, whose messages the template
 * shows.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { KioskForm } from '../entry/kiosk-form';
import { VirtualInput } from '../entry/virtual-input';
import { IdentityForm } from '../identity/identity-form';
import { mismatchOf } from '../identity/matching';
import { KioskService } from '../kiosk-service';
import { OrderFinder, SEE_THE_STAFF } from './order-finder';

/** Finds an order by its number, for the customer who can show that it is theirs. */
@Component({
  selector: 'transaction-serach',
  imports: [KioskForm, VirtualInput],
  template: `
    <kiosk-form
      action="Search"
      [header]="kioskService.settings.transactionSearchHeader"
      [isBusy]="isBusy()"
      [messages]="form.errorMessages()"
      (submitted)="searchTransaction()"
    >
      <virtual-input [entryField]="orderNumber" [maskInput]="false" />
      @for (box of form.shown; track box) {
        <virtual-input [entryField]="box" />
      }
    </kiosk-form>
  `,
})
export class TransactionSearch {
  protected readonly kioskService = inject(KioskService);
  readonly #destroyRef = inject(DestroyRef);
  readonly #finder = inject(OrderFinder);

  protected readonly orderNumber = inject(ModelFactory).createEntryField('text', 'Enter order number', '', '');
  protected readonly form = new IdentityForm(this.kioskService.settings.collectionSettings, [this.orderNumber]);
  protected readonly isBusy = signal(false);

  protected async searchTransaction(): Promise<void> {
    const { form, orderNumber } = this;
    const { rules, boxes, typed } = form;
    const number = orderNumber.text?.trim();
    form.errorMessages.set([]);
    if (!number) return form.refuse(orderNumber, 'Please enter the order number');
    if (rules.matchByPhone && !typed.phone) return form.refuse(boxes.phone, 'Please enter your phone number');
    if (rules.matchByEmail && !typed.email) return form.refuse(boxes.email, 'Please enter your emial address');

    this.isBusy.set(true);
    // The finally clears the busy flag after a failed request too; otherwise the button would stay
    // disabled. The failure itself still ends this method.
    const orders = await this.#finder.find(number).finally(() => this.isBusy.set(false));
    // The next customer may be standing here by now.
    if (this.#destroyRef.destroyed) return;
    const mismatchWith = ({ Customer: customer }: Transaction) => mismatchOf(rules, typed, customer);
    const matching = orders.filter((candidate) => !mismatchWith(candidate));
    // With orders A (mismatch) and B (match) this picks B. If none match it falls back to A, so
    // that its mismatch can be explained below; it is undefined only for an empty result.
    const order = matching.at(0) ?? orders.at(0);
    if (!order) return form.refuse(orderNumber, 'Order number not found. Please try again.');
    // Two people's orders can have one number.
    if (matching.some(({ CustomerId }) => CustomerId !== order.CustomerId))
      return form.refuse(undefined, SEE_THE_STAFF);

    const mismatch = mismatchWith(order);
    if (mismatch) form.refuse(boxes[mismatch.box], mismatch.message);
    else await this.#open(order);
  }

  async #open(order: Transaction): Promise<void> {
    const { form } = this;
    // An order without a Customer gives verify nobody to check, so where codes are needed it must
    // stop here instead of passing as 'true' below.
    if (this.#finder.needsStaff(order) || (form.needsCodes && !order.Customer))
      return form.refuse(undefined, SEE_THE_STAFF);
    const result = order.Customer ? await form.verify(order.Customer) : 'true';
    if (!result || this.#destroyRef.destroyed) return;
    // A result other than 'true' is the name of the box to focus; an empty one has ended the
    // attempt above.
    if (result !== 'true') return form.focus(form.boxes[result]);
    this.kioskService.transaction.set(order);
    this.kioskService.goTo('transaction');
  }
}
