import { expect, test } from '../../fixtures';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { scan } from '../../scanner';
import { CEDAR_HANGER, LINT_ROLLER } from './shop';

test('codes that are scanned over a dialog press nothing there, and are looked up after it', async ({
  page,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await till.grid.tile('Suit').click();
  await till.grid.choice('2 piece').click();
  await till.grid.choice('Dry clean').focus();
  for (const code of [LINT_ROLLER, CEDAR_HANGER]) {
    await scan(page, code);
    await expect(shell.toast(`${code} was scanned.`)).toBeVisible();
  }
  await till.grid.choice('Press only').click();
  await expect(till.cart.lines).toHaveText([/Suit.*Press only/, /Lint roller/, /Cedar hanger/]);

  await page.setViewportSize({ width: 375, height: 740 });
  await scan(page, CEDAR_HANGER);
  await page.getByRole('button', { name: 'Show the cart' }).click();
  await expect(till.cart.lines.last()).toHaveText(/2\s*x Cedar hanger/);
});

test('the next order is scanned while one is open', async ({ page, backend, signIn, shell, history }) => {
  for (const item of ['Shirt', 'Skirt']) await backend.addOrder({ lines: [{ item }], state: 'ready' });
  await signIn();
  await history.open();
  await history.search('1');
  const order = new TransactionDialog(page);
  await expect(order.line('Shirt')).toBeVisible();
  await scan(page, '0002');
  await expect(shell.toast('0002 was scanned.')).toBeVisible();
  await order.close();
  await expect(order.line('Skirt')).toBeVisible();
});
