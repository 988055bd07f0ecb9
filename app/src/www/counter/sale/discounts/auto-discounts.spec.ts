/*
 * Runs the automatic discounts against a real counter in the browser and checks what is left due.
 * Each test builds a sale of 24.00, changes the lines, the label or its rules in place, and then
 * calls apply, as pressing Pay would. Several call it twice, because the second run takes off what
 * the first gave by rule and judges it again. Where labels compete, the test also answers the
 * dialog. The last test covers the dialog for entering a discount by hand.
 */
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { firstValueFrom } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openCounter } from '../testing/counter';
import { applyToLine, applyToSale } from './apply-label';
import { AutoDiscounts } from './auto-discounts';
import { SurchargeDiscount } from './surcharge-discount';

/** Two pairs of trousers at 12.00, and "Staff 25%" applying by itself to the sale or to its lines. */
async function counterWithAutomatic(target: 'sale' | 'lines') {
  const counter = await openCounter();
  const label = Object.assign(counter.label('Staff 25%'), {
    EntireTransaction: target === 'sale',
    SingleItem: target === 'lines',
  });
  // An automatic label is considered only with both flags set.
  Object.assign(label.RulesObj, { Enabled: true, AutoApply: true });
  const lines = [counter.add('Trousers'), counter.add('Trousers')];
  // Applying is left to the test, which can first alter the sale or the label.
  return { ...counter, lines, apply: () => TestBed.inject(AutoDiscounts).applyAutoDiscounts() };
}

// A quarter off both lines leaves 18. With one line locked or already ordered, only the other is
// reduced: 12 + 9 = 21. In the exchange the returned pair stays at full price: -12 + 9 = -3.
it.each([
  ['sale', 'open', 18],
  ['lines', 'open', 18],
  ['sale', 'partly locked', 21],
  ['lines', 'partly locked', 21],
  ['sale', 'a refund', 24],
  ['lines', 'a refund', 24],
  ['sale', 'an exchange', -3],
  ['lines', 'an exchange', -3],
  ['sale', 'a saved order', 24],
  ['lines', 'a saved order', 24],
  ['sale', 'a continued parked order', 18],
  ['lines', 'a saved order that one was added to', 21],
] as const)('a label for the %s, when the sale is %s, leaves %d due without a question', async (target, kind, due) => {
  const { sale, lines, apply } = await counterWithAutomatic(target);
  const isExchange = kind === 'an exchange';
  lines[0].isEditable = kind !== 'partly locked';
  if (isExchange) lines[0].Quantity = -1;
  if (isExchange || kind === 'a refund') sale.returnedSale = { transactionId: 'original', number: '1' };
  // A line with an Id has been saved before; the new line of an exchange or an extended order gets
  // 0 again below.
  if (!['open', 'partly locked'].includes(kind)) for (const line of lines) line.Id = 7;
  if (kind.startsWith('a saved order')) sale.addStatus(TransactionStatusCode.ONACCOUNT);
  if (isExchange || kind.endsWith('added to')) lines[1].Id = 0;
  await apply();
  // The second run must neither stack the discount nor lose it.
  await apply();
  expect(sale.TotalDue).toBe(due);
});

it.each([
  ['sale', 'by rule', 12],
  ['lines', 'by rule', 12],
  ['sale', 'by a person', 9],
  ['lines', 'by a person', 9],
] as const)(
  'a label for the %s that was given %s leaves %d due once the sale falls short of its minimum',
  async (target, giver, due) => {
    const { sale, lines, label, apply } = await counterWithAutomatic(target);
    // Both pairs, at 24, meet this minimum; the single pair left in the second round, at 12, does
    // not.
    label('Staff 25%').RulesObj.MinTransactionTotal = 20;
    if (giver === 'by a person')
      for (const given of target === 'sale' ? [sale] : lines) applyToSale(given as typeof sale, label('Staff 25%'));
    for (const [bought, expected] of [
      [lines, 18],
      [[lines[0]], due],
    ] as const) {
      sale.TransactionDetails = [...bought];
      await apply();
      // With a discount from a person, apply has nothing to change, so the total of the shortened
      // sale is refreshed here.
      sale.refreshCalculations();
      expect(sale.TotalDue).toBe(expected);
    }
  },
);

// The line discounts bring the sale to 18, under the minimum of 20, yet the second run judges it
// at 24, the prices before any rule discount.
it('gives the same discounts each time Pay is pressed, although those of the lines take the sale below its minimum', async () => {
  const { sale, state, label, apply } = await counterWithAutomatic('lines');
  const ofSale = Object.assign(label('Seniors 10%'), { EntireTransaction: true, SingleItem: false });
  Object.assign(ofSale.RulesObj, { Enabled: true, AutoApply: true, MinTransactionTotal: 20 });
  expect(state.currentRegister?.RegisterDiscounturchargeLabels).toContain(ofSale.SurchargeDiscountLabelId);
  await apply();
  const due = sale.TotalDue;
  expect(due).toBeLessThan(18);
  await apply();
  expect(sale.TotalDue).toBe(due);
});

it('leaves the discount on a saved sale that is edited after the label has expired', async () => {
  const { sale, label, apply } = await counterWithAutomatic('sale');
  await apply();
  sale.Id = 1;
  // The label expires only after it was given and the sale got its Id, so the 18 comes from the
  // earlier discount.
  label('Staff 25%').RulesObj.ExpiryDate = '2020-01-01';
  await apply();
  expect(sale.TotalDue).toBe(18);
});

it('leaves the price in a bundle and the discount of the customer behind when it takes a promotion back', async () => {
  const { sale, lines, label, apply, service, contact } = await counterWithAutomatic('lines');
  const alice = await contact('Alice Morgan');
  alice.ContactPreferences.SurchargeDiscountId = label('Seniors 10%').SurchargeDiscountLabelId;
  lines[0].Price = 10;
  const prices = () => lines.map(({ Price }) => Price);
  label('Staff 25%').RulesObj.MinTransactionTotal = 20;
  // Not awaited yet: apply waits for the dialog's answer, which the clicks below give.
  const applying = apply();
  await page.getByText('Staff 25% - -25%').click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await applying;
  expect(prices()).toEqual([9, 9]);
  // On the pay page, too.
  service.selectContact(alice);
  // Selecting a customer does not wait for the new prices, so this lets pending work finish first.
  await new Promise((resolve) => setTimeout(resolve));
  expect(prices()).toEqual([9, 9]);

  label('Staff 25%').RulesObj.MinTransactionTotal = 50;
  await apply();
  // Once the promotion is refused, the first line returns to its 10 and the second gets the
  // customer's 10% off: 12 - 1.2 = 10.8.
  expect(prices()).toEqual([10, 10.8]);
  sale.refreshCalculations();
  expect(sale.TotalDue).toBe(20.8);
});

it('takes back no line discount that a person gave before the till gave it to the others', async () => {
  const { sale, lines, label, apply } = await counterWithAutomatic('lines');
  label('Staff 25%').RulesObj.MinTransactionTotal = 20;
  // Given directly, not by rule, so it must survive when the remaining 12 falls below the minimum;
  // only the other line gets the till's discount.
  applyToLine(lines[0], label('Staff 25%'));
  await apply();
  sale.TransactionDetails = [lines[0]];
  await apply();
  sale.refreshCalculations();
  expect(sale.TotalDue).toBe(9);
});

it.each([
  ['sale', 'Keep the current surcharge / discount', 25.2],
  ['sale', 'Staff 25% - -25%', 18],
  ['lines', 'Keep the current item discounts', 24.6],
  ['lines', 'Staff 25% - -25%', 18],
] as const)('a label for the %s asks before it replaces a hand entry: %s', async (target, option, due) => {
  const { sale, lines, apply } = await counterWithAutomatic(target);
  (target === 'sale' ? sale : lines[0]).SurchargeDiscountPercentage = 5;
  sale.refreshCalculations();
  const applying = apply();
  await page.getByText(option).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await applying;
  expect(sale.TotalDue).toBe(due);
});

it.each([
  [true, { Amount: -5, Percentage: 0, SurchargeDiscountLabelId: null }],
  [false, undefined],
])('the check button, for a role that may (%s) enter values, gives %o', async (mayEnter, result) => {
  const { state } = await openCounter();
  vi.spyOn(state.currentStoreUser ?? { Role: {} }, 'Role', 'get').mockReturnValue({
    canManuallyEnterSurchargeDiscount: mayEnter,
  });
  const dialog = TestBed.inject(DialogProvider).open(SurchargeDiscount, { data: { amount: -5, percentage: 0 } });
  // Subscribed before the click, since the result is emitted once, as the dialog closes.
  const closed = firstValueFrom(dialog.afterClosed());
  await page.getByRole('button', { name: 'Apply' }).click();
  expect(await closed).toEqual(result);
});
