/*
 * Drives the transaction routes through a test client and checks both the replies and what a sale
 * leaves behind: stock, store credit and loyalty points. Each test opens its own till with one
 * customer and two items, sends sales directly or as an offline push, and then reads the balances
 * again. The starting point behind the expected numbers is 25 in credit, 400 points and 40 lint
 * rollers. A standard sale moves these to 19.5, 405 and 38.
 */
import { describe, expect, it } from 'vitest';
import type { Item } from '../catalogue/items';
import type { Contact } from '../contacts/contacts';
import { EMPTY_GUID } from '../storage/fields';
import type { Row } from '../testing/controls-client';
import { useBackend } from '../testing/test-backend';
import type { StoredTransaction as Saved } from './transaction-schema';

const { open } = useBackend();

const LAST_WEEK = '2024-03-05T01:00:00.000Z';

/**
 * Builds the fixture that the tests take apart. Each call of sale makes a fresh TransactionId, so
 * a test that sends the same sale again has to keep the object rather than call sale twice. Fields
 * passed in are spread last and replace the defaults whole, arrays included.
 */
async function openTill() {
  const { company, client } = await open();
  const [roller, hem] = [
    await company.record<Item>('Items', 'Lint roller'),
    await company.record<Item>('Items', 'Hem trousers'),
  ];
  const ben = await company.record<Contact>('Contacts', 'Ben Carter');
  const lineOf = (item: Item, fields: Row) => ({
    Item: item,
    ItemId: item.ItemId,
    CategoryId: item.CategoryId,
    Quantity: 1,
    ...fields,
  });
  const goods = (fields: Row = {}) => lineOf(roller, fields);
  return {
    company,
    client,
    ben,
    goods,
    // SeparateSequence gives these lines their own order numbers, counted under the category of
    // the item, while goods lines count under EMPTY_GUID.
    alteration: (fields: Row = {}) => lineOf(hem, { SeparateSequence: true, ...fields }),
    /** Two lint rollers for Ben, who has 25 in credit and 400 points, half paid from his credit. */
    sale: (fields: Row = {}) => ({
      TransactionId: crypto.randomUUID(),
      Id: 0,
      Revision: 0,
      TransactionDateTime: LAST_WEEK,
      Customer: { ...ben, InStoreCredits: 19.5 },
      Calc_TotalCalculatedIncludingTax: 11,
      TransactionDetails: [goods({ Quantity: 2 })],
      TransactionStatuses: [{ Status: 50, StatusDateTime: LAST_WEEK }],
      Payments: [{ Id: 0, PaymentMethodId: 'credit', Amount: 5.5, PaymentDateTime: LAST_WEEK }],
      InStoreCredits: [{ ContactId: ben.ContactId, Amount: -5.5 }],
      LoyaltyPoints: [{ LoyaltyPointId: EMPTY_GUID, ContactId: ben.ContactId, Points: 5 }],
      ...fields,
    }),
    // A refused push has no Collection in its reply, so this resolves to undefined instead of
    // throwing.
    push: async (...rows: Row[]) =>
      (await client.post<{ Collection: Saved[] }>('Transactions/UpdateMulti?revision=-1', rows)).Collection,
    // Declared without a this, so that tests can destructure it. It fetches both records on each
    // call, because the copies held by the till date from before the sales.
    async balances(this: void) {
      const { InStoreCredits: credit, TotalPoints: points } = await company.record<Contact>('Contacts', 'Ben Carter');
      return { credit, points, stock: (await company.record<Item>('Items', 'Lint roller')).Stock };
    },
  };
}

const numbersOf = (transaction?: Saved) => transaction?.TransactionDetails.map((line) => line.Id);

describe('a saved sale', () => {
  it('moves stock, credit and points once, however it arrives again', async () => {
    const till = await openTill();
    // The three extra fields are ones that a client may send but that must not be stored; the
    // filter further down expects none of them in the reply.
    const sale = till.sale({ totalChangeDue: 3, SyncStatus: 'Modified', RemovedInStoreCredits: [{}] });
    const saved = await till.client.post<Saved>('Transactions', sale);

    expect(saved).toMatchObject({
      Id: 1,
      Revision: 1,
      StoreId: till.company.storeId,
      Calc_TotalDue: 5.5,
      Customer: { InStoreCredits: 19.5 },
      TransactionDetails: [{ Id: 1, StoreId: till.company.storeId, Item: { Stock: 38 } }],
      Payments: [{ Id: 1 }],
      LoyaltyPoints: [{ Points: 5, Applied: true, TransactionId: sale.TransactionId }],
    });
    expect(['totalChangeDue', 'SyncStatus', 'RemovedInStoreCredits'].filter((name) => name in saved)).toEqual([]);
    // The same sale now arrives by post, push and put. Had one of them been applied again, credit
    // would drop to 14 and stock to 36.
    expect(await till.client.post('Transactions', sale)).toEqual(saved);
    await till.push(sale);
    await till.client.put('Transactions/1', { ...saved, Revision: 2 });

    expect(await till.company.sales()).toMatchObject([{ Payments: [{ Id: 1 }], TransactionDetails: [{ Id: 1 }] }]);
    expect(await till.balances()).toEqual({ credit: 19.5, points: 405, stock: 38 });
  });

  it('is dated now, unless back-dated or made offline', async () => {
    const { client, sale, push } = await openTill();
    expect(await client.post('Transactions', sale())).not.toMatchObject({ TransactionDateTime: LAST_WEEK });
    expect(await client.post('Transactions?backDate=true', sale())).toMatchObject({ TransactionDateTime: LAST_WEEK });
    expect(await push(sale())).toMatchObject([{ TransactionDateTime: LAST_WEEK }]);
  });

  it('is numbered by sequence, past the numbers given offline', async () => {
    const { client, sale, goods, alteration, push } = await openTill();
    // The pushed number 41 is kept and moves the counter on, so the next goods number given online
    // is 42.
    const [offline] = await push(sale({ TransactionDetails: [goods({ Id: 41, OfflinePrefix: '1.2' })] }));
    const online = await client.post<Saved>(
      'Transactions',
      sale({ TransactionDetails: [goods(), alteration(), goods()] }),
    );
    const edited = await client.put<Saved>('Transactions/1', {
      ...offline,
      TransactionDetails: [goods(), alteration()],
    });

    // Goods lines of one transaction share a number, hence 42 twice around the alteration, which
    // starts its own sequence at 1. The edit sends its goods line without an Id and still keeps
    // 41, while its added alteration takes the next number, 2.
    expect([offline, online, edited].map(numbersOf)).toEqual([[41], [42, 1, 42], [41, 2]]);
    expect(edited.TransactionDetails.map((line) => line.OfflinePrefix)).toEqual(['1.2', null]);
    // The reply leads with EMPTY_GUID although only the category was asked for.
    expect(await client.post('Transactions/GetMaxTransactionIds', [alteration().CategoryId])).toEqual([
      { Key: EMPTY_GUID, Value: 42 },
      { Key: alteration().CategoryId, Value: 2 },
    ]);
  });

  it('refuses a stale edit, but not a repeated one', async () => {
    const { client, sale, goods, balances } = await openTill();
    const saved = await client.post<Saved>('Transactions', sale());
    // A Revision other than 0 makes the put check for staleness. The edit raises the quantity from
    // 2 to 5, drops the payment and hands the 5.5 of credit back.
    const edit = {
      ...saved,
      Revision: -1,
      TransactionDetails: [goods({ Quantity: 5 })],
      Payments: [],
      InStoreCredits: [{ Amount: 5.5 }],
    };

    const edited = await client.put('Transactions/1', edit);
    expect(edited).toMatchObject({ Revision: 2, Payments: [], Calc_TotalDue: 11 });
    // An identical body counts as a repeat and gets the stored result. With only Notes changed it
    // is a new edit on an old revision, and the Revision of 0 in the reply signals the refusal.
    expect(await client.put('Transactions/1', edit)).toEqual(edited);
    expect(await client.put('Transactions/1', { ...edit, Notes: 'late' })).toMatchObject({ Revision: 0 });
    // Credit returns to 25 (19.5 + 5.5) and stock is 40 - 5 = 35. Points stay at 405, because the
    // edit carries the same loyalty row.
    expect(await balances()).toEqual({ credit: 25, points: 405, stock: 35 });
  });

  it('takes no stock while parked or quoted, and gets it back from the counter transaction of a void', async () => {
    const { client, sale, goods, balances } = await openTill();
    await client.post('Transactions', sale({ TransactionStatuses: [{ Status: 10 }, { Status: 100 }] }));
    await client.post('Transactions', sale({ TransactionType: 1 }));
    // Only this third sale takes stock, 40 - 2 = 38. Appending status 100 to it below gives
    // nothing back by itself; the two rollers return with the negative quantity of the counter
    // transaction.
    const saved = await client.post<Saved>('Transactions', sale());
    await client.put('Transactions/3', {
      ...saved,
      TransactionStatuses: [...saved.TransactionStatuses, { Status: 100 }],
    });
    expect(await balances()).toMatchObject({ stock: 38 });

    const counter = await client.post<Saved>('Transactions', {
      ...saved,
      TransactionId: crypto.randomUUID(),
      TransactionDetails: [goods({ Id: 3, Quantity: -2 })],
      Payments: saved.Payments.map((payment) => ({ ...payment, Amount: -5.5 })),
    });
    // The line keeps order number 3, which ties the counter transaction to its sale. The payment
    // was sent with the Id of the original payment but gets a new one, 4, after one payment for
    // each of the three sales.
    expect(counter).toMatchObject({ TransactionDetails: [{ Id: 3 }], Payments: [{ Id: 4 }] });
    expect(await balances()).toMatchObject({ stock: 40 });
  });
});

describe('a deletion', () => {
  const [unsold, sold] = [
    { credit: 25, points: 400, stock: 40 },
    { credit: 19.5, points: 405, stock: 38 },
  ];
  type Kind = 'sale' | 'voided' | 'void' | 'return';

  // Each row gives the title, the kinds stored in order, the kinds deleted in order, the balances
  // expected afterwards and the number of sales left. Deleting a void puts its sale back into
  // force, so the balances are those of a sold item. In the last row the lone void has already
  // moved 5.5 credit, -5 points and 2 rollers, and its deletion leaves them moved.
  it.each<[string, Kind[], Kind[], typeof sold, number]>([
    ['of a sale gives back stock, credit and points', ['sale'], ['sale'], unsold, 0],
    ['of a void undoes it', ['voided', 'void'], ['void'], sold, 1],
    ['of a voided sale takes its void along', ['voided', 'void'], ['voided'], unsold, 0],
    ['of both, one by one, gives back once', ['voided', 'void'], ['void', 'voided'], unsold, 0],
    ['of a return leaves the void of its sale', ['voided', 'void', 'return'], ['return'], unsold, 2],
    ['of a sale whose void was never stored gives back', ['voided'], ['voided'], unsold, 0],
    [
      'of a void whose sale is long gone moves nothing',
      ['void'],
      ['void'],
      { credit: 30.5, points: 395, stock: 42 },
      0,
    ],
  ])('%s', async (_, stored, deleted, balances, left) => {
    const { client, company, ben, goods, sale, ...till } = await openTill();
    const { ContactId } = ben;
    // The rows have different TransactionIds and are linked only by order number: the first goods
    // line stored gets number 1, and the void and the return both name Id 1.
    const rows: Record<Kind, Row> = {
      sale: sale(),
      voided: sale({ TransactionStatuses: [{ Status: 50 }, { Status: 100 }] }),
      void: sale({
        TransactionDetails: [goods({ Id: 1, Quantity: -2 })],
        TransactionStatuses: [{ Status: 100 }],
        Payments: [{ PaymentMethodId: 'credit', Amount: -5.5 }],
        InStoreCredits: [{ ContactId, Amount: 5.5 }],
        LoyaltyPoints: [{ ContactId, Points: -5 }],
      }),
      return: sale({
        TransactionDetails: [goods({ Id: 1, Quantity: -2 })],
        TransactionStatuses: [{ Status: 200 }],
        InStoreCredits: [],
        LoyaltyPoints: [],
      }),
    };
    // Posted one after another, since the sale has to be stored first to receive the number 1 that
    // the others refer to.
    for (const kind of stored) await client.post('Transactions', rows[kind]);

    // Each arrives twice.
    for (const kind of deleted.flatMap((name) => [name, name]))
      expect(await client.post('Transactions/DeleteTransaction', rows[kind])).toBe(true);
    // The second deletion of a kind also answers true, so these balances are what shows that it
    // moved nothing.
    expect(await till.balances()).toEqual(balances);
    expect(await company.sales()).toHaveLength(left);
  });
});

describe('a push of the offline queue', () => {
  it('is all or nothing, and brings new customers with it', async () => {
    const { company, sale, push } = await openTill();
    // TotalPoints already includes the 8 points of the sale that comes with it. The total must
    // therefore stay 8 and not become 16.
    const Customer = { ContactId: crypto.randomUUID(), DisplayName: 'Newcomer', TotalPoints: 8 };
    const first = sale({ Customer, InStoreCredits: [], LoyaltyPoints: [{ ContactId: Customer.ContactId, Points: 8 }] });

    // The second row is invalid, so the valid first row is not stored either. The same first row
    // is accepted afterwards when it is pushed alone.
    expect(await push(first, { TransactionId: '' })).toBeUndefined();
    expect(await company.sales()).toEqual([]);
    expect(await push(first)).toMatchObject([{ Customer: { DisplayName: 'Newcomer', TotalPoints: 8 } }]);
  });

  it('takes only what is new from a sale that was edited after its reply was lost', async () => {
    const { sale, push, balances } = await openTill();
    const first = sale();
    await push(first);
    // The second payment differs from the first only in its time, which is enough to count as new.
    // The first is recognised as the stored one although it arrives with Id 0 again.
    const Payments = [...first.Payments, { ...first.Payments[0], PaymentDateTime: '2024-03-06T01:00:00.000Z' }];
    const [saved] = await push({
      ...first,
      Payments,
      InStoreCredits: [...first.InStoreCredits, ...first.InStoreCredits],
    });

    expect(saved).toMatchObject({
      Calc_TotalDue: 0,
      Payments: [{ Id: 1 }, { Id: 2 }],
      TransactionStatuses: [{ Status: 50 }],
    });
    // Two more credit entries of -5.5 would give 8.5, but one of the two sent matches the entry
    // already stored, so credit is 25 - 11 = 14. Stock and points move once.
    expect(await balances()).toEqual({ credit: 14, points: 405, stock: 38 });
  });

  it('keeps a payment that another till took meanwhile', async () => {
    const { client, sale, push } = await openTill();
    const saved = await client.post<Saved>('Transactions', sale());
    await client.put('Transactions/1', {
      ...saved,
      Payments: [...saved.Payments, { PaymentMethodId: 'card', Amount: 5.5 }],
    });

    // The push knows nothing of the card payment, yet the amount due is 11 - 5.5 - 5.5 = 0. A
    // payment absent from a push is therefore not taken as deleted, while the new note is
    // accepted.
    expect(await push({ ...saved, Revision: -1, Notes: 'offline' })).toMatchObject([
      { Notes: 'offline', Calc_TotalDue: 0 },
    ]);
  });

  it("keeps another till's edit under a payment that was taken offline", async () => {
    const { client, sale, goods, push, balances } = await openTill();
    const saved = await client.post<Saved>('Transactions', sale());
    await client.put('Transactions/1', {
      ...saved,
      Notes: 'One more',
      Calc_TotalCalculatedIncludingTax: 16.5,
      TransactionDetails: [...saved.TransactionDetails, goods()],
      TransactionStatuses: [...saved.TransactionStatuses, { Status: 120 }],
    });

    // Sent from the state before the other till's edit, with the old revision negated. It brings a
    // collection, a status and a cash payment of its own.
    const [merged] = await push({
      ...saved,
      Revision: -saved.Revision,
      TransactionDetails: [{ ...saved.TransactionDetails[0], Collections: [{ Id: 1 }] }],
      TransactionStatuses: [...saved.TransactionStatuses, { Status: 70 }],
      Payments: [...saved.Payments, { PaymentMethodId: 'cash', Amount: 5.5 }],
    });
    // The other till's note, added line and total of 16.5 stand, and the cash payment is added:
    // 16.5 - 5.5 - 5.5 = 5.5 due. The collection lands on its own line, but the pushed status 70
    // is not taken over.
    expect(merged).toMatchObject({
      Notes: 'One more',
      Calc_TotalDue: 5.5,
      TransactionDetails: [{ Collections: [{ Id: 1 }] }, { Collections: [] }],
      TransactionStatuses: [{ Status: 50 }, { Status: 120 }],
    });
    expect(await balances()).toMatchObject({ stock: 37 });
  });

  it('keeps the work that another till recorded meanwhile, up to 100 percent of a unit', async () => {
    const { client, sale, alteration, push } = await openTill();
    const step = (PercentageProcessed: number) => ({ Id: 1, PercentageProcessed });
    const saved = await client.post<Saved>(
      'Transactions',
      sale({ TransactionDetails: [alteration({ Processes: [step(40)] })] }),
    );
    const [line] = saved.TransactionDetails;
    const withStep = (percent: number) => ({
      ...saved,
      TransactionDetails: [{ ...line, Processes: [...line.Processes, step(percent)] }],
    });
    await client.put('Transactions/1', withStep(40));

    const [merged] = await push({ ...withStep(30), Revision: -saved.Revision });
    // The steps of 40, 40 and 30 would add up to 110 percent of a single unit, so one of the 40s
    // is cut to 30 and the total ends at exactly 100.
    expect(merged.TransactionDetails[0].Processes).toMatchObject([step(40), step(30), step(30)]);
  });
});
