/*
 * Runs the subscriptions component against a test back-end while the current contact changes.
 * First a load fails after the switch to Ben, then Alice's reply is held until Ben's has been
 * shown. In both cases her "Weekly" schedule must stay out of his list.
 */
import { openCounter } from '@www/counter/sale/testing/counter';
import { render } from '@www/testing/render';
import { skipResendPauses } from '@www/testing/test-session';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ContactSubscriptions } from './contact-subscriptions';

it("never shows one customer's schedules to another", async () => {
  const { backend, state, sale, contact, add } = await openCounter();
  add('Shirt');
  const [alice, ben] = [await contact('Alice Morgan'), await contact('Ben Carter')];
  const schedule = { SubscriberId: crypto.randomUUID(), ContactId: alice.ContactId, Name: 'Weekly', Days: 7 };
  const template = { IsRecurringTransaction: true, TransactionCopy: JSON.stringify(sale) };
  await backend.call('POST', 'Subscribers', { ...schedule, ...template });
  state.putInHand({ currentContact: alice });
  await render(ContactSubscriptions, { recurring: true });
  await expect.element(page.getByText('Weekly')).toBeVisible();

  skipResendPauses();
  await backend.fail({ path: 'subscribers/ContactSubscriptions', status: 400 });
  const select = (next: typeof alice) => {
    // The contact is put in hand before it is announced, because the component reads the current
    // contact from the state when told.
    state.putInHand({ currentContact: next });
    state.contactSelected.next(next);
  };
  select(ben);
  await expect.element(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  // The failed load brings no rows, so this passes only if the old ones were dropped at the
  // switch.
  await expect.element(page.getByText('Weekly')).not.toBeInTheDocument();

  await backend.comeBack();
  // Only Alice's path is held, so Ben's later request can overtake hers.
  await backend.hold({ path: `subscribers/ContactSubscriptions/${alice.ContactId}` });
  select(alice);
  select(ben);
  await expect.element(page.getByRole('heading', { name: 'No recurring transactions yet.' })).toBeVisible();
  await backend.release();
  await backend.calls();
  // The same heading is checked again, now that Alice's late reply has been let go.
  await expect.element(page.getByRole('heading', { name: 'No recurring transactions yet.' })).toBeVisible();
});
