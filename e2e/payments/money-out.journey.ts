/*
 * Checks that money leaves the till only through a user who holds the right to give it, and that
 * the stored payment carries that user's id. A table lists ways in which an amount turns negative,
 * and one loop plays the same script over them: the owner prepares, the manager is refused, the
 * owner repeats the steps and pays out. Returns and voids have their own tests, since their right
 * is checked before any payment. `takeOver` changes users in the same window, so one user can
 * finish what another began. Results are read from the backend, not from the screen.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { addOrder, ALICE, expect, type StoredSale, test } from '../counter/saved-transaction/fixtures';
import { History } from '../pages/history';
import { PinPad } from '../pages/pin-pad';
import { ReportPage } from '../pages/reports';
import { SelectNActionPage } from '../pages/select-n-action';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';

// Every way in which money leaves the drawer. Whoever lacks the right is refused, and the owner then gives it back.

const [REFUND, VOID] = [310, 320];
const REFUSED = 'You do not have permission to give money back. Please ask your manager.';

/**
 * A row without `refusal` ends on the pay page, one with it in a question about the method. `open`
 * runs twice, first for the manager and then for the owner, so it has to work from wherever the
 * refused attempt left the page.
 */
interface Way {
  /** What the customer gets, in all. */
  amount: number;
  /** Without it, the shop owes Alice $13 on order 1, which was paid, and a stranger owes as much on order 2. */
  orders?: (backend: TestCompany) => Promise<unknown>;
  /** Done by the owner before the others have their turn. */
  begin?: (page: Page) => Promise<void>;
  /** Goes as far as the buttons of the methods, or as the refusal. */
  open: (page: Page, backend: TestCompany) => Promise<void>;
  /** Of the lists. The pay page says the same for each method. */
  refusal?: string;
  /** The till goes on to ask how those pay who owe something. */
  othersPay?: boolean;
}

/**
 * Order 1 was paid with $19.50. Cut down to a total of $6.50 it leaves 6.50 - 19.50 = -13 due,
 * while its payment stays as it was. The stranger's four shirts at $6.50 come to more than that,
 * so the two orders together are not negative.
 */
async function oweAlice(backend: TestCompany): Promise<void> {
  const { TransactionId, TransactionDetails } = await addOrder(backend, { state: 'paid' });
  await backend.patch('Transactions', TransactionId, {
    TransactionDetails: TransactionDetails.map((line) => ({ ...line, Quantity: 1 })),
    Calc_TotalCalculatedIncludingTax: 6.5,
    Calc_TotalDue: -13,
  });
  await addOrder(backend, { customer: 'Ben Carter', lines: [{ item: 'Shirt', quantity: 4 }] });
}

/**
 * The wait matters to the loop over the payment methods: `all()` takes the buttons that exist at
 * that moment and does not wait for the page.
 */
async function openPayPage(page: Page): Promise<void> {
  const till = new Till(page);
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
}

/**
 * Waiting for the negative total makes sure that the returned lines are in the cart before a
 * caller adds to it or changes the user.
 */
async function beginReturn(page: Page): Promise<void> {
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  await dialog.choose('Refund / Return');
  await expect(new Till(page).cart.total).toContainText('-$19.50');
}

async function edit(page: Page, field: string, label: string, value: string): Promise<void> {
  await page.getByRole('button', { name: field }).click();
  await page.getByLabel(label, { exact: true }).fill(value);
  await new Shell(page).answer('Set');
}

/**
 * Takes one of `backend.users`. The page is not reloaded and the cart not emptied, which is what
 * lets a test hand a begun sale to somebody else.
 */
async function takeOver(page: Page, { pin }: { pin: string }): Promise<void> {
  const shell = new Shell(page);
  await shell.switchUser();
  await new PinPad(page).enter(pin);
  await shell.waitUntilOpen();
}

const paidOrder = (backend: TestCompany) => addOrder(backend, { state: 'paid' });
/**
 * The sale begun earlier is still in the cart, so going back there and on to the pay page is
 * enough for either user.
 */
const goToCart = (page: Page) => new Shell(page).visit('transact/cart').then(() => openPayPage(page));

const WAYS: Record<string, Way> = {
  'a negative weight': {
    amount: -96,
    // Replaces `oweAlice`, as this way needs no order. With the setting off, the weight is entered
    // afterwards through the item's quantity button.
    orders: (backend) => backend.patch('Items', 'Wash and fold', { AutoEditPopup: false }),
    async begin(page) {
      const { grid } = new Till(page);
      await grid.showLayout('Laundry');
      await grid.pick('Wash and fold');
      await edit(page, 'Quantity of Wash and fold', 'Weight', '-20');
    },
    open: goToCart,
  },
  'a discount of more than the price': {
    amount: -23.5,
    // Not the same as leaving it out: without `orders` the test falls back to `oweAlice`. The
    // shirt costs $6.50, so a discount of $30 makes the sale 6.50 - 30 = -23.50.
    orders: () => Promise.resolve(),
    async begin(page) {
      await new Till(page).grid.pick('Shirt');
      await page.getByRole('button', { name: 'Surcharge / Discount' }).click();
      await page.getByRole('radio', { name: 'Amount' }).click();
      await page.getByLabel('Amount', { exact: true }).fill('-30');
      await new Shell(page).answer('Apply');
    },
    open: goToCart,
  },
  'the edit of a paid order': {
    amount: -13,
    async open(page) {
      const dialog = new TransactionDialog(page);
      await dialog.open(ALICE);
      await dialog.choose('Edit');
      await openPayPage(page);
    },
  },
  "ticked orders, of which a stranger's comes to more": {
    amount: -13,
    // The sum of both orders is positive, so a check of the sum would let Alice's refund through.
    // The right has to be checked order by order: hers is skipped, and the till still asks how the
    // other one is paid.
    async open(page) {
      const history = new History(page);
      await history.open();
      await history.list.tick('1', '2');
      await history.list.batch('Mark paid');
    },
    refusal: 'Skipped 1 - you do not have permission to give money back.',
    othersPay: true,
  },
  "Select'n Action": {
    amount: -13,
    async open(page) {
      const panel = new SelectNActionPage(page);
      await panel.begin(/transactions paid/);
      // What customers usually pay with does not say how they get something back.
      await panel.step('Mark paid');
      await page.getByRole('combobox', { name: 'Select payment method' }).click();
      await page.getByRole('option', { name: 'Cash' }).click();
      await panel.step('Start action');
      await panel.scan('1');
    },
    refusal: '1 was not paid: you do not have permission to give money back.',
  },
  'a bulk invoice': {
    amount: -13,
    // Setting `orders` switches the default off, so `oweAlice` is called here. Both sales go on
    // one invoice, made out to the customer of the first. Refusing it leaves nothing else to pay,
    // hence no `othersPay`.
    async orders(backend) {
      await oweAlice(backend);
      const sales = await backend.sales<StoredSale>();
      const dates = { InvoiceDate: new Date(), DueDate: new Date() };
      // The ids travel as JSON text inside the body, not as an array.
      const TransactionIds = JSON.stringify(sales.map(({ TransactionId }) => TransactionId));
      await backend.call('POST', 'Invoices', { ContactId: sales[0].CustomerId, ...dates, TransactionIds });
    },
    async open(page) {
      await new Shell(page).visit('reports/invoices/list');
      await new ReportPage(page).button('Mark paid').click();
    },
    refusal: 'Skipped 1 - you do not have permission to give money back.',
  },
};

for (const [name, way] of Object.entries(WAYS)) {
  test(`${name}: money leaves the drawer only with the right to it, and under the right name`, async ({
    page,
    backend,
    signIn,
    shell,
    till,
  }) => {
    const { manager, owner } = backend.users;
    // The manager loses this one right and keeps the others, so a refusal can come from nothing
    // else.
    await backend.setPermissions('Manager', { [REFUND]: false });
    await (way.orders ?? oweAlice)(backend);
    // Gives amount and receiver of the negative payments. What a stranger pays in the same batch
    // is positive and drops out, so it does not disturb the comparison.
    const paidOut = async () => {
      const payments = (await backend.sales<{ Payments: { Amount: number; ReceivedByUserId: string }[] }>()).flatMap(
        ({ Payments }) => Payments,
      );
      return payments
        .filter(({ Amount }) => Amount < 0)
        .map(({ Amount, ReceivedByUserId }) => [Amount, ReceivedByUserId]);
    };
    await signIn();
    // Runs before the manager takes over, so the negative sale itself is the owner's work and the
    // refusal concerns the paying out.
    await way.begin?.(page);
    await takeOver(page, manager);
    await way.open(page, backend);
    if (way.refusal) {
      await expect(shell.toast(way.refusal)).toBeVisible();
      // The question about the remaining order would otherwise stay open over the page when the
      // user is switched.
      if (way.othersPay) await shell.answer('Cancel');
    } else {
      const methods = page.getByRole('group', { name: 'Payment methods' }).getByRole('button');
      // A refused press has to leave the till on the pay page, or the next button could not be
      // clicked.
      for (const method of await methods.all()) {
        await method.click();
        await expect(shell.toast(REFUSED)).toBeVisible();
      }
    }
    // An exact comparison with the empty list: a refusal on the screen does not count if a payment
    // was stored all the same.
    expect(await paidOut()).toEqual([]);

    await takeOver(page, owner);
    await way.open(page, backend);
    if (way.refusal) await shell.answer('Cash');
    else await till.pay.cash();
    // Polled, as the payment reaches the backend after the press. The one entry must bear the
    // owner's id, although the manager tried first.
    await expect.poll(paidOut).toEqual([[way.amount, owner.userId]]);
  });
}

// The returned order is worth $19.50. In the exchange the customer takes trousers for $12, which
// leaves -19.50 + 12 = -7.50.
for (const [name, amount, taken] of [
  ['a return', -19.5],
  ['an exchange', -7.5, 'Trousers'],
] as const) {
  test(`${name} is begun only with the right to refund, and can be paid out by the next user`, async ({
    page,
    backend,
    signIn,
    dialog,
    till,
  }) => {
    const { cashier, owner } = backend.users;
    await backend.setPermissions('Cashier', { [REFUND]: false });
    await paidOrder(backend);
    await signIn({ as: 'cashier' });
    await dialog.open(ALICE);
    expect(await dialog.offered()).not.toContain('Refund / Return');
    await dialog.close();
    await takeOver(page, owner);
    await beginReturn(page);
    if (taken) await till.grid.pick(taken);
    // The cashier still lacks the right. The payout works because the right is asked for when the
    // return begins, not when it is paid.
    await takeOver(page, cashier);
    await goToCart(page);
    await till.pay.cash();
    // The return is stored as a sale of its own after the original, so the last sale is the one to
    // look at.
    const payments = async () => (await backend.sales<StoredSale>()).at(-1)?.Payments;
    await expect.poll(payments).toMatchObject([{ Amount: amount, ReceivedByUserId: cashier.userId }]);
  });
}

test('a void gives money back only with its own right, and under the name of whoever voids', async ({
  page,
  backend,
  signIn,
  shell,
  dialog,
}) => {
  const { manager, cashier } = backend.users;
  await backend.setPermissions('Cashier', { [VOID]: false });
  const { TransactionId, Payments } = await paidOrder(backend);
  // The original payment is put under the cashier's name first. The manager's id on the counter
  // payment then proves that it was not copied from the original.
  await backend.patch('Transactions', TransactionId, {
    Payments: Payments.map((payment) => ({ ...payment, ReceivedByUserId: cashier.userId })),
  });
  await signIn({ as: 'cashier' });
  await dialog.open(ALICE);
  expect(await dialog.offered()).not.toContain('Void');
  await dialog.close();
  await takeOver(page, manager);
  await dialog.open(ALICE);
  await dialog.choose('Void');
  await shell.answer('Yes, void');
  await expect(shell.toast('Transaction voided')).toBeVisible();
  // The void leaves the paid order in first place and adds a second sale that holds the negative
  // payment.
  const [, counter] = await backend.sales<StoredSale>();
  expect(counter.Payments).toMatchObject([{ Amount: -19.5, ReceivedByUserId: manager.userId }]);
});
