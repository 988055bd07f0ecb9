/*
 * Checks how a customer from the queue becomes the customer of a sale, against a test backend.
 * Some tests call the choice of contact directly, the others press the button on the rendered
 * queue page. They share a check-in that differs from the stored contact, and a mocked choice
 * dialog that picks an answer by name or by its highlight. What matters throughout is which record
 * is changed, which is created and which sale stays in hand.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { newGuid } from '@core/utilities/guid';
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

/**
 * Checks in a copy of Alice's stored contact with another spelling of her name and a title that
 * her record lacks. The copy has no typed details, so the code under test falls back to its name,
 * phone and e-mail address.
 */
async function checkInAlice() {
  const room = await openWorkroom(ServiceQueueService);
  Object.assign(room.state.Company ?? {}, { CacheContacts: false });
  const row = await room.backend.record('Contacts', 'Alice Morgan');
  const as = (changes: object) => filled(TestBed.inject(ModelFactory).createContact(), { ...row, ...changes });
  const queued = as({ DisplayName: 'Alyce Morgan', Title: 'Dr' });
  await room.backend.call('POST', 'QueuedServiceRequests', { ContactJson: JSON.stringify(queued) });
  return { ...room, as, queued, questions: answerWith() };
}

/** By default with the highlighted answer. */
function answerWith(name?: string) {
  const dialogs = vi.spyOn(TestBed.inject(DialogProvider), 'showChoice');
  // The value of the answer is the function that gives the customer, as in the real dialog. When
  // nothing matches, the last answer is taken, which is the update where a known customer keeps
  // the same name.
  return dialogs.mockImplementation((_title, _text, answers) => {
    const answer = answers.find(({ Name, isLikely }) => (name ? Name === name : isLikely));
    return of((answer ?? answers.at(-1))?.Value);
  });
}

async function serve(): Promise<void> {
  await render(ServiceQueue);
  await page.getByRole('button', { name: 'New transaction' }).click();
}

it('takes nothing from the kiosk when the customer is not to be updated', async () => {
  const { queued } = await checkInAlice();
  answerWith('Yes, unchanged');
  const customer = await TestBed.inject(QueuedCustomer).choose(queued);
  // Neither the new spelling nor the title may leak from the queued copy into the customer served.
  expect([customer?.DisplayName, customer?.Title]).toEqual(['Alice Morgan', undefined]);
});

it('does not offer to save the customer to a role that may not', async () => {
  const { as, backend, queued, questions, setRole } = await checkInAlice();
  // Without these rights a single answer is left in each case, and a single answer is taken
  // without asking.
  setRole({ canEditContact: false, canCreateContact: false });
  const customers = TestBed.inject(QueuedCustomer);
  expect((await customers.choose(as({})))?.DisplayName).toBe('Alice Morgan');

  // Once the record is deleted the household is empty, so the customer is served under the name
  // from the check-in, unsaved.
  await backend.patch('Contacts', queued.ContactId, { IsDeleted: true });
  expect((await customers.choose(queued))?.DisplayName).toBe('Alyce Morgan');
  expect(questions).not.toHaveBeenCalled();
});

it('serves each of those who share a number as themselves, and leaves the others as they are', async () => {
  const { as, backend, questions } = await checkInAlice();
  // Reads the name back from the backend by the id of the customer served, so it shows which
  // record was used and what it now holds.
  const nameOf = async (typed: string) => {
    const customer = await TestBed.inject(QueuedCustomer).choose(
      as({ DisplayName: typed, typed: { DisplayName: typed } }),
    );
    return customer && (await backend.record('Contacts', customer.ContactId))['DisplayName'];
  };
  // Zoe gets an id of her own but shares Alice's phone number and e-mail address, so only the
  // typed name can tell them apart.
  await backend.call('POST', 'Contacts', { ...as({ DisplayName: 'Zoe Morgan' }), ContactId: newGuid(), Id: undefined });
  expect(await nameOf('Zoe Morgan')).toBe('Zoe Morgan');
  answerWith('New customer');
  // Max matches nobody in the household, so Alice is merely the first candidate, and a contact of
  // his own is created. The markup in his name must be stored as typed but escaped in the
  // question.
  expect(await nameOf('Max <b>Morgan</b>')).toBe('Max <b>Morgan</b>');
  const [title, text, answers] = questions.mock.lastCall ?? [];
  expect(title).toBe('Is this Alice Morgan?');
  expect(text).toContain('<li>Alice Morgan → Max &lt;b&gt;Morgan&lt;/b&gt;</li>');
  // No answer is highlighted for a name that is not known, so nobody renames Alice by habit.
  expect(answers?.map(({ Name, isLikely }) => [Name, isLikely])).toEqual([
    ['Yes, update', false],
    ['New customer', false],
    ['Yes, unchanged', false],
  ]);
  expect(await backend.record('Contacts', 'Alice Morgan')).toBeDefined();

  // The answer is still "New customer", so a separate record is created and Alice's stays, even
  // though the similar spelling now makes the update the highlighted answer.
  expect(await nameOf('Alyce Morgan')).toBe('Alyce Morgan');
  expect(questions.mock.lastCall?.[2].map(({ isLikely }) => isLikely)).toEqual([true, false, false]);
  expect(await backend.record('Contacts', 'Alice Morgan')).toBeDefined();
});

it('asks whether somebody with a new name and a new number is the one whom the kiosk has shown', async () => {
  const { as, backend, queued, questions } = await checkInAlice();
  const typed = { DisplayName: 'Alice Brown', Phone: '0400111222' };
  const Phones = JSON.stringify([{ Name: 'Mobile', Number: typed.Phone, EnableTextMessage: true }]);
  // The id, number and e-mail address lead to no stored contact, which leaves the id of the
  // contact shown at the kiosk as the only link to Alice.
  const stranger = { Id: undefined, Revision: undefined, ContactId: newGuid(), Email: '', Phones };
  const married = as({ ...stranger, DisplayName: typed.DisplayName, typed, shownContactId: queued.ContactId });
  answerWith('New customer');
  await TestBed.inject(QueuedCustomer).choose(married);
  expect(questions.mock.lastCall?.[0]).toBe('Is this Alice Morgan?');
  const created = await backend.record('Contacts', 'Alice Brown');
  // Both fields serve the check-in alone and must not end up in the saved contact.
  expect([created['typed'], created['shownContactId']]).toEqual([undefined, undefined]);

  // The contact just created shares its id with the queued one. Deleting it makes the next choice
  // pass over it and arrive at Alice again.
  await backend.patch('Contacts', 'Alice Brown', { DisplayName: 'Somebody', IsDeleted: true });
  answerWith('Yes, update');
  // The update must go to the record of the contact that was shown, under her old id, and not to
  // the id of the check-in.
  expect((await TestBed.inject(QueuedCustomer).choose(married))?.ContactId).toBe(queued.ContactId);
  expect(await backend.record('Contacts', queued.ContactId)).toMatchObject({ DisplayName: 'Alice Brown' });
});

it('starts no sale when the customer could not be saved', async () => {
  const { backend, state, toasts } = await checkInAlice();
  // The reply has status 200 with an error in its body, so the failure has to be recognised from
  // the content.
  await backend.fail({ path: 'Contacts', method: 'PUT', status: 200, body: { Error: 'Locked' } });
  await serve();
  await expect.poll(() => toasts).toEqual(['Locked']);
  // Neither the sale nor the service request may be set, or the customer would count as being
  // served.
  expect([state.currentTransaction, state.currentServiceRequest]).toEqual([undefined, undefined]);
});

it('keeps a sale that is the only record of a card charge, without asking', async () => {
  const { state, order, questions, toasts } = await checkInAlice();
  const charged = await order();
  state.putInHand({ currentTransaction: charged });
  // The getter is replaced to put the sale in that state without taking a card payment.
  vi.spyOn(charged, 'HasUnsavedCardPayment', 'get').mockReturnValue(true);
  await serve();
  // A single message appears and the charged sale stays in hand; no choice about the customer is
  // offered.
  expect(toasts).toHaveLength(1);
  expect(questions).not.toHaveBeenCalled();
  expect(state.currentTransaction).toBe(charged);
});

it('leaves the customer waiting when another sale replaces theirs', async () => {
  const { state, queued } = await checkInAlice();
  await serve();
  // The request must be in hand first, or the check after the next sale would pass without proving
  // anything.
  await expect.poll(() => state.currentServiceRequest?.Id).toBe(1);
  // A sale begun by another route must let go of the request, so that it is not tied to the wrong
  // sale.
  await TestBed.inject(CartOpener).newSaleFor(queued);
  expect(state.currentServiceRequest).toBeUndefined();
});

it('leaves alone the sale that was begun while the customer was being saved', async () => {
  const { backend, state, order } = await checkInAlice();
  // Holding the reply keeps the save open while the test leaves the page and begins another sale.
  await backend.hold({ path: 'Contacts', method: 'PUT' });
  const queue = await render(ServiceQueue);
  await page.getByRole('button', { name: 'New transaction' }).click();
  // The busy state shows that serving has begun, so the page is not destroyed too early.
  await expect.poll(() => state.IsBusy).toBe(true);
  queue.destroy();
  const begun = await order();
  state.putInHand({ currentTransaction: begun });
  await backend.release();
  // The late reply has to be dealt with before the check, since only then could it have replaced
  // the new sale.
  await expect.poll(() => state.IsBusy).toBe(false);
  await backend.calls();
  expect(state.currentTransaction).toBe(begun);
});
