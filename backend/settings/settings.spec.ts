/*
 * Tests the settings through their HTTP calls: how a record is found, cleaned and shared between
 * stores, when a deletion is refused, and what the store load contains and protects. The tests
 * open companies with ready-made records, and the expected numbers count on these, such as the two
 * price books that a company starts with. Where a test needs an order in a certain state,
 * `company` makes it directly.
 */
import { describe, expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { clientOf, useBackend } from '../testing/test-backend';
import type { StoredTransaction as Saved } from '../transactions/transaction-schema';

const { open } = useBackend();

/**
 * The load has two halves, each with its lists under the controllers' names.
 */
type StoreLoad = Record<'Store' | 'Company', Record<string, Row[]>>;

describe('settings records', () => {
  it('are found by their GUID, keep JSON text as it came and drop parsed twins', async () => {
    const { company, client } = await open();
    const created = await client.post('PriceBooks', {
      Name: 'Club',
      Items: '[ ]',
      PriceBookItems: [],
      SyncStatus: 'Sync',
      Colour: 'red',
    });
    // The number and the revision are wrong on purpose. Only the GUID may decide which record is
    // changed.
    const changed = await client.put('PriceBooks/1', { ...created, Id: 1, Revision: 0, Name: 'Club 2' });

    const { PriceBookId } = created;
    // Compares the whole record. Two price books exist already, so this one is number 3, and the
    // update takes its revision from 1 to 2 whatever the caller sent. The parsed twin and
    // `SyncStatus` are gone, the unknown `Colour` stays, and '[ ]' keeps its space, which shows
    // that the text wasn't parsed and written again.
    expect(changed).toEqual({
      PriceBookId,
      Id: 3,
      Revision: 2,
      StoreId: company.storeId,
      Name: 'Club 2',
      Items: '[ ]',
      Colour: 'red',
    });
    expect(await client.delete(`PriceBooks/${String(PriceBookId)}`)).toBe(true);
    expect(await company.records('PriceBooks')).toHaveLength(2);
  });

  it('load in other stores only when they carry the company', async () => {
    const { company, client } = await open({ stores: 2 });
    await client.post('PriceBooks', { Name: 'Here' });
    // The `CompanyId` is the only thing that sets this one apart from 'Here', which the second
    // store must not see.
    await client.post('PriceBooks', { Name: 'Everywhere', CompanyId: company.companyId });
    const northside = clientOf(company.host, await company.token({ StoreId: company.storeIds[1] }));

    const { Store } = await northside.get<StoreLoad>('Stores');
    expect(Store['PriceBooks']?.map((book) => book['Name'])).toEqual(['Corporate', 'Hospitality', 'Everywhere']);
  });

  it('are not deleted while in use', async () => {
    const { company, client } = await open({ automaticActions: true });
    // One paid order puts the tax, the cash method, the register and the label to use. Card has no
    // part in it, so it is the one that may go.
    await company.addOrder({ lines: [{ item: 'Shirt' }], state: 'paid', discount: 'Staff 25%' });
    const cases = [
      ['Taxes', 'TaxId', 'GST', false],
      ['PaymentMethods', 'PaymentMethodId', 'Cash', false],
      ['PaymentMethods', 'PaymentMethodId', 'Card', true],
      ['Registers', 'RegisterId', 'Front counter', false],
      ['Categories', 'CategoryId', 'Shop', false],
      ['SurchargeDiscountLabels', 'SurchargeDiscountLabelId', 'Staff 25%', false],
      ['Actions', 'ActionId', 'Email receipt', false],
    ] as const;
    for (const [controller, key, name, isDeleted] of cases) {
      const record = await company.record(controller, name);
      // The name is passed as the message, so a failure tells which case it was.
      expect(await client.delete(`${controller}/${String(record[key])}`), name).toBe(isDeleted);
    }
  });

  it('name the orders that a category numbers apart until these are paid and handed over', async () => {
    const { company, client } = await open();
    // The last value says whether the category may go. An unpaid order and one waiting to be
    // handed over hold it back; a collected order is finished, and a quote or a voided order
    // doesn't count.
    const cases = [
      ['Lint roller', 'unpaid', false],
      ['Shirt', 'ready', false],
      ['Shirt', 'collected', true],
      ['Shirt', 'quote', true],
      ['Shirt', 'voided', true],
    ] as const;
    for (const [item, state, isDeleted] of cases) {
      // A new category for each case, so that an earlier order can't hold back a later deletion.
      const { CategoryId } = await client.post('Categories', { Name: state, Prefix: 'R', SeparateSequence: true });
      const { TransactionId, TransactionDetails } = await company.addOrder<Saved>({ lines: [{ item }], state });
      const lines = TransactionDetails.map((line) => ({ ...line, CategoryId, SeparateSequence: true }));
      // Puts the category on the order's lines directly, because the ready-made items belong to
      // another one.
      await company.patch('Transactions', TransactionId, { TransactionDetails: lines });
      expect(await client.delete(`Categories/${String(CategoryId)}`), state).toBe(isDeleted);
    }
  });
});

describe('the store load', () => {
  it('comes with or without the items', async () => {
    // The setting is the company's own, so two companies show both ways side by side.
    const [without, withItems] = [await open(), await open({ itemsWithStore: true })];
    const shirt: unknown = expect.objectContaining({ Name: 'Shirt', RetailPrice: 6.5 });
    expect((await without.client.get<StoreLoad>('Stores')).Store['Items']).toEqual([]);
    expect((await without.client.get('Items?loadImages=true'))['Items']).toContainEqual(shirt);
    expect((await withItems.client.get<StoreLoad>('Stores')).Store['Items']).toContainEqual(shirt);
  });

  it('keeps its collections and the text balance when store and company are saved', async () => {
    const { company, client } = await open();
    // A caller may send the store back with the lists from its load. The empty `Taxes` must not
    // wipe the stored ones.
    await client.put('Stores/1', { StoreId: company.storeId, Name: 'Wharf', Taxes: [] });
    await client.put('Companies/1', { CompanyId: company.companyId, PrePaidTextMessageBalance: 9999, Roles: [] });
    // 161 characters are one more than fits a single text message, so two are charged. The balance
    // goes from 500 to 498, which also shows that the 9999 sent above was ignored.
    expect(await client.post('queuedtextmessages', { Recipient: '+61-491570006', Copy: 'x'.repeat(161) })).toEqual({
      prePaidMessageBalance: 498,
      messageLength: 2,
    });

    // `toMatchObject` checks the length of a list as well, so there must be exactly one tax and
    // three roles.
    expect(await client.get('Stores')).toMatchObject({
      Store: { Name: 'Wharf', Culture: 'en-AU', Taxes: [{ Name: 'GST' }] },
      Company: { PrePaidTextMessageBalance: 498, Roles: [{ Name: 'Owner' }, { Name: 'Manager' }, { Name: 'Cashier' }] },
    });
  });
});
