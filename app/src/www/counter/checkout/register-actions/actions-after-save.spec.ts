import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { ActionType } from '@model/templates/action-type';
import { TriggerAction } from '@model/templates/trigger-action';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { expect, it, vi } from 'vitest';
import { ActionsAfterSave } from './actions-after-save';

async function openSummary() {
  const { backend } = await signInTestSession({}, [WIDGET_PROVIDERS]);
  const row = await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
  const id = String(row['TransactionId']);
  const saved = TestBed.inject(SavedTransactions);
  const [action] = TestBed.inject(StateProvider).Store?.Actions ?? [];
  Object.assign(action, { Type: ActionType.MARKALLDONE, TriggerAction: TriggerAction.ADD_NEW_TRANSACTION });
  return {
    backend,
    action,
    sale: saved.copyOf(row),
    stored: async () => saved.copyOf(await backend.record('Transactions', id)),
  };
}

it('marks the order as another till has left it', async () => {
  const { backend, action, sale, stored } = await openSummary();
  await backend.call('PUT', 'Transactions/1', {
    ...(await backend.record('Transactions', sale.TransactionId)),
    Notes: 'No starch',
  });
  TestBed.inject(ActionsAfterSave).start(sale, [action.ActionId]);
  await vi.waitFor(() => expect(sale.IsDone).toBe(true), { timeout: 5000 });
  const { Notes, IsDone } = await stored();
  expect([Notes, IsDone]).toEqual(['No starch', true]);
});
