/*
 * Checks the payment rules on a sale in memory: the caps on a method, the items that a method
 * adds, and what removing or correcting a payment leaves behind. In a fee test one PaymentAttempt
 * is filled by addItems and emptied by the reversal, so a reversal undoes the latest call only.
 * Payments are put on the sale directly, because the rules adjust fees around a payment but do not
 * take it.
 */
import { of } from 'rxjs';
import { expect, it } from 'vitest';
import { openCounter } from '../testing/counter';
import { PaymentAttempt } from './payment-attempt';

/** 100.00 is due, and the method "Card" adds a fee of 3 %. */
async function counterWithCardFee() {
  const counter = await openCounter();
  const { sale, rules } = counter;
  const card = counter.method('Card');
  const fee = Object.assign(counter.item('Ironing'), { CalculatecPricePercentage: 3 });
  card.AutoAddItemSettings.ItemIds = [fee.ItemId];
  counter.add('Shirt', { Price: 100, OriginalPrice: 100 });
  const attempt = new PaymentAttempt();
  return {
    ...counter,
    card,
    attempt,
    // The amount is a function because the rules read it again once the fee is on: without an
    // argument it follows TotalDue, from 100 to 103, and with one it stays put as if typed.
    addItems: (amount?: number) => rules.addPaymentMethodItems(sale, card, () => amount ?? sale.TotalDue, attempt),
    prices: () => sale.TransactionDetails.map((line) => line.Price),
  };
}

it('caps points and credit at what unsaved payments have left of them', async () => {
  const { sale, rules, method, contact, toast, add } = await openCounter();
  sale.Customer = await contact('Ben Carter');
  add('Wedding dress');
  const [points, credit] = [method('Loyalty points'), method('Store credit')];
  // Unsaved payments count against the balance: the 5 leaves 15 in points, and the 15 leaves 10 in
  // credit.
  sale.addPayment(5, points, { persist: false });
  sale.addPayment(15, credit, { persist: false });

  expect([15, 15.01].map((amount) => rules.checkMethodBalances(sale, points, amount))).toEqual([true, false]);
  expect(toast).toHaveBeenLastCalledWith('Maximum amount can be paid by points is: $15.00', '', 7000);
  expect([10, 10.01].map((amount) => rules.checkMethodBalances(sale, credit, amount))).toEqual([true, false]);
  expect(toast).toHaveBeenLastCalledWith('Maximum amount can be paid by in-store credit is:$10.00');
});

it('caps only cards, and only while something is due', async () => {
  const { sale, rules, card, method } = await counterWithCardFee();
  card.StripeUserId = 'acct';
  expect([100, 100.01].map((amount) => rules.exceedsCardCap(sale, card, amount))).toEqual([false, true]);
  expect(rules.exceedsCardCap(sale, method('Cash'), 120)).toBe(false);
  // This leaves nothing due, so even 120 is no longer capped.
  sale.addPayment(100, method('Cash'), { persist: false });
  expect(rules.exceedsCardCap(sale, card, 120)).toBe(false);
});

it('keeps a fee at its percentage of all that is paid by the method, through reversal and removal', async () => {
  const { sale, rules, card, attempt, addItems, prices, toast } = await counterWithCardFee();
  // Only the 100 that is due bears the fee, so 120 gives 3 and not 3.60.
  await addItems(120);
  expect(prices()).toEqual([100, 3]);
  rules.reversePaymentMethodItems(sale, attempt);
  expect(sale.TotalDue).toBe(100);

  await addItems(50);
  sale.addPayment(50, card, { persist: false });
  // With a fee of 1.50 and 50 paid, 51.50 is due. The fee becomes 3 % of 50 + 51.50, which is
  // 3.045 and rounds to 3.05, and the amount due 103.05 - 50 = 53.05.
  await addItems();
  expect(prices()).toEqual([100, 3.05]);
  expect(toast).toHaveBeenLastCalledWith('Total amount to pay has been updated to $53.05', '', 5000);
  rules.reversePaymentMethodItems(sale, attempt);
  expect(prices()).toEqual([100, 1.5]);

  await addItems(20);
  sale.addPayment(20, card, { persist: false });
  // The fee stood at 2.10 for 50 + 20. Without the 50 it is 3 % of 20, and without either payment
  // its line goes.
  rules.removePayment(sale, sale.Payments[0]);
  expect(prices()).toEqual([100, 0.6]);
  rules.removePayment(sale, sale.Payments[0]);
  expect(prices()).toEqual([100]);
});

it('gives the fee of returned goods back as it was paid, and charges what is taken in exchange its own', async () => {
  const { sale, rules, card, addItems, prices, add } = await counterWithCardFee();
  await addItems();
  for (const line of sale.TransactionDetails) Object.assign(line, { Id: 1, Quantity: -1 });
  // From here the first two lines count as returned goods, -103 together, so a shirt at 203 leaves
  // 100 due. Their fee is passed over when the rules look for one to reprice, hence a second fee
  // line of 3.
  sale.returnedSale = { transactionId: 'original', number: '1' };
  add('Shirt', { Price: 203, OriginalPrice: 203 });
  expect(sale.TotalDue).toBe(100);

  await addItems();
  expect([prices(), sale.TotalDue]).toEqual([[100, 3, 203, 3], 103]);
  sale.addPayment(103, card, { persist: false });
  rules.removePayment(sale, sale.Payments[0]);
  expect(prices()).toEqual([100, 3, 203]);
});

it("taxes the fee of a saved order as its customer prefers, and not the cart's", async () => {
  const { sale, contact, factory, state, addItems } = await counterWithCardFee();
  sale.Customer = await contact('Alice Morgan');
  const inCart = factory.createTransaction();
  inCart.Customer = await contact('Ben Carter');
  Object.assign(inCart.Customer.ContactPreferences, { UseTransactionTaxes: false, Taxes: [] });
  // The untaxed sale is now the current one, so a fee taxed from the state instead of from the
  // sale passed in would lack the 10 % rate.
  state.putInHand({ currentTransaction: inCart });
  await addItems();
  expect(sale.TransactionDetails[1].TransactionDetailTaxes).toMatchObject([{ Rate: 10 }]);
});

it('adds a fixed item once, skips a missing one, and adds nothing to a refund or when declined', async () => {
  const { card, addItems, prices, item, toast, question } = await counterWithCardFee();
  card.AutoAddItemSettings = { ItemIds: ['gone', item('Tie').ItemId], Confirmation: true };
  // The refund returns before anything is asked, so this single refusal is used up by the first
  // 10. The later calls are accepted, and the second of them finds the tie already there.
  question.mockReturnValueOnce(of(false));
  await addItems(-10);
  await addItems(10);
  expect(prices()).toEqual([100]);
  await addItems(10);
  await addItems(10);
  expect(prices()).toEqual([100, 8]);
  expect(toast).toHaveBeenCalledWith('Card is set to auto-add an item that no longer exists. The item was skipped.');
});

it('holds on to the customer until a removed, saved credit payment has been given back', async () => {
  const { sale, service, rules, method, contact, toast, add } = await openCounter();
  sale.Customer = await contact('Ben Carter');
  add('Trousers');
  sale.addPayment(10, method('Store credit'), { persist: false });
  // The Id makes the payment count as saved; without it nothing would be put in
  // RemovedInStoreCredits.
  const payment = Object.assign(sale.Payments[0], { Id: 7 });

  expect(rules.removePayment(sale, payment)).toBe(true);
  expect(rules.removePayment(sale, payment)).toBe(false);
  expect(sale.RemovedInStoreCredits).toEqual([payment]);
  service.removeCustomer();
  expect(sale.Customer?.DisplayName).toBe('Ben Carter');
  expect(toast).toHaveBeenLastCalledWith(
    expect.stringMatching(/^Cannot remove the customer\. Save the transaction first/),
  );
});

it('announces no change for a payment that was deleted', async () => {
  const { sale, rules, add, method } = await openCounter();
  add('Trousers');
  // Only 12 is due: the payment is recorded as 12 and the other 8 is change, which the removal
  // sets back to 0.
  sale.addPayment(20, method('Cash'), { persist: false });
  rules.removePayment(sale, sale.Payments[0]);
  expect(sale).toMatchObject({ totalChangeDue: 0, removedPayments: [{ Amount: 12 }] });
});

// A switch to or from a balance is refused, so the method stays and no points move. Otherwise, at
// one point for each 1.00, 12 points are added or taken back.
it.each([
  ['Cash', 'Member card', 'Member card', [12]],
  ['Member card', 'Cash', 'Cash', [-12]],
  ['Cash', 'Store credit', 'Cash', []],
  ['Store credit', 'Cash', 'Store credit', []],
  ['Cash', 'Loyalty points', 'Cash', []],
])('a saved payment by %s that is corrected to %s is by %s, and moves the points %j', async (from, to, by, points) => {
  const { sale, rules, add, method, contact } = await openCounter();
  method('Member card').LoyaltyPointCollectionRatio = 1;
  const Payments = [{ Id: 1, Amount: 12, PaymentMethodId: method(from).PaymentMethodId }];
  sale.updateFrom({ Id: 1, Customer: await contact('Ben Carter'), Payments });
  add('Trousers');
  rules.changeMethod(sale, sale.Payments[0], method(to));
  expect([sale.Payments[0].PaymentMethod?.Name, sale.LoyaltyPoints.map(({ Points }) => Points)]).toEqual([by, points]);
});
