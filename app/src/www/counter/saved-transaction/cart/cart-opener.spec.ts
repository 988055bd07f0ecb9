/*
 * Drives the cart opener against a test workroom that supplies orders, shared state, a back-end
 * and the toasts shown. A test typically makes an order, often changes the back-end's copy behind
 * its back, opens it in the cart and then inspects the current sale. The plain order used here
 * comes to 19.5, on which the expected amounts build. The last test also runs the
 * saved-transaction service, to show that it leaves the cart alone.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { TransactionType } from '@core/state/transaction-type';
import { SyncStatus } from '@core/storage/sync-status';
import { dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { environment } from '@www/environments/environment';
import { NewerVersion } from '@www/payments/gate/newer-version';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { openWorkroom, outcome, statusesOf } from '../testing/workroom';
import { CartOpener } from './cart-opener';

/**
 * `current` is a function because each opening puts another object in hand. It fails the test on
 * an empty cart, so tests that expect none read `state.currentTransaction` instead.
 */
async function openCart() {
  const workroom = await openWorkroom();
  const current = () => workroom.state.currentTransaction ?? expect.unreachable('The cart is empty');
  return { ...workroom, current, cart: TestBed.inject(CartOpener) };
}

describe('CartOpener', () => {
  it('edits a completed sale as an open one, keeping its earlier state in a production build', async () => {
    const { cart, current, order } = await openCart();
    environment.production = true;
    // The environment object is shared, so the flag is put back even when an expectation fails.
    onTestFinished(() => void (environment.production = false));
    await cart.edit(await order({ state: 'collected' }), 'Edit');
    expect(statusesOf(current()).slice(-2)).toEqual(['COLLECTEDBYCUSTOMER', 'EDITED']);
    // `edit` notes the history before it takes the completed status away, which is why the kept
    // entry is still completed while the sale in hand is open.
    expect(current().EditHistoryArray.map((entry) => entry.Object.IsCompleted)).toEqual([true]);
    expect(await current().load()).toMatchObject([{ TransactionId: current().TransactionId }]);
  });

  it('locks the lines of a saved invoice but not of a parked one, and converts a delivery', async () => {
    const { cart, current, order, state } = await openCart();
    await cart.edit(await order(), 'Pay');
    // An invoice that was not parked is neither edited nor converted by 'Pay', which leaves the
    // branch that locks the lines.
    expect(current().TransactionDetails[0].isEditable).toBe(false);
    await cart.edit(await order({ state: 'parked' }, { DueDateTime: '2026-01-05T10:00:00.000Z' }), 'Continue');
    // Taking away the parked status leaves no status at all, and also keeps the lines from being
    // locked.
    expect([current().TransactionDetails[0].isEditable, statusesOf(current())]).toEqual([true, []]);
    expect(current().DueDateTime).toBeNull();
    const parked = { TransactionType: TransactionType.PickupDelivery };
    // 'Continue' never converts, so the delivery keeps its type and no converting transaction is
    // set.
    await cart.edit(await order({ state: 'parked' }, parked), 'Continue');
    expect([current().TransactionType, statusesOf(current())]).toEqual([TransactionType.PickupDelivery, []]);
    expect(state.convertingTransaction).toBeUndefined();

    const DeliveryDateTime = '2031-02-03T04:00:00.000Z';
    await cart.edit(await order({}, { TransactionType: TransactionType.PickupDelivery, DeliveryDateTime }), 'Convert');
    // The conversion copies the delivery time to the due time while the type still says that it is
    // a delivery.
    expect(current().DueDateTime?.toISOString()).toBe(DeliveryDateTime);
    expect([current().TransactionType, statusesOf(current()).at(-1)]).toEqual([TransactionType.Invoice, 'CONVERTED']);
    expect(state.convertingTransaction).toBe(current());
  });

  it('goes on with a parked delivery for the day that was agreed', async () => {
    const { cart, current, order } = await openCart();
    // Due yesterday, delivered tomorrow: only the delivery time is still to come.
    const [DueDateTime, DeliveryDateTime] = [-1, 1].map((days) => dayjs().add(days, 'day').toISOString());
    const parked = { state: 'parked', type: TransactionType.DropDelivery } as const;
    await cart.edit(await order(parked, { DueDateTime, DeliveryDateTime }), 'Continue');
    // Nothing is converted here, so the new due time does not come from the step that turns a
    // delivery into an invoice.
    expect(current().DueDateTime?.toISOString()).toBe(DeliveryDateTime);
  });

  it('forgets a started return when another transaction is opened, and returns nothing twice', async () => {
    const { cart, current, order, state, backend, toasts } = await openCart();
    const sale = await order({ state: 'paid' }, { TransactionDateTime: '2026-01-05T10:00:00.000Z' });
    await cart.refundReturn(sale);
    // The cart holds the counter-transaction, hence the negative amount, while the original waits
    // beside it, marked as returned.
    expect([current().TotalDue, state.returnOrRefundingTransaction?.IsReturned]).toEqual([-19.5, true]);
    // The counter-transaction is dated when it is made, not with the January date of the sale.
    expect(current().TransactionDateTime.isSame(dayjs(), 'day')).toBe(true);
    await cart.duplicate(await order());
    // Making the duplicate current passes no returning transaction along, and that clears the
    // earlier one.
    expect(state.returnOrRefundingTransaction).toBeUndefined();

    // Changes the back-end's copy only. `sale` learns of the return when the next attempt reloads
    // it.
    await backend.patch('Transactions', sale.TransactionId, { TransactionStatuses: [{ Status: 200 }] });
    await cart.refundReturn(sale);
    // The refusal brings `sale` up to date, and the duplicate of 19.5 stays in the cart.
    expect([sale.IsReturned, current().TotalDue]).toEqual([true, 19.5]);
    expect(toasts).toEqual(['1 is returned.']);
  });

  it('edits no order that was returned since it was offered, but has what it still owes paid', async () => {
    const { cart, current, order, state, backend, toasts } = await openCart();
    const sale = await order();
    await backend.patch('Transactions', sale.TransactionId, { TransactionStatuses: [{ Status: 200 }] });
    await cart.edit(sale, 'Edit');
    // The refused edit leaves the cart empty but still refreshes the order that was offered.
    expect([state.currentTransaction, sale.IsReturned]).toEqual([undefined, true]);
    expect(toasts).toEqual(['1 is returned.']);
    // 'Pay' skips the check for a reversal, so the same order now opens with its 19.5 due.
    await cart.edit(sale, 'Pay');
    expect(current().TotalDue).toBe(19.5);
  });

  it('locks an order that another till returns while it is being edited, and says so', async () => {
    const { cart, current, order, backend } = await openCart();
    const warning = vi.spyOn(TestBed.inject(DialogProvider), 'showWarning');
    const sale = await order({ state: 'paid' });
    await cart.edit(sale, 'Edit');
    // The sale in the cart knows nothing of this until `catchUp` fetches the newer version.
    await backend.patch('Transactions', sale.TransactionId, { TransactionStatuses: [{ Status: 70 }, { Status: 200 }] });
    await TestBed.inject(NewerVersion).catchUp(current(), { isEditable: true });
    expect(current().TransactionDetails.map((line) => line.isEditable)).toEqual([false]);
    // Comparing the whole list of texts also proves that the warning was shown just once.
    expect(warning.mock.calls.map(([, text]) => text)).toEqual([expect.stringContaining('It has been returned')]);
  });

  it('returns no order that owes again since it was offered', async () => {
    const { cart, order, state, backend, toasts } = await openCart();
    const sale = await order({ state: 'paid' });
    // The stored order loses its payment while `sale` still counts as paid. The reload then finds
    // 19.5 due, more than the 0 it was offered with, so the return is refused and `sale` is
    // refilled.
    await backend.call('PUT', 'Transactions/1', { ...sale, Payments: [] });
    await cart.refundReturn(sale);
    expect([state.currentTransaction, sale.TotalDue]).toEqual([undefined, 19.5]);
    expect(toasts).toEqual([expect.stringContaining('is not paid in full')]);
  });

  it('duplicates at the old price, and taxes that as today', async () => {
    const { cart, current, order, state } = await openCart();
    const sale = await order();
    // Changed after the order was made, so its own lines keep 10 while the duplicate has to take
    // 15.
    for (const tax of state.Store?.Taxes ?? []) tax.Rate = 15;
    await cart.duplicate(sale);
    const rates = current().TransactionDetails.flatMap((line) => line.TransactionDetailTaxes.map(({ Rate }) => Rate));
    // The total stays at 19.5 although the rate went from 10 to 15.
    expect([new Set(rates), current().TotalDue]).toEqual([new Set([15]), 19.5]);
    // Shows that the duplicate does not share its tax rows with the original.
    expect(sale.TransactionDetails[0].TransactionDetailTaxes[0].Rate).toBe(10);
  });

  it('duplicates without history, and keeps a customer-limited discount only while the customer qualifies', async () => {
    const { cart, current, order, state } = await openCart();
    const label = state.Store?.SurchargeDiscountLabels.find(({ Name }) => Name === 'Seniors 10%') ?? {};
    const sale = await order(
      { customer: 'Ben Carter', discount: 'Seniors 10%', state: 'collected' },
      { ProcessorRef: 'old' },
    );
    // Replaces the label's rules as a whole, so a limit from one call does not linger in the next.
    // A kept discount leaves 19.5 less 10%, which is 17.55, and a dropped one leaves 19.5.
    const duplicateWith = async (rules: object, original = sale) => {
      Object.assign(label, { RulesObj: { Enabled: true, CategoryIds: [], ...rules } });
      await cart.duplicate(original);
      return current().TotalDue;
    };

    // The original sale has used the discount once: a limit of two leaves room for another use, a
    // limit of one does not.
    expect(await duplicateWith({ MaxUsesPerCustomer: 2 })).toBe(17.55);
    expect(await duplicateWith({ MaxUsesPerCustomer: 1 })).toBe(19.5);
    expect(await duplicateWith({ ExpiryDate: '2099-12-31' })).toBe(17.55);
    expect(await duplicateWith({ ExpiryDate: '2020-12-31' })).toBe(19.5);
    expect(current()).toMatchObject({
      Id: 0,
      Payments: [],
      TransactionStatuses: [],
      IsDone: false,
      TotalItemCollected: 0,
    });
    expect([current().ProcessorRef, current().TransactionIds === sale.TransactionIds]).toEqual([undefined, false]);
    // Without a customer no usage can be looked up, so a discount limited per customer is dropped
    // even with a limit of two.
    expect(await duplicateWith({ MaxUsesPerCustomer: 2 }, await order({ discount: 'Seniors 10%' }))).toBe(19.5);
  });

  it('duplicates the times that are still to come, and no others', async () => {
    const { cart, current, order } = await openCart();
    // One time on each side of now, used for the bookings and the trips alike.
    const [lastWeek, tomorrow] = [-7, 1].map((days) => dayjs().add(days, 'day').toISOString());
    const lines = [lastWeek, tomorrow].map((bookedAt) => ({ item: 'Shirt', bookedAt }));
    const trips = { pickup: { at: lastWeek, address: '5 Wattle' }, delivery: { at: tomorrow, address: '5 Wattle' } };
    const oldQuote = { state: 'quote', at: dayjs().subtract(3, 'weeks').toISOString() } as const;
    await cart.duplicate(await order({ ...oldQuote, type: TransactionType.PickupDelivery, lines, ...trips }));
    const { PickupDateTime, DeliveryDateTime, ExpirationDateTime, TransactionDetails } = current();
    const booked = TransactionDetails.map((line) => line.BookingDateTime);
    const times = [PickupDateTime, DeliveryDateTime, ExpirationDateTime, ...booked];
    // The order is pickup, delivery, expiry, then the two bookings. Only the delivery and the
    // second booking lie ahead.
    expect(times.map((time) => time?.toISOString())).toEqual([undefined, tomorrow, undefined, undefined, tomorrow]);
  });

  it('opens an order that was paid offline only once that payment has been pushed', async () => {
    const { cart, current, order, state, backend, toasts } = await openCart();
    // Two objects for one order: `sale` is about to be paid, and `older` stays as it was before
    // the payment.
    const [sale, older] = await order().then((row) => [
      row,
      filled(TestBed.inject(ModelFactory).createTransaction(), row),
    ]);
    sale.addPayment(sale.TotalDue, state.Store?.PaymentMethods[0] ?? expect.unreachable(), { persist: false });
    await firstValueFrom(Object.assign(sale, { SyncStatus: SyncStatus.Sync }).saveOfflineToSync());
    // Only one push fails, so the first attempt to open the order is refused and the second can
    // succeed.
    await backend.fail({ path: 'Transactions/UpdateMulti', times: 1 });

    await cart.edit(older, 'Edit');
    expect([state.currentTransaction, toasts]).toEqual([
      undefined,
      [expect.stringContaining('has not reached the server')],
    ]);
    // The unpaid copy is persisted before the second attempt, and the payment must show all the
    // same.
    await firstValueFrom(Object.assign(older, { SyncStatus: SyncStatus.Modified }).persistChanges());
    await cart.edit(older, 'Edit');
    expect(current()).toMatchObject({ TotalDue: 0, Payments: [{ Id: 1 }] });
  });

  it('neither replaces nor cleans away a sale that holds a charged card payment', async () => {
    const { cart, current, order, state, service, toasts } = await openCart();
    const card = Object.assign(state.Store?.PaymentMethods[1] ?? {}, { StripeUserId: 'acct', PaymentMethodId: 'card' });
    const Payments = [{ Amount: 5, PaymentMethodId: card.PaymentMethodId }];
    const charged = filled(TestBed.inject(ModelFactory).createTransaction(), { Payments });
    // Put in hand directly, since the opener is what is being tested.
    state.putInHand({ currentTransaction: charged });
    await firstValueFrom(charged.persistChanges());

    const sale = await order({ state: 'paid' });
    // Each call refuses before its first await, so they can run together and give three equal
    // toasts.
    await Promise.all([cart.edit(sale, 'Edit'), cart.duplicate(sale), cart.refundReturn(sale)]);
    expect(toasts).toEqual(Array(3).fill(expect.stringContaining('has card payment(s)')));
    await outcome(service.processTransaction(sale, { percentOrLabel: 50, notes: '', doneByUser: undefined }));
    await outcome(service.delete(sale));
    // Compares identity: an equal copy in its place would fail.
    expect(current()).toBe(charged);
    expect(await charged.load()).toMatchObject([{ TransactionId: charged.TransactionId }]);
  });
});
