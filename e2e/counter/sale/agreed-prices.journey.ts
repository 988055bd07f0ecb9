/*
 * Checks that prices already agreed for a sale survive when the sale leaves the cart and comes
 * back, and that correcting an order moves its debt to the right customer. A table lists the ways
 * in which a sale can leave and return, and one test runs for each of them with the same prices.
 * Discounts are given to the customer in the backend, before or after the order is entered, and
 * that order decides which prices are expected.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { liftFinger } from '../../deliberate-presses';
import type { PinPad } from '../../pages/pin-pad';
import type { Shell } from '../../pages/shell';
import type { Till } from '../../pages/till';
import { ReportPage } from '../../pages/reports';
import type { TransactionDialog } from '../../pages/transaction-dialog';
import { ALICE, expect, test } from '../saved-transaction/fixtures';

interface Counter {
  page: Page;
  backend: TestCompany;
  till: Till;
  shell: Shell;
  pinPad: PinPad;
  dialog: TransactionDialog;
}

/** Until the lock warns, and its warning has run out. */
const INACTIVITY_MS = 60_000;

/** How a sale leaves the cart and comes back into it. */
const WAYS: Record<string, (counter: Counter) => Promise<void>> = {
  'the lock': async ({ page, backend, pinPad }) => {
    // Runs the page's timers through a whole minute without waiting for it. This works only
    // because the test installs the clock beforehand.
    await page.clock.runFor(INACTIVITY_MS);
    // The pad has come by itself, and takes no press at once.
    await pinPad.root.waitFor();
    await liftFinger(page);
    await pinPad.enter(backend.users.owner.pin);
  },
  'a look at the history': async ({ shell }) => {
    await shell.open('Transaction History');
    await shell.open('Transact');
  },
  'a reload': async ({ page, backend, pinPad }) => {
    await page.reload();
    await pinPad.enter(backend.users.owner.pin);
  },
  parking: async ({ till, dialog }) => {
    await till.cart.saleMenu('Park / Hold');
    // Waits for the parked sale to leave the cart, so that the line found after coming back cannot
    // be the old one still showing.
    await expect(till.cart.lines).toHaveCount(0);
    await dialog.open(ALICE);
    await dialog.choose('Continue');
  },
  'a quote': async ({ till, dialog }) => {
    await till.cart.saleMenu('Transaction type', 'Quote');
    await till.cart.pay();
    await till.pay.onAccount();
    await till.summary.finish();
    await dialog.open(ALICE);
    await dialog.choose('Convert to invoice');
  },
  '"Edit"': async ({ till, dialog }) => {
    await till.cart.pay();
    await till.pay.onAccount();
    await till.summary.finish();
    await dialog.open(ALICE);
    await dialog.choose('Edit');
  },
};

async function giveAlice(backend: TestCompany, label: string): Promise<void> {
  // The label is found by its name, and its id is renamed here to the key under which the
  // preferences refer to it.
  const { SurchargeDiscountLabelId: SurchargeDiscountId } = await backend.record('SurchargeDiscountLabels', label);
  // The preferences are stored as a JSON string holding a list with one entry per store, so the
  // discount is tied to the store of this test.
  const Preferences = JSON.stringify([{ StoreId: backend.storeId, SurchargeDiscountId, UseTransactionTaxes: true }]);
  await backend.patch('Contacts', ALICE, { Preferences });
}

for (const [way, comeBack] of Object.entries(WAYS)) {
  test(`half price stays half price over ${way}, though the customer always has 10% off`, async ({
    page,
    backend,
    signIn,
    till,
    shell,
    pinPad,
    dialog,
  }) => {
    await giveAlice(backend, 'Seniors 10%');
    // The clock has to be in place before the page sets its inactivity timers, so it comes ahead
    // of signing in. The other ways do not move the time and run on the real one.
    if (way === 'the lock') await page.clock.install();
    await signIn();
    await till.cart.chooseCustomer(ALICE);
    await till.grid.pick('Coat');
    // The coat costs 28.00, and 10% off makes 25.20.
    await expect(till.cart.total).toHaveText('$25.20');
    await page.getByRole('button', { name: 'Edit Coat' }).click();
    await page.getByLabel('Surcharge / Discount(%)').fill('-50');
    await shell.answer('Apply');
    // Half of the full 28.00. The typed discount replaces the customer's 10%; both together would
    // give 12.60.
    await expect(till.cart.total).toHaveText('$14.00');

    await comeBack({ page, backend, till, shell, pinPad, dialog });
    await expect(till.cart.line('Coat')).toContainText('$14.00');
    await till.grid.pick('Trousers');
    // What is added next is cheaper, as for any sale of hers.
    await expect(till.cart.total).toHaveText('$24.80');
  });
}

test('a paid order that is opened in "Edit" gets neither a later promotion nor the later discount of its customer', async ({
  backend,
  signIn,
  till,
  dialog,
}) => {
  // The order is entered and paid at the full price first. Both discounts come afterwards, and
  // would otherwise be part of what was agreed.
  await backend.addOrder({ customer: ALICE, state: 'paid', lines: [{ item: 'Coat' }] });
  await giveAlice(backend, 'Seniors 10%');
  await backend.patch('SurchargeDiscountLabels', 'Staff 25%', { Rules: '{"Enabled":true,"AutoApply":true}' });
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Edit');
  // Applying the customer's discount now would show 25.20, and the promotion 21.00.
  await expect(till.cart.total).toHaveText('$28.00');
  await till.cart.pay();
  await expect(till.pay.totals).toContainText('$28.00');
  await till.pay.save();
  await till.summary.finish();
  // Saving the edited order must leave the single payment of 28 as it was, with nothing owing and
  // nothing to pay back.
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, Payments: [{ Amount: 28 }] }]);
});

test('an order that was entered for a hotel guest by mistake is not on the bill of the hotel once it is corrected', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  await backend.addOrder({ customer: 'Daniel Okafor', lines: [{ item: 'Coat' }] });
  await backend.addOrder({ customer: 'Daniel Okafor', lines: [{ item: 'Trousers' }] });
  await signIn();
  // Both orders belong to the same guest, so the coat's order is opened by its price and not by
  // the name.
  await dialog.open('$28.00');
  await dialog.choose('Edit');
  await till.cart.chooseCustomer(ALICE);
  await till.cart.pay();
  await till.pay.onAccount();
  await till.summary.finish();

  const report = new ReportPage(page);
  await shell.goTo('reports/customers/ar');
  await report.select('Contact type', 'Group');
  // Only the trousers are left on the group's bill. If the corrected order still counted, 40.00
  // would be outstanding.
  await expect(report.column('Outstanding')).toHaveText(['$12.00']);
});
