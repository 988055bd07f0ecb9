/*
 * Checks item editing through the backend's routes, with one company that has two stores. Each
 * test opens its own company through openTwoStores, changes items as one store and reads them back
 * as either. Two tests also read the company's realtime document, to see what its tills were told.
 */
import { describe, expect, it } from 'vitest';
import { clientOf, useBackend } from '../testing/test-backend';
import type { Item } from './items';

const { open, context } = useBackend();

async function openTwoStores() {
  const { company, client } = await open({ stores: 2 });
  const other = clientOf(company.host, await company.token({ StoreId: company.storeIds[1] }));
  const named = async (name: string, from = client) =>
    (await from.get<{ Items: Item[] }>('Items')).Items.filter(({ Name }) => Name === name);
  return { company, client, other, named };
}

describe('editing items', () => {
  it("copies a family into another store, with that store's own tax and category", async () => {
    const { company, client, other, named } = await openTwoStores();
    // The family has three items; the middle one is left out to see that the copied parent does
    // not keep its id.
    const [dress, , beaded] = await named('Dress');
    const itemAndVariants = [dress, beaded].map((item) => ({ ...item, Name: 'Gown' }));
    // Empty, because the answer holds copies for the caller's store only, and that is not among
    // the targets.
    expect(await client.post('Items/DuplicateItems', { storeIds: [company.storeIds[1]], itemAndVariants })).toEqual([]);

    const [parent, variant] = await named('Gown', other);
    const [{ Taxes, CategoryId }] = await named('Dress', other);
    // The list names the new variant alone. Taxes and category must be those that the second
    // store's own dress has.
    expect(parent).toMatchObject({ Variants: JSON.stringify([variant.ItemId]), Taxes, CategoryId });
    expect(variant).toMatchObject({ ParentItemId: parent.ItemId, RetailPrice: 38 });
    expect(await named('Gown')).toEqual([]);
  });

  it('gives a further store what it lacks to tax, sort and show the item, and tells its tills', async () => {
    const { company, client, other, named } = await openTwoStores();
    const second = company.storeIds[1];
    // Same name, different rates: a tax matched by name alone would be taken for the other.
    const [low, high] = [5, 7].map((Rate) => ({ Name: 'City', Rate, IsInclusive: false }));
    const taxIds: unknown[] = [];
    for (const tax of [low, high]) taxIds.push((await company.add('Taxes', tax))['TaxId']);
    const { CategoryId } = await company.add('Categories', { Name: 'Rugs' });
    const { ImageId } = await company.add('Images', { Name: 'rug', ImageData: '' });
    const { AttributeId } = await company.add('Attributes', { Name: 'Pile' });
    const belongings = { ImageId, Attributes: JSON.stringify([{ AttributeId, Value: 'Deep' }]) };
    const values = { CategoryId, Taxes: JSON.stringify(taxIds) };
    const rug = await client.post<Item>('Items', { Name: 'Rug', ...belongings, ...values });

    // The item reaches the store twice, first by a store record and then as a copy. Both need the
    // same belongings, which must not arrive double.
    await client.post('StoreItems', { ...values, ItemId: rug.ItemId, StoreId: second });
    const itemAndVariants = [{ ...rug, Name: 'Mat' }];
    await client.post('Items/DuplicateItems', { storeIds: [second], itemAndVariants });
    const [mat] = await named('Mat', other);
    const { realtime } = await context();
    expect(realtime.document(company.companyId)?.payload).toContain(mat.ItemId);

    const { Store } = await other.get<{ Store: Record<string, Item[]> }>('Stores');
    const { Images } = await other.get<Record<string, Item[]>>('Items?loadImages=true');
    for (const { Taxes, ...item } of [mat, ...(await named('Rug', other))]) {
      // Looks each tax id up among the second store's own, so an id known only to the first store
      // would give undefined and fail.
      const charged = (JSON.parse(Taxes) as string[]).map((id) => Store['Taxes'].find((tax) => tax['TaxId'] === id));
      expect(charged).toMatchObject([low, high]);
      expect(Store['Categories'].filter((own) => own.CategoryId === item.CategoryId)).toMatchObject([{ Name: 'Rugs' }]);
    }
    expect(Store['Taxes'].filter(({ Name }) => Name === 'City')).toHaveLength(2);
    expect(Images.filter((image) => image['ImageId'] === ImageId)).toHaveLength(1);
    expect(Store['Attributes'].filter((own) => own['AttributeId'] === AttributeId)).toHaveLength(1);
    // The office shows the other store's record in its own terms.
    const rows = await client.get<Item[]>(`items/GetItemAvailability?itemId=${rug.ItemId}`);
    expect(rows.map(({ Taxes }) => Taxes)).toEqual([values.Taxes, values.Taxes]);
  });

  it('deletes a family only from the stores that have not sold it', async () => {
    const { company, client, other, named } = await openTwoStores();
    await company.addOrder({ lines: [{ item: 'Dress Silk' }] });
    const [dress, silk] = await named('Dress');
    const family = `Items/DeleteWithVariants/${dress.ItemId}`;
    // Each of these would take the sold variant out of the first store, so each is refused and the
    // family stays whole.
    for (const path of [family, `${family}?storeId=${company.storeId}`, `Items/${silk.ItemId}`, 'items/deleteall/']) {
      expect(await client.delete(path), path).toBe(false);
    }
    expect(await client.delete(`${family}?storeId=${company.storeIds[1]}`)).toBe(true);
    expect(await named('Dress', other)).toEqual([]);
    expect(await other.delete('items/deleteall/')).toBe(true);
    expect(await named('Shirt', other)).toEqual([]);
    expect(await named('Dress')).toHaveLength(3);
  });

  it('announces each change as that of the store whose prices it carries', async () => {
    const { company, client, other, named } = await openTwoStores();
    const { realtime } = await context();
    const notice = () => (JSON.parse(realtime.document(company.companyId)?.payload ?? '[]') as Item[]).at(0);
    const [first, second] = company.storeIds;
    const [shirt] = await named('Shirt', other);
    const { ItemId } = shirt;

    // The answer carries the first store's id even though the second store saved it, so the
    // announcement has to set StoreId itself.
    expect(await other.put('Items/1', { ...shirt, StoreId: second, RetailPrice: 8 })).toMatchObject({ StoreId: first });
    expect(notice()).toMatchObject({ ItemId, Name: 'Shirt', StoreId: second, RetailPrice: 8 });
    expect(notice()).not.toHaveProperty('Stock');
    await client.put('StoreItems/1', { ItemId, StoreId: second, RetailPrice: 9 });
    expect(notice()).toMatchObject({ ItemId, StoreId: second, RetailPrice: 9 });
    await client.post('items/IncreasePrices?percentage=100&rounding=0&direction=true');
    // Twice the first store's 6.50; the 8 and 9 set above belong to the second. Nothing but the
    // price is sent with the ids, hence the exact match.
    expect(notice()).toEqual({ ItemId, StoreId: first, RetailPrice: 13 });
  });

  it("changes the caller's prices only, and writes no record into a foreign store", async () => {
    const { client, other, named } = await openTwoStores();
    await client.post('items/IncreasePrices?percentage=0&rounding=2&direction=true');
    const [[shirt], [elsewhere]] = [await named('Shirt'), await named('Shirt', other)];
    // With 0 percent only the rounding acts: 6.50 becomes 7 in the caller's store and stays in the
    // other.
    expect([shirt.RetailPrice, elsewhere.RetailPrice]).toEqual([7, 6.5]);

    // A second call of open gives another company, whose store is foreign to this client.
    const { storeId: StoreId } = (await open()).company;
    expect(await client.post('StoreItems', { ItemId: shirt.ItemId, StoreId })).toHaveProperty('Error');
    // Still one record for each of the two stores; the text undefined finds none.
    expect(await client.get(`items/GetItemAvailability?itemId=${shirt.ItemId}&parentItemId=undefined`)).toHaveLength(2);
  });
});
