/*
 * Renders the list of subscribers and checks what it shows and what an edit does to the stored
 * row. The first test looks at the text of two rows. The second takes a schedule through the edit
 * dialog while the test back-end moves on, then compares records and sales.
 */
import { fillAll } from '@model/entity';
import { openCounter } from '@www/counter/sale/testing/counter';
import { render } from '@www/testing/render';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { SubscriptionsList } from './subscriptions-list';

it("leaves out the amount of another store's subscriber", async () => {
  const { factory, state, sale, add } = await openCounter();
  add('Shirt');
  // Both rows share one template and one interval, so a difference in their text can come only
  // from the store.
  const rows = [state.Store?.StoreId, 'other'].map((StoreId) => ({
    StoreId,
    SubscriberId: StoreId,
    Days: 7,
    TransactionCopy: JSON.stringify(sale),
  }));
  await render(SubscriptionsList, { subscribers: fillAll(factory.createSubscriber, rows) });

  const terms = page.getByText(/Every 7 days/).elements();
  expect(terms.map(({ textContent }) => textContent.split('|')[0].trim())).toEqual([
    '$6.50 - Every 7 days',
    'Every 7 days',
  ]);
});

it('edits a schedule that is billed meanwhile, without billing that period again', async () => {
  const { backend, factory, state, sale, contact, add } = await openCounter();
  add('Shirt');
  // The schedule is due at once, so that billing has something to do while the list is open.
  const due = new Date().toISOString();
  const Customer = await contact('Alice Morgan');
  await backend.call('POST', 'Subscribers', {
    SubscriberId: crypto.randomUUID(),
    ContactId: Customer.ContactId,
    Name: 'Weekly',
    Days: 7,
    IsActive: true,
    StoreId: state.Store?.StoreId,
    IsRecurringTransaction: true,
    TransactionCopy: JSON.stringify(sale),
    StartDate: due,
    DueDateTime: due,
    NextDueDateTime: due,
  });
  const rows = await backend.records('Subscribers');
  const subscribers = fillAll(
    factory.createSubscriber,
    rows.map((row) => ({ ...row, Customer })),
  );
  await render(SubscriptionsList, { subscribers });
  // The list already has its rows at this point, so the edit below starts from the due dates as
  // they were before.
  await backend.advance(0);

  await page.getByRole('button', { name: 'Edit' }).click();
  await page.getByLabelText(/ name$/).fill('Weekly shirt');
  await page.getByRole('button', { name: 'Done' }).click();
  await expect.element(page.getByText('Weekly shirt')).toBeVisible();
  // The customer's name must survive the save, although the reply that replaces the row does not
  // bring it.
  await expect.element(page.getByText(/Alice Morgan/)).toBeVisible();
  await backend.advance(0);
  expect(await backend.records('Subscribers')).toMatchObject([{ Name: 'Weekly shirt' }]);
  // A single sale after the second advance shows that the edit did not put the old due date back.
  expect(await backend.sales()).toHaveLength(1);
});
