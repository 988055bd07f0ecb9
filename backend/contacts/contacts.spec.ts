/*
 * Exercises contacts through the HTTP client of a test backend: revisions and repeats, stale and
 * offline edits, search, merging, and the figures summed from sales. Each test opens its own
 * backend, looks up sample contacts by display name, and changes them either directly through the
 * company helper or through the routes. Several tests send the same request twice, because a
 * device may do so when an answer was lost.
 */
import { toQuery } from '@core/http/backend-call';
import { TransactionType } from '@core/state/transaction-type';
import { describe, expect, it } from 'vitest';
import type { Fields } from '../storage/fields';
import type { OrderRequest } from '../testing/controls-types';
import { useBackend } from '../testing/test-backend';
import type { Contact } from './contacts';

const { open } = useBackend();

interface Page {
  Collection: Contact[];
  Revision: number;
}

/**
 * Sorted, so the tests check who is found and not in which order.
 */
const namesOf = (contacts: Contact[]) => contacts.map((contact) => contact.DisplayName).sort();

describe('contacts', () => {
  it('take one revision for each change, and none for a repeat', async () => {
    const { client } = await open();
    // Revisions are compared with this start, since the sample contacts have already used some.
    const start = (await client.get<Page>('Contacts/GetAll?revision=-1')).Revision;
    // TotalPoints and PhoneNums are among the fields a body may not set: the points come back as 0
    // and PhoneNums is not stored.
    const sent = { ContactId: crypto.randomUUID(), DisplayName: 'Zed', TotalPoints: 900, PhoneNums: ['1'] };
    const created = await client.post<Contact>('Contacts', sent);
    expect(created).toMatchObject({ Revision: start + 1, TotalPoints: 0 });
    expect(created).not.toHaveProperty('PhoneNums');
    // An equal answer includes an equal Revision, so the repeat has not used one up.
    expect(await client.post('Contacts', sent)).toEqual(created);

    const credit = { InStoreCreditId: crypto.randomUUID(), ContactId: sent.ContactId, Amount: 10.1 };
    // Both posts carry the same InStoreCreditId and must count once, which the credit of 10.1
    // below confirms; booked twice it would be 20.2.
    expect(await client.post('InStoreCredits', credit)).toEqual(await client.post('InStoreCredits', credit));
    await client.post('Contacts/AdjustLoyaltyPoints', { ContactId: sent.ContactId, Delta: 7 });

    // The three revisions are the creation, the credit and the points. The contact is listed once,
    // in its latest form, however often it changed.
    expect(await client.get(`Contacts/GetAll?revision=${start}`)).toMatchObject({
      Revision: start + 3,
      Collection: [{ DisplayName: 'Zed', InStoreCredits: 10.1, TotalPoints: 7 }],
    });
    // Skipping the one changed contact leaves an empty page, but the revision still tells the
    // device how far the company has got.
    expect(await client.get(`Contacts/GetAll?revision=${start}&pageSize=1&skip=1`)).toEqual({
      Collection: [],
      Revision: start + 3,
    });
  });

  it('answer a stale edit with the current row, but take one from the offline queue', async () => {
    const { company, client } = await open();
    const alice = await company.record<Contact>('Contacts', 'Alice Morgan');
    // The revision is sent negative and still counts as current, because the route compares its
    // absolute value.
    const edit = { ...alice, Revision: -alice.Revision, Notes: 'first' };
    // The 1 in the path plays no part; the contact is found by the ContactId in the body.
    const saved = await client.put('Contacts/1', edit);

    // The edit now carries an older revision than the stored row, but it is known as a repeat and
    // so is not refused.
    expect(await client.put('Contacts/1', edit)).toEqual(saved);
    // Different notes on the same old revision are a new edit and therefore stale. Revision 0
    // marks the refusal, and the stored row comes with it.
    expect(await client.put('Contacts/1', { ...edit, Notes: 'second' })).toEqual({ Revision: 0, Collection: saved });
    // The same kind of outdated edit is accepted here, because this route does not compare
    // revisions.
    expect(await client.post('Contacts/UpdateMulti?revision=-1', [{ ...edit, Notes: 'offline' }])).toMatchObject({
      Collection: [{ Notes: 'offline' }],
    });
    // The very first edit arrives once more. It is still recognised as a repeat, so the offline
    // notes stay.
    expect(await client.post('Contacts/UpdateMulti?revision=-1', [edit])).toMatchObject({
      Collection: [{ Notes: 'offline' }],
    });
  });

  it('are found by prefix in any case, unless deleted', async () => {
    const { company, client } = await open({ stores: 2 });
    await company.patch('Contacts', 'Priya Patel', { IsDeleted: true });
    const hotel = await company.record<Contact>('Contacts', 'Seaview Hotel');
    // Stored as an ISO day, but searched below the way the store writes it, day first.
    await company.patch('Contacts', 'Daniel Okafor', { ExtraData: `[{"Key":"Wedding","Value":"2026-03-04"}]` });
    // Searches with searchTerm match the start of a term, while phone and email lookups need the
    // whole of it: 0491 finds somebody in the first and nobody in the second. The %25 arrives as a
    // plain percent sign and must not act as a wildcard.
    const cases = {
      'FindContacts?searchTerm=MOR&limit=5&storeId=': ['Alice Morgan'],
      'FindContacts?searchTerm=04915701&limit=5': ['Ben Carter', 'Daniel Okafor'],
      'FindContacts?searchTerm=0491&limit=1': ['Alice Morgan'],
      'FindContacts?searchTerm=likes': ['Ben Carter'],
      'FindContacts?searchTerm=%25': [],
      'FindContacts?searchTerm=04/03/20': ['Daniel Okafor'],
      [`FindContacts?searchTerm=ali&storeId=${company.storeIds[1]}`]: [],
      'FindContactsByPhone?phone=0491570006': ['Alice Morgan'],
      'FindContactsByPhone?phone=0491': [],
      'FindContactsByEmail?email=BEN.carter@example.com': ['Ben Carter'],
      'GetAllContactGroups?storeId=': ['Seaview Hotel'],
      [`GetContactGroupContacts?storeId=&contactId=${hotel.ContactId}`]: ['Daniel Okafor', 'Seaview Hotel'],
    };
    // The query is passed along as the message, so a failure names its case.
    for (const [query, names] of Object.entries(cases))
      expect(namesOf(await client.get(`Contacts/${query}`)), query).toEqual(names);

    expect(await client.get('Contacts/FindContactsBySearchableId?searchableId=c1002')).toMatchObject({
      DisplayName: 'Ben Carter',
    });
    // Deletion hides a contact from search, but devices still have to receive the row to learn of
    // it.
    expect(namesOf((await client.get<Page>('Contacts/GetAll?revision=-1')).Collection)).toContain('Priya Patel');
  });

  it('are found by all that either had after a merge, which may arrive twice', async () => {
    const { company, client } = await open();
    const find = (name: string) => company.record<Contact>('Contacts', name);
    // Alice is left without phones and searchable id, so that whatever she has of these afterwards
    // came from Ben.
    await company.patch('Contacts', 'Alice Morgan', { Phones: '[]', SearchableId: '', Notes: 'Likes starch' });
    await company.patch('Contacts', 'Ben Carter', { Email: 'ben@home.example', IsDeleted: true, Notes: 'Has a dog' });
    const [alice, ben] = await Promise.all(['Alice Morgan', 'Ben Carter'].map(find));

    const ids = { primaryContactId: alice.ContactId, secondaryContactId: ben.ContactId };
    // The second round must give the same result. The points are the telling part: they would grow
    // again if Ben had kept his.
    for (let time = 1; time <= 2; time++) {
      await client.get(`Contacts/Merge?${toQuery(ids)}`);
      expect(await find('Alice Morgan')).toMatchObject({
        DisplayName: 'Alice Morgan',
        SearchableId: 'C1002',
        Notes: 'Likes starch\nHas a dog',
        Email: `${String(alice['Email'])}, ben@home.example`,
        TotalPoints: alice.TotalPoints + ben.TotalPoints,
      });
    }
    // Ben's number and his second address now lead to Alice alone, which shows that her search
    // terms were rewritten by the merge.
    for (const query of ['ByPhone?phone=0491570156', 'ByEmail?email=ben@home.example'])
      expect(namesOf(await client.get(`Contacts/FindContacts${query}`)), query).toEqual(['Alice Morgan']);
    // The id moved instead of being copied, so one scan cannot stand for two contacts.
    expect(await find('Ben Carter')).toMatchObject({ SearchableId: '' });
  });

  it('hand their group members and their saved cards on in a merge', async () => {
    const { company, client } = await open({ cardMethods: true });
    const find = (name: string) => company.record<Contact>('Contacts', name);
    const { PaymentMethodId } = await company.record<{ PaymentMethodId: string }>('PaymentMethods', 'Stripe');
    const [hotel, club] = await Promise.all(['Seaview Hotel', 'Priya Patel'].map(find));
    // Both become members of the contact about to be merged away, and one of them is the contact
    // it is merged into.
    for (const member of ['Alice Morgan', 'Seaview Hotel'])
      await company.patch('Contacts', member, { ContactGroupId: club.ContactId });

    const account = { connectedAccountId: 'acct_demo', paymentMethodId: PaymentMethodId };
    const payment = { ...account, amount: 1300, transactionId: '', description: '', contactId: club.ContactId };
    // Paying with saveCard set gives the club a stored card for the merge to hand on.
    const { ClientSecret } = await client.post<{ ClientSecret: string }>(
      `StripePayment/GetIntent?${toQuery({ ...payment, invoiceId: '', saveCard: true })}`,
    );
    const card = { number: '4242424242424242', month: 3, year: 2031 };
    await client.post('CardSimulator/ConfirmIntent', { clientSecret: ClientSecret, card });

    const ids = { primaryContactId: hotel.ContactId, secondaryContactId: club.ContactId };
    await client.get(`Contacts/Merge?${toQuery(ids)}`);
    // An ordinary member follows into the surviving group, while the survivor itself ends up in no
    // group, as it cannot be its own member.
    expect((await find('Alice Morgan'))['ContactGroupId']).toBe(hotel.ContactId);
    const { ContactGroupId, PaymentTokens } = await find('Seaview Hotel');
    expect(ContactGroupId).toBeNull();
    // PaymentTokens is a JSON text. Its Stripe entry is the customer id under which the card must
    // now be listed.
    const { Stripe: stripeCustomerId } = JSON.parse(PaymentTokens as string) as { Stripe: string };
    expect(
      await client.post(`StripePayment/GetAllCards?${toQuery({ connectedAccountId: 'acct_demo', stripeCustomerId })}`),
    ).toMatchObject({ data: [{ card: { last4: '4242' } }] });
  });

  it('spend, owe and are served as whom they were merged into, at a till that still has the old customer', async () => {
    const { company, client } = await open();
    const find = (name: string) => company.record<Contact>('Contacts', name);
    const [alice, ben, priya] = await Promise.all(['Alice Morgan', 'Ben Carter', 'Priya Patel'].map(find));
    // Without a revision the PUT skips the staleness check, so the older copy read above can be
    // sent again.
    const change = async (stored: Contact, IsDeleted: boolean) =>
      client.put('Contacts/1', { ...stored, Revision: undefined, IsDeleted });
    // Two merges in a row, Ben into Alice and Alice into Priya, so Ben's id has to be followed
    // over two steps. Each is deleted first, because a merge is only remembered for a deleted
    // contact.
    for (const [from, to] of [
      [ben, alice],
      [alice, priya],
    ]) {
      await change(from, true);
      await client.get(
        `Contacts/Merge?${toQuery({ primaryContactId: to.ContactId, secondaryContactId: from.ContactId })}`,
      );
    }

    const { ContactId } = ben;
    await client.post('InStoreCredits', { InStoreCreditId: crypto.randomUUID(), ContactId, Amount: -5 });
    // The sale names Ben both by id and as a whole record, as a till with old data would.
    const sell = () =>
      client.post('Transactions', { TransactionId: crypto.randomUUID(), CustomerId: ContactId, Customer: ben });
    expect(await sell()).toMatchObject({ CustomerId: priya.ContactId });
    expect(await find('Priya Patel')).toMatchObject({ InStoreCredits: 20 });
    await client.post('QueuedServiceRequests', { ContactJson: JSON.stringify(ben) });
    const [{ ContactJson }] = await client.get<{ ContactJson: string }[]>('QueuedServiceRequests/GetRequests');
    expect(JSON.parse(ContactJson)).toMatchObject({ ContactId: priya.ContactId });

    // Saving Ben as not deleted removes the memory of his merge, so his next sale stays his own.
    await change(ben, false);
    expect(await sell()).toMatchObject({ CustomerId: ContactId });
  });

  it('are new until the shop has agreed to an order of theirs, also to one on account', async () => {
    const { company, client } = await open();
    const { ContactId } = await company.record<Contact>('Contacts', 'Alice Morgan');
    // Each call adds another order for Alice and then reads the date, so the second check sees
    // both bookings.
    const firstDate = async (order: Partial<OrderRequest>) => {
      await company.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }], ...order });
      return (await client.get<Fields>(`contacts/GetContactDetailsById/${ContactId}`))['FirstTransactionDate'];
    };
    const type = TransactionType.Booking;
    // Even a paid booking does not count while it is unconfirmed.
    expect(await firstDate({ type, confirmed: false, state: 'paid' })).toBeNull();
    const at = '2026-01-05T01:00:00.000Z';
    expect(await firstDate({ type, at })).toBe(at);
  });

  it('are summed up from their sales, without parked, quoted and voided ones', async () => {
    const { company, client } = await open();
    for (const state of ['partPaid', 'collected', 'parked', 'quote', 'voided'] as const) {
      await company.addOrder({
        customer: 'Alice Morgan',
        lines: [{ item: 'Trousers', quantity: 2 }],
        discount: 'Staff 25%',
        state,
      });
    }
    const { ContactId } = await company.record<Contact>('Contacts', 'Alice Morgan');
    const label = await company.record<{ SurchargeDiscountLabelId: string }>('SurchargeDiscountLabels', 'Staff 25%');

    // Only the part-paid and the collected order count, at 18 each: 36 in total, with the discount
    // used twice. The 9 owed and the 2 uncollected trousers belong to the part-paid one.
    expect(await client.get(`contacts/GetContactDetailsById/${ContactId}`)).toMatchObject({
      Count: 2,
      TotalIncludingTax: 36,
      OutstandingBalance: 9,
      UnpaidCount: 1,
      UncollectedItems: 2,
      UsedSurchargeDiscountLabelCounts: { [label.SurchargeDiscountLabelId]: 2 },
    });
  });
});
