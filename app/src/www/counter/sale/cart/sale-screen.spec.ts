/*
 * Drives the counter's sale screen in a real browser, from scanning and paying to parking,
 * cancelling and saving lines as a bundle or subscription. The tests begin with openCounter, which
 * supplies the sale, the state and a backend to inspect, and then render the component under test.
 * Since much of the work goes on after a click has returned, results are polled for; a plain check
 * follows where a poll has already shown that the work is over.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Utilities } from '@core/utilities/utilities';
import type { Item } from '@model/catalogue/item';
import { fillAll, filled } from '@model/entity';
import type { Transaction } from '@model/transaction/transaction';
import { RecordWriter } from '@shared/records/record-writer';
import { render } from '@www/testing/render';
import { type KeySender, typeLikeScanner } from '@www/testing/scanner';
import { RecordedCharges } from '@www/payments/charging/recorded-charges';
import { firstValueFrom, map, timer } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { CartPayments } from '../footer/cart-payments';
import { TransactComponent } from '../frame/transact-component';
import { openCounter } from '../testing/counter';
import { TransactionStepOne } from './transaction-step-one';

// A card payment brings the cart back even to another user, a cash payment only to its own. The
// row without goods shows that the payment is enough and no lines are needed.
it.each([
  { paidBy: 'Card', by: 'another user', comesBack: true },
  { paidBy: 'Cash', by: 'its own user', comesBack: true },
  { paidBy: 'Cash', by: 'its own user', comesBack: true, goods: 'no' },
  { paidBy: 'Cash', by: 'another user', comesBack: false },
])(
  'opened by $by after a reload, a cart with $goods goods that is part paid by $paidBy comes back: $comesBack',
  async ({ paidBy, by, comesBack, goods = 'some' }) => {
    const { state, sale, add, method } = await openCounter();
    method('Card').StripeUserId = 'acct';
    add('Shirt');
    sale.addPayment(5, method(paidBy), { persist: false });
    if (goods === 'no') sale.TransactionDetails = [];
    await firstValueFrom(sale.persistChanges());
    // Stands in for the reload: the sale is stored but no longer in hand, so the screen has to
    // find it by itself.
    state.putInHand({ currentTransaction: undefined });
    if (by === 'another user')
      state.currentStoreUser = state.Store?.StoreUsers.find((user) => user !== state.currentStoreUser);

    await render(TransactComponent);
    await expect.poll(() => state.currentTransaction?.TotalPaid).toBe(comesBack ? 5 : 0);
  },
);

// Two sales are needed: one with a tie that is stored and set aside, and the one in hand, which is
// then ended.
it.each(['cancelled', 'parked'])('a sale that waits comes as soon as the one before it is %s', async (end) => {
  const { backend, state, factory, sale, service, add, item } = await openCounter();
  const waiting = factory.createTransaction();
  state.putInHand({ currentTransaction: waiting });
  waiting.addTransactionDetail(item('Tie').makeTransactionDetail(), { persist: false });
  await firstValueFrom(waiting.persistChanges());
  state.putInHand({ currentTransaction: sale });
  add('Shirt');
  await TestBed.inject(Router).navigateByUrl('/app/transact/cart');
  await render(TransactComponent);

  if (end === 'parked') await service.parkTransaction(false);
  else service.discardTransaction();
  // Compares ids, as the sale may come back as another object.
  await expect.poll(() => state.currentTransaction?.TransactionId).toBe(waiting.TransactionId);
  // The parked sale is the one that the backend has. The waiting sale is not among them, so
  // cancelling leaves none.
  expect(await backend.sales()).toHaveLength(end === 'parked' ? 1 : 0);
});

// The Id is varied to show that it makes no difference. Cash is on the same sale as a control: its
// bin proves that the list was rendered.
it.each([0, 1])('offers no bin for a charged card that has no reference, on a sale with the Id %d', async (Id) => {
  const { sale, add, method } = await openCounter();
  method('Card').StripeUserId = 'acct';
  add('Shirt');
  for (const name of ['Card', 'Cash']) sale.addPayment(1, method(name), { persist: false });
  sale.Id = Id;

  await render(CartPayments);
  const bins = page.getByRole('button', { name: /^Delete/ }).elements();
  expect(bins.map(({ ariaLabel }) => ariaLabel)).toEqual(['Delete the Cash payment']);
});

it('refunds each card of a new sale once, takes its fee off, and then lets the sale be cancelled', async () => {
  const counter = await openCounter({ cardMethods: true });
  const { backend, sale, state, factory, service, add, method, item, question } = counter;
  const card = method('Pay terminal');
  const { PaymentProcessorId } = card.ProcessorSettings ?? expect.unreachable();
  state.PaymentProcessors = fillAll(factory.createPaymentProcessor, [{ Id: 2, PaymentProcessorId }]);
  add('Coat');
  // Taken with the coat alone, before the ironing fee. The same figure at the end shows that the
  // fee is gone and that the charges and refunds cancel out.
  const due = sale.TotalDue;
  card.AutoAddItemSettings.ItemIds = [item('Ironing').ItemId];
  add('Ironing');
  // Four approvals: two for the charges and two for their refunds.
  await backend.scriptTerminal(...Array.from({ length: 4 }, () => ({ outcome: 'approve' as const })));
  const charges = TestBed.inject(RecordedCharges);
  for (let cards = 0; cards < 2; cards++) await charges.take(sale, card, 10, { persist: true });
  await render(CartPayments);
  const bins = page.getByRole('button', { name: 'Delete the Pay terminal payment' });

  // A refund is added as a payment of its own and removes nothing, so the two charges grow to 3
  // and then 4 payments. Until both are refunded, the sale cannot be cancelled.
  for (const count of [3, 4]) {
    expect(service.discardTransaction()).toBe(false);
    await bins.first().click();
    await expect.poll(() => sale.Payments.length).toBe(count);
    // The next click has to wait for the save, or it would meet a sale that is still being stored.
    await expect.poll(() => state.isSavingSale).toBe(false);
  }
  const text = expect.stringMatching(/^The card payment of \$10\.00 went through \(reference \w+\)\.$/) as string;
  expect(question).toHaveBeenLastCalledWith('Refund the card payment?', text, 'Refund $10.00', 'Cancel');
  // The order matters as well: both charges, then one refund for each.
  expect((await backend.charges()).map(({ amount }) => amount)).toEqual([10, 10, -10, -10]);
  await expect.poll(() => bins.elements()).toEqual([]);
  expect(sale.TotalDue).toBe(due);
  expect(service.discardTransaction()).toBe(true);
});

// The first row has the right to refund but a sale that was sent; the second has an unsent sale
// but not the right. Each thus tests one reason alone.
it.each<[why: string, Partial<Transaction>, mayRefund: boolean]>([
  ['may have been stored by a save without an answer', { wasSent: true }, true],
  ['was taken by somebody without the right to refund', {}, false],
])('offers no bin for a charged card that %s', async (_why, fields, canRefund) => {
  const { state, sale, add, method } = await openCounter({ cardMethods: true });
  vi.spyOn(state.currentStoreUser?.Role ?? expect.unreachable(), 'canRefund', 'get').mockReturnValue(canRefund);
  add('Shirt');
  // The reference is there, so its absence cannot be what hides the bin.
  Object.assign(sale, { ProcessorRef: 'P-1', ...fields });
  sale.addPayment(1, method('Pay terminal'), { persist: false });
  await render(CartPayments);
  expect(page.getByRole('button', { name: /^Delete/ }).elements()).toEqual([]);
});

it('takes no scanned item onto a locked invoice', async () => {
  const { sale, add, item, toast, service } = await openCounter();
  add('Shirt', { isEditable: false });
  await render(TransactionStepOne);
  service.isSearchMode.set(true);
  await page.getByRole('combobox', { name: 'Search or scan' }).fill(item('Lint roller').SKU);
  await userEvent.keyboard('{Enter}');

  // Waiting for the toast proves that the scan was dealt with. Counting the lines straight away
  // would pass before anything had happened.
  await expect.poll(() => toast).toHaveBeenCalledWith('Cannot add items to the transaction.');
  expect(sale.TransactionDetails).toHaveLength(1);
});

it('takes a scan with the finder closed, and presses nothing with its Enter', async () => {
  const { sale, item } = await openCounter();
  await render(TransactionStepOne);
  // A focused button would be clicked by the Enter that ends a scan. It stands outside the
  // component, as any control on the page might.
  const tile = document.body.appendChild(document.createElement('button'));
  const pressed = vi.fn();
  tile.onclick = pressed;
  tile.focus();
  // Sent as browser key input, because an event made by script would not press the focused button
  // and the test would prove nothing.
  await typeLikeScanner(cdp() as KeySender, `${item('Lint roller').SKU}\n`);
  tile.remove();

  await expect.poll(() => sale.TransactionDetails.map(({ Item }) => Item.Name)).toEqual(['Lint roller']);
  expect(pressed).not.toHaveBeenCalled();
});

it('keeps the price book, although the usual customer comes onto the sale meanwhile', async () => {
  const { state, service, contact, priceBook, question } = await openCounter();
  const alice = await contact('Alice Morgan');
  Object.assign(state.currentRegister ?? {}, { DefaultCustomerId: alice.ContactId, DefaultCustomer: alice });
  await render(TransactComponent);
  await service.cancelTransaction(false);
  // The answer takes 200 ms, long enough to see the price book go before it returns.
  question.mockReturnValue(timer(200).pipe(map(() => true)));
  service.selectedPriceBook.set(priceBook('Corporate'));
  dispatchEvent(new Event('focus'));
  // This poll has to come first: the book was set above, so the next one alone would pass before
  // the customer had arrived.
  await expect.poll(() => service.selectedPriceBook()).toBeUndefined();
  await expect.poll(() => service.selectedPriceBook()?.Name).toBe('Corporate');
});

it('saves the lines as the bundle that is being composed', async () => {
  const { backend, state, sale, add, item } = await openCounter();
  const bundle = item('Business week');
  state.putInHand({ currentTransaction: sale, currentBundleItem: TestBed.inject(RecordWriter).open(bundle) });
  add('Tie', { Quantity: 4 });
  await render(TransactionStepOne);
  page.getByRole('button', { name: 'Save Bundle' }).element().dispatchEvent(new Event('click'));

  await expect.poll(() => state.currentBundleItem).toBeUndefined();
  const saved = await backend.record<Item>('Items', bundle.Name);
  expect(Utilities.parseJson(saved.Bundle)).toMatchObject({
    TransactionDetails: [{ ItemId: item('Tie').ItemId, Quantity: 4 }],
  });
  // The stored lines keep ids in place of whole records. The closing quote in the pattern lets
  // "ItemId" through while "Item" is caught.
  expect(saved.Bundle).not.toMatch(/"(Item|Tax|TransactionDetailTaxId)":/);
  expect(TestBed.inject(Router).url).toBe(`/app/settings/itemsettings/item/${bundle.Id}`);
});

it("saves the lines as a subscriber's template, and stays in that mode when the save fails", async () => {
  const { backend, state, factory, sale, add, contact, toastError } = await openCounter();
  const { ContactId } = await contact('Alice Morgan');
  const stored = await backend.add('Subscribers', { ContactId, Name: 'Weekly', TransactionCopy: '' });
  const currentSubscriber = TestBed.inject(RecordWriter).open(filled(factory.createSubscriber(), stored));
  state.putInHand({ currentTransaction: sale, currentSubscriber });
  add('Tie');
  await render(TransactionStepOne);
  const save = () =>
    page.getByRole('button', { name: 'Save Subscription' }).element().dispatchEvent(new Event('click'));

  // The refusal comes with status 200 and an Error in the body, so the status alone does not
  // reveal it. It happens once, which lets the second save succeed.
  await backend.fail({ path: 'Subscribers', status: 200, body: { Error: 'Refused' }, times: 1 });
  save();
  await expect.poll(() => toastError).toHaveBeenCalled();
  // Finding the button again shows that the failed save did not leave the mode.
  save();
  await expect.poll(() => state.currentSubscriber).toBeUndefined();
  // The array must match in length too, so the one stored subscriber was updated and no second one
  // was added.
  expect(await backend.records('Subscribers')).toMatchObject([
    { TransactionCopy: expect.stringContaining('Tie') as string },
  ]);
});
