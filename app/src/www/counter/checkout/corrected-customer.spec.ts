/*
 * Drives the counter through saving, reopening and closing orders again, and checks which group is
 * stored with them as CustomerGroupContactId. A group can come from the chosen customer or from a
 * link made on the sale, and the two fare differently when the customer changes. The tests swap
 * the customer, let the customer join a group after the order was made, and start from sales that
 * do not tell where their group came from.
 */
import { TestBed } from '@angular/core/testing';
import type { EditAction } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { WorkRecorder } from '@www/counter/saved-transaction/actions/work-recorder';
import { expect, it } from 'vitest';
import { openRandomCounter } from './testing/random-sales';

it("an order that was the wrong customer's leaves their group, and stays with one that was linked", async () => {
  const counter = await openRandomCounter();
  const { backend, inHand, service, state } = counter;
  const guest = await counter.customer("their group's 10% off each item", 'Daniel Okafor');
  const alice = await counter.customer('nothing');
  // Has to differ from the guest's own group, or a kept link could not be told from a group left
  // behind.
  const linked = state.contactGroups.find(({ ContactId }) => ContactId !== guest.ContactGroupId);
  const groupOf = async (id: string) => (await backend.record('Transactions', id))['CustomerGroupContactId'];

  // Keyed by the action that later reopens the sale; the function first saves it in a state to
  // suit, such as parked for Continue.
  const ways = {
    Edit: () => counter.close(Status.ONACCOUNT),
    Duplicate: () => counter.close(Status.ONACCOUNT),
    Continue: () => counter.close(Status.PARKED),
    Convert: () => {
      service.setTransactionType(TransactionType.Quote);
      return counter.close(Status.ONACCOUNT);
    },
  };
  // In both passes the guest's own group is what the first save stores; the link shows only once
  // the guest is replaced, and without a link null remains.
  for (const group of [undefined, linked]) {
    for (const [way, save] of Object.entries(ways)) {
      await counter.begin();
      await counter.choose(guest);
      await counter.ring('coat');
      if (group) service.foundBySearchableId(group);
      const first = await save();
      expect(await groupOf(first)).toBe(guest.ContactGroupId);

      await counter.open(way as keyof typeof ways, first);
      await counter.choose(alice);
      expect(inHand().CustomerGroupContactId, way).toBe(group?.ContactId ?? null);
      expect(await groupOf(await counter.close(Status.ONACCOUNT)), way).toBe(group?.ContactId ?? null);
    }
  }
}, 120_000);

type Counter = Awaited<ReturnType<typeof openRandomCounter>>;
type Step = (counter: Counter, transactionId: string) => Promise<unknown>;

const putOnAccount: Step = ({ close }) => close(Status.ONACCOUNT);
const reopen =
  (action: EditAction, change?: (counter: Counter) => unknown): Step =>
  async (counter, id) => {
    await counter.open(action, id);
    await change?.(counter);
    await counter.close(Status.ONACCOUNT);
  };

/**
 * `begin` stores the order before its customer joins the group, by default on account, and `then`
 * acts on it afterwards. `isTheirs` marks the cases where the order is expected to take the group;
 * in the others it must stay without one.
 */
const AFTERWARDS: Record<string, { begin?: Step; then: Step; isTheirs?: boolean }> = {
  'is marked done': {
    then: async ({ read }, id) =>
      TestBed.inject(WorkRecorder).processAll(await read(id), {
        percentOrLabel: 100,
        notes: '',
        doneByUser: undefined,
      }),
  },
  'is edited': { then: reopen('Edit') },
  'is opened to be paid': { then: reopen('Pay') },
  'comes back': {
    begin: ({ close }) => close(Status.PAID),
    // Closing the return does not wait until its original is marked, so this polls for that second
    // save before the sales are compared.
    then: async ({ openReturn, close, read }, id) => {
      await openReturn(id);
      await close(Status.PAID);
      await expect.poll(async () => (await read(id)).IsReturned).toBe(true);
    },
  },
  'was parked, and is continued': {
    begin: ({ service }) => service.parkTransaction(false),
    then: reopen('Continue'),
    isTheirs: true,
  },
  'was a quote, and is converted': {
    begin: (counter, id) => {
      counter.service.setTransactionType(TransactionType.Quote);
      return putOnAccount(counter, id);
    },
    then: reopen('Convert'),
    isTheirs: true,
  },
  "was somebody else's by mistake": {
    begin: async (counter, id) => {
      await counter.choose(await counter.customer('nothing', 'Ben Carter'));
      return putOnAccount(counter, id);
    },
    then: reopen('Edit', async ({ choose, contact }) => choose(await contact('Alice Morgan'))),
    isTheirs: true,
  },
};

it.each(Object.entries(AFTERWARDS))(
  'its customer has joined a group by the time that an order %s',
  async (_, { begin = putOnAccount, then, isTheirs }) => {
    const counter = await openRandomCounter();
    await counter.choose(await counter.customer('nothing'));
    await counter.ring('coat');
    const { TransactionId } = counter.inHand();
    await begin(counter, TransactionId);

    const { ContactGroupId } = await counter.customer("their group's 10% off each item");
    await then(counter, TransactionId);
    // A return is stored as a sale of its own, so the group is compared on all stored sales, a
    // missing id counting as null.
    const sales = await counter.backend.sales<{ CustomerGroupContactId?: string }>();
    const group = isTheirs ? ContactGroupId : null;
    expect(sales.map((sale) => sale.CustomerGroupContactId ?? null)).toEqual(sales.map(() => group));
  },
);

it('an older order does not tell a link: without a customer it is one, and else the group was theirs', async () => {
  const counter = await openRandomCounter();
  const { inHand, state } = counter;
  const alice = await counter.customer('nothing');
  const ben = await counter.customer('nothing', 'Ben Carter');
  const [{ ContactId: group }] = state.contactGroups;
  for (const [before, after] of [
    [ben, null],
    [null, group],
  ]) {
    await counter.begin();
    // Written straight onto the sale, so only the customer field hints at where the group came
    // from. With a customer it counts as theirs and is gone after the two choices; with null it
    // counts as a link and outlasts both.
    Object.assign(inHand(), { Customer: before, CustomerGroupContactId: group });
    await counter.choose(alice);
    await counter.choose(ben);
    expect(inHand().CustomerGroupContactId).toBe(after);
  }
});
