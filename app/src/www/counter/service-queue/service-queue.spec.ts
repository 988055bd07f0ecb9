import { TestBed } from '@angular/core/testing';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { render } from '@www/testing/render';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CartOpener } from '../saved-transaction/cart/cart-opener';
import { openWorkroom } from '../saved-transaction/testing/workroom';
import { QueuedCustomer } from './queued-customer';
import { ServiceQueue } from './service-queue';
import { ServiceQueueService } from './service-queue-service';

async function checkInAlice() {
  const room = await openWorkroom(ServiceQueueService);
  Object.assign(room.state.Company ?? {}, { CacheContacts: false });
  const row = await room.backend.record('Contacts', 'Alice Morgan');
  const queued = filled(TestBed.inject(ModelFactory).createContact(), { ...row, DisplayName: 'Ali', Title: 'Dr' });
  await room.backend.call('POST', 'QueuedServiceRequests', { ContactJson: JSON.stringify(queued) });
  return { ...room, queued };
}

async function serve(): Promise<void> {
  await render(ServiceQueue);
  await page.getByRole('button', { name: 'New transaction' }).click();
}

it('takes nothing from the kiosk when the customer is not to be updated', async () => {
  const { queued, questions } = await checkInAlice();
  questions.mockReturnValue(of(false));
  const customer = await TestBed.inject(QueuedCustomer).choose(queued);
  expect([customer?.DisplayName, customer?.Title]).toEqual(['Alice Morgan', undefined]);
});

it('does not offer to save the customer to a role that may not', async () => {
  const { backend, queued, questions, setRole } = await checkInAlice();
  setRole({ canEditContact: false, canCreateContact: false });
  const customers = TestBed.inject(QueuedCustomer);
  expect((await customers.choose(queued))?.DisplayName).toBe('Alice Morgan');

  await backend.patch('Contacts', queued.ContactId, { IsDeleted: true });
  expect((await customers.choose(queued))?.DisplayName).toBe('Ali');
  expect(questions).not.toHaveBeenCalled();
});

it('starts no sale when the customer could not be saved', async () => {
  const { backend, state, toasts } = await checkInAlice();
  await backend.fail({ path: 'Contacts', method: 'PUT', status: 200, body: { Error: 'Locked' } });
  await serve();
  await expect.poll(() => toasts).toEqual(['Locked']);
  expect([state.currentTransaction, state.currentServiceRequest]).toEqual([undefined, undefined]);
});

it('keeps a sale that is the only record of a card charge, without asking', async () => {
  const { state, order, questions, toasts } = await checkInAlice();
  const charged = await order();
  state.putInHand({ currentTransaction: charged });
  vi.spyOn(charged, 'HasUnsavedCardPayment', 'get').mockReturnValue(true);
  await serve();
  expect(toasts).toHaveLength(1);
  expect(questions).not.toHaveBeenCalled();
  expect(state.currentTransaction).toBe(charged);
});

it('leaves the customer waiting when another sale replaces theirs', async () => {
  const { state, queued } = await checkInAlice();
  await serve();
  await expect.poll(() => state.currentServiceRequest?.Id).toBe(1);
  await TestBed.inject(CartOpener).newSaleFor(queued);
  expect(state.currentServiceRequest).toBeUndefined();
});

it('leaves alone the sale that was begun while the customer was being saved', async () => {
  const { backend, state, order } = await checkInAlice();
  await backend.hold({ path: 'Contacts', method: 'PUT' });
  const queue = await render(ServiceQueue);
  await page.getByRole('button', { name: 'New transaction' }).click();
  await expect.poll(() => state.IsBusy).toBe(true);
  queue.destroy();
  const begun = await order();
  state.putInHand({ currentTransaction: begun });
  await backend.release();
  await expect.poll(() => state.IsBusy).toBe(false);
  await backend.calls();
  expect(state.currentTransaction).toBe(begun);
});
