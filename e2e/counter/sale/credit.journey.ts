/*
 * Follows a credit top-up from the cart to the paper and the ledger. A print template, an action
 * that names it and a register that lists the action are set up before signing in. The customer's
 * details are held back meanwhile, to show that a late reply does not undo the new balance.
 */
import { TriggerAction } from '@model/templates/trigger-action';
import { expect, test } from '../../desktop/fixtures';

test('credit is topped up and printed', async ({ page, backend, printer, signIn, shell, till }) => {
  const { PrintTemplateId } = await backend.add('PrintTemplates', {
    Name: 'Credit slip',
    PrinterInterface: 2,
    PrinterName: printer.address,
    Template: JSON.stringify([{ Text: '{DisplayName} has {InStoreCredits}' }]),
  });
  const { ActionId } = await backend.add('Actions', {
    Name: 'Print credit slip',
    TriggerAction: TriggerAction.IN_STORE_CREDIT_ADDED,
    Type: 1,
    RecipientId: PrintTemplateId,
  });
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify([ActionId]) });
  await signIn();
  // Must precede choosing the customer, whose details are then still awaited during the top-up.
  await backend.hold({ path: 'contacts/GetContactDetailsById' });
  await till.cart.chooseCustomer('Ben Carter');

  await till.cart.customerMenu('In-store credit: $25.00');
  await page.getByLabel('Credit amount').fill('20');
  await page.getByRole('combobox', { name: 'Reason' }).click();
  await page.getByRole('option', { name: 'Goodwill' }).click();
  await shell.answer('Apply credit');

  // Turns the printer's spaced hex into text: 42 65 6E becomes Ben. Latin-1 maps each byte to one
  // character, so control bytes do no harm.
  const printed = () => Buffer.from(printer.hexJobs().join('').replaceAll(' ', ''), 'hex').toString('latin1');
  // 25 + 20 = 45, with or without a dollar sign.
  await expect.poll(printed).toMatch(/Ben Carter has \$?45/);
  expect((await backend.ledgers('Ben Carter')).InStoreCredits).toContainEqual(
    expect.objectContaining({ Amount: 20, Notes: 'Goodwill' }),
  );

  // Listening starts before the release, or the reply could slip by unseen.
  const figures = page.waitForResponse((reply) => !!reply.request().postData()?.includes('GetContactDetailsById'));
  await backend.release();
  await figures;
  await till.cart.customer.click();
  await expect(page.getByRole('menuitem', { name: 'In-store credit: $45.00' }), 'late figures').toBeVisible();
});
