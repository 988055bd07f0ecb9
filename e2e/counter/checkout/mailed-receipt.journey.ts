/*
 * Finishes sales on account and checks the messages that go out with them. The back-end's records
 * are patched first and the till is then worked as a cashier would. One test follows a receipt
 * from its template through the toast to the outbox; the other makes an email and a text fail at
 * once and looks for both reasons.
 */
import { TriggerAction } from '@model/templates/trigger-action';
import { expect, test } from '../../fixtures';
import { orderShirts } from '../contacts/fixtures';
import { ringUp } from './sales';

test.use({ company: { automaticActions: true } });

test('a receipt goes to both addresses of a customer, with all that they owe by now @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const hotel = 'christopher.papadopoulos@northernbeaches.example.com';
  const Template = '{FirstName} owes {OutstandingBalance} on {UnpaidCount} orders';
  await backend.patch('EmailTemplates', 'Receipt', { Template });
  await backend.patch('Contacts', 'Alice Morgan', { Email: `alice@example.com, ${hotel}` });
  await orderShirts(backend, 'Alice Morgan', 2);
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Shirt'], 'Alice Morgan');
  await till.pay.onAccount();
  await till.summary.finish();
  const toast = shell.toast(`Email sent to alice@example.com, ${hotel}`);
  await expect(toast).toBeVisible();
  await page.setViewportSize({ width: 375, height: 740 });
  // Ratio 1 asks for the whole toast, long address included, on a phone's width.
  await expect(toast).toBeInViewport({ ratio: 1 });
  // A shirt is $6.50, so the two ordered before and the one rung up now come to 3 × 6.50 = 19.50
  // on 2 orders.
  expect((await backend.outbox()).emails).toMatchObject([
    { Recipient: `alice@example.com,${hotel}`, Copy: 'Alice owes $19.50 on 2 orders' },
  ]);
});

test('whoever finishes a sale sees each message that could not be sent', async ({ backend, signIn, shell, till }) => {
  await backend.patch('Actions', 'Text when ready', {
    TriggerAction: TriggerAction.ADD_NEW_TRANSACTION,
    Confirmation: false,
  });
  await backend.patch('Contacts', 'Alice Morgan', { Email: 'alice', Phones: '[{"Number":"0299990000"}]' });
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Shirt'], 'Alice Morgan');
  await till.pay.onAccount();
  await till.summary.finish();
  // The s flag lets the dot cross line breaks, so one toast must hold both reasons, the email
  // first.
  const refusals = shell.toast(/Customer has an invalid email.*Customer does not have a valid phone/s);
  await expect(refusals).toBeVisible();
});
