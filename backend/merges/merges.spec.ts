/*
 * Tests merging through the API, with a company whose two stores hold records of the same names.
 * The cases cover repeats and refusals, order numbers that go on after a merge, a till that still
 * sends an old id, and item families with their attributes.
 */
import { randomUUID } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

/**
 * The singular gives the name of the id field, as in CategoryId, and in lower case the beginning
 * of the query's parameters.
 */
const NOUNS = { Attributes: 'Attribute', Categories: 'Category', Taxes: 'Tax', Images: 'Image', Items: 'Item' };
type Kind = keyof typeof NOUNS;

async function twoStores() {
  const { company, client } = await open({ stores: 2, twins: true });
  const second = company.storeIds[1];
  // The ids come in the order of the stores, so the first is the one that `merge` keeps.
  const idsOf = (kind: Kind, name: string) =>
    Promise.all(company.storeIds.map(async (id) => String((await company.record(kind, name, id))[`${NOUNS[kind]}Id`])));
  const merge = (kind: Kind, [kept, gone]: string[]) => {
    const noun = NOUNS[kind].toLowerCase();
    return client.post<boolean>(
      `${kind}/MergeSelected${kind}?${noun}1Id=${kept}&${noun}2Id=${gone}&store2Id=${second}`,
    );
  };
  return { company, client, second, idsOf, merge };
}

describe('merging', () => {
  it('answers a repeat with true, and refuses what would change an amount or is merged elsewhere', async () => {
    const { company, client, second, idsOf, merge } = await twoStores();
    const [kept, gone] = await idsOf('Taxes', 'GST');
    const add = async (IsInclusive: boolean) =>
      String((await company.add('Taxes', { Name: 'Other', Rate: 10, IsInclusive }))['TaxId']);
    // Refused while both taxes still exist, because they differ in a field that must be alike.
    expect(await merge('Taxes', [await add(false), gone])).toBe(false);
    // The second call starts after the first has ended, finds the record gone and answers from the
    // recorded merge.
    expect([await merge('Taxes', [kept, gone]), await merge('Taxes', [kept, gone])]).toEqual([true, true]);
    // The tax is gone by now, but it went into `kept` and not into this new one, so the answer is
    // false.
    expect(await merge('Taxes', [await add(true), gone])).toBe(false);

    const listed = await client.post<Row[]>('Taxes/GetByStoreIds', company.storeIds);
    expect(listed.filter(({ Name }) => Name === 'GST')).toHaveLength(1);
    // An array must match in length too, so store 2 sees the kept tax and no second one.
    expect(await company.records('Taxes', second)).toMatchObject([{ TaxId: kept }]);
    expect(await company.record('Items', 'Shirt', second)).toMatchObject({ Taxes: JSON.stringify([kept]) });
    // A second `open` makes another company, whose store must not be listed here.
    const stranger = (await open()).company.storeId;
    expect(await client.post('Taxes/GetByStoreIds', [company.storeId, stranger])).toHaveProperty('Error');
  });

  it("goes on with store 2's order numbers in a merged category", async () => {
    const { company, second, idsOf, merge } = await twoStores();
    const hem = async () => {
      const sale = await company.addOrder<{ TransactionDetails: Row[] }>({
        lines: [{ item: 'Hem dress' }],
        storeId: second,
      });
      return Number(sale.TransactionDetails[0]['Id']);
    };
    const last = await hem();
    await merge('Categories', await idsOf('Categories', 'Alterations'));
    // Store 2 goes on from its own last number, although the category that it now uses came from
    // store 1.
    expect(await hem()).toBe(last + 1);
  });

  it('numbers the sale of a till that was started before the merge in the merged sequence', async () => {
    const { company, client, idsOf } = await twoStores();
    const hem = () => company.addOrder<Row & { TransactionDetails: Row[] }>({ lines: [{ item: 'Hem dress' }] });
    const before = await hem();
    // The roles are swapped here: the category of the first store goes, and that of the second
    // stays. So store2Id must name the first store.
    const [own, kept] = await idsOf('Categories', 'Alterations');
    const query = `category1Id=${kept}&category2Id=${own}&store2Id=${company.storeId}`;
    expect(await client.post(`Categories/MergeSelectedCategories?${query}`)).toBe(true);
    const last = Number((await hem()).TransactionDetails[0]['Id']);

    // New ids and an Id of 0 make this a new sale, while its line still names the category that is
    // gone.
    const TransactionDetails = [{ ...before.TransactionDetails[0], Id: 0, TransactionDetailId: randomUUID() }];
    const sent = { ...before, Id: 0, Revision: 0, TransactionId: randomUUID(), TransactionDetails };
    expect(await client.post('Transactions', sent)).toMatchObject({
      TransactionDetails: [{ CategoryId: kept, Id: last + 1 }],
    });
  });

  it('keeps an item that is sold by weight apart from its namesake', async () => {
    const { company, merge } = await twoStores();
    // The index of the store serves as SoldBy, so the first item gets 0 and the second 1, which
    // `mergeItems` refuses to join.
    const ids = await Promise.all(
      company.storeIds.map(async (id, SoldBy) =>
        String((await company.add('Items', { Name: 'Wash', SoldBy }, id))['ItemId']),
      ),
    );
    expect(await merge('Items', ids)).toBe(false);
  });

  it('keeps a family whole in whatever order its members come, once their attributes are one', async () => {
    const { company, second, idsOf, merge } = await twoStores();
    const [heads, variants] = [
      await idsOf('Items', 'Leather jacket Smooth'),
      await idsOf('Items', 'Leather jacket Suede'),
    ];
    await company.addOrder({ lines: [{ item: 'Leather jacket Suede' }], storeId: second, state: 'paid' });
    // Refused because the kept variant does not know the attribute of the other store yet.
    expect(await merge('Items', variants)).toBe(false);
    await merge('Attributes', await idsOf('Attributes', 'Leather'));
    // A parent and a variant cannot become one.
    expect(await merge('Items', [heads[0], variants[1]])).toBe(false);
    // Merging the variants merges their parents as well, so the second call is a repeat and still
    // answers true.
    expect([await merge('Items', variants), await merge('Items', heads)]).toEqual([true, true]);

    expect((await company.records('Items', second)).filter(({ Name }) => Name === 'Leather jacket')).toMatchObject([
      { ItemId: heads[0], RetailPrice: 60, Variants: JSON.stringify([variants[0]]) },
      { ItemId: variants[0], RetailPrice: 75, ParentItemId: heads[0] },
    ]);
    expect((await company.record('Layouts', 'Dry cleaning', second))['Items']).toContain(heads[0]);
    // The sale was made in store 2 before the merge. Its line now names the kept variant, and its
    // amounts are unchanged.
    expect(await company.sales()).toMatchObject([
      { Calc_TotalCalculatedIncludingTax: 75, Calc_TotalDue: 0, TransactionDetails: [{ ItemId: variants[0] }] },
    ]);
  });
});
