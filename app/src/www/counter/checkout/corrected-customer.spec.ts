import { TransactionType } from '@core/state/transaction-type';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { expect, it } from 'vitest';
import { openRandomCounter } from './testing/random-sales';

it("an order that was the wrong customer's leaves their group, and stays with one that was linked", async () => {
  const counter = await openRandomCounter();
  const { backend, inHand, service, state } = counter;
  const guest = await counter.customer("their group's 10% off each item", 'Daniel Okafor');
  const alice = await counter.customer('nothing');
  const linked = state.contactGroups.find(({ ContactId }) => ContactId !== guest.ContactGroupId);
  const groupOf = async (id: string) => (await backend.record('Transactions', id))['CustomerGroupContactId'];

  const ways = {
    Edit: () => counter.close(Status.ONACCOUNT),
    Duplicate: () => counter.close(Status.ONACCOUNT),
    Continue: () => counter.close(Status.PARKED),
    Convert: () => {
      service.setTransactionType(TransactionType.Quote);
      return counter.close(Status.ONACCOUNT);
    },
  };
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
    Object.assign(inHand(), { Customer: before, CustomerGroupContactId: group });
    await counter.choose(alice);
    await counter.choose(ben);
    expect(inHand().CustomerGroupContactId).toBe(after);
  }
});
