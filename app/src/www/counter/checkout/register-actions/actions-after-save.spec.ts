/*
 * Checks that the actions noted for a summary are carried out once after it is left, on the order
 * as the backend then holds it. Each test opens a summary for a saved order, changes the order or
 * the session behind its back, and then leaves. A note can be carried out by leaving the page or
 * by endLeftovers, so the tests run these side by side to show that the work is not done twice.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { ActionType } from '@model/templates/action-type';
import { TriggerAction } from '@model/templates/trigger-action';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { expect, it, vi } from 'vitest';
import { OpenSummaries } from '../summary/open-summaries';
import { ActionsAfterSave } from './actions-after-save';

/** The owner has sold Alice a shirt, and its work is to be marked as done. */
async function openSummary() {
  const { backend } = await signInTestSession({}, [WIDGET_PROVIDERS]);
  const row = await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
  const [saved, state] = [TestBed.inject(SavedTransactions), TestBed.inject(StateProvider)];
  const sale = saved.copyOf(row);
  const [action] = state.Store?.Actions ?? [];
  // Alters the action held in the session's store, so a single action that marks all work as done
  // is what the summary notes.
  Object.assign(action, { Type: ActionType.MARKALLDONE, TriggerAction: TriggerAction.ADD_NEW_TRANSACTION });
  const summaries = TestBed.inject(OpenSummaries);
  await summaries.open({ sale, actionIds: [action.ActionId], changeDue: 0 });

  return {
    backend,
    state,
    sale,
    summaries,
    run: vi.spyOn(TestBed.inject(ActionsProvider), 'processTransactionActions'),
    // Follows the same path as ChosenActions.runSelectedActions, but awaits the end, so that a
    // test can check the outcome straight afterwards. Without a note from close there is nothing
    // to end.
    leave: async () => {
      const note = await summaries.close();
      if (note) await TestBed.inject(ActionsAfterSave).end(note, sale);
    },
    // Reads the backend's record at each call, apart from the copy that the page holds.
    stored: async () => saved.copyOf(await backend.record('Transactions', sale.TransactionId)),
  };
}

it('marks the order as another till has left it, once, whoever enters a PIN meanwhile', async () => {
  const { backend, sale, summaries, run, leave, stored } = await openSummary();
  const order = await backend.record('Transactions', sale.TransactionId);
  // Written after the summary took its copy. Had the marking submitted that older copy, the note
  // would be lost.
  await backend.call('PUT', 'Transactions/1', { ...order, Notes: 'No starch' });
  await Promise.all([leave(), summaries.endLeftovers()]);
  expect(run).toHaveBeenCalledOnce();
  // IsDone is checked on the page's sale as well, because #mark refills it from the saved order.
  const { Notes, IsDone } = await stored();
  expect([Notes, IsDone, sale.IsDone]).toEqual(['No starch', true, true]);
});

it.each(['voided', 'deleted'])('does nothing for an order that another device has %s', async (what) => {
  const { backend, sale, run, leave } = await openSummary();
  const order = await backend.record('Transactions', sale.TransactionId);
  if (what === 'deleted') await backend.call('POST', 'Transactions/DeleteTransaction', order);
  else await backend.call('PUT', 'Transactions/1', { ...order, TransactionStatuses: [{ Status: Status.VOIDED }] });
  // In both cases the order no longer stands, so end drops the note before it reaches the
  // provider.
  await leave();
  expect(run).not.toHaveBeenCalled();
});

it('leaves to the next user what the end of the log-in has cut off, and does it once, for whoever sold', async () => {
  const { backend, state, summaries, leave, stored } = await openSummary();
  const { Store: store } = state;
  // Without a store #isOpen is false, so end lets go of the note with its action still listed, and
  // endLeftovers can find it later.
  state.Store = undefined;
  await leave();
  expect((await stored()).IsDone).toBe(false);

  state.Store = store;
  // The manager is now at the till, so crediting the current user would show up in the last check.
  state.currentStoreUser = store?.StoreUsers.find(({ UserId }) => UserId === backend.users.manager.userId);
  await Promise.all([summaries.endLeftovers(), summaries.endLeftovers()]);
  // Polls, as the test does not count on the marking being stored by the time endLeftovers
  // resolves.
  await vi.waitFor(async () => expect((await stored()).IsDone).toBe(true), { timeout: 5000 });
  const { Processes } = (await stored()).TransactionDetails[0];
  // An array must match in length too, so a second run that added another entry would fail here.
  // The owner is named because the note carries the seller's id.
  expect(Processes).toMatchObject([{ ProcessedByUserId: backend.users.owner.userId }]);
});
