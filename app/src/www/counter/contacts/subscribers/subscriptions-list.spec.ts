import { fillAll } from '@model/entity';
import { openCounter } from '@www/counter/sale/testing/counter';
import { render } from '@www/testing/render';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { SubscriptionsList } from './subscriptions-list';

it("leaves out the amount of another store's subscriber", async () => {
  const { factory, state, sale, add } = await openCounter();
  add('Shirt');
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
