/*
 * Builds whole stores from raw records through `entityWorld` and checks what rebuilding, merging,
 * lookup, logging and saving leave behind. Nested lists and settings go in as JSON text, which the
 * store parses while it fills itself. Tests that need items share the `Items` rows below, and each
 * builds a store of its own from them.
 */
import { dayjs } from '@core/utilities/dates';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { entityWorld, json } from '../testing/entity-world';
import type { Store } from './store';

/**
 * Turns `{ colour: 'Red' }` into the text `[{"AttributeId":"colour","Value":"Red"}]`. An empty
 * value on a parent names an attribute that its variants fill in.
 */
const attributes = (values: Record<string, string>) =>
  json(Object.entries(values).map(([AttributeId, Value]) => ({ AttributeId, Value })));

/**
 * The order matters: `red` comes before its parent, so inheriting has to wait until every row is
 * merged. `own` differs from it by `OverrideDefaults`.
 */
const Items = [
  { ItemId: 'red', ParentItemId: 'shirt', SoldBy: 1, Attributes: attributes({ colour: 'Red' }) },
  {
    ItemId: 'shirt',
    Name: 'Shirt',
    Pieces: 2,
    ProgressTracking: true,
    Attributes: attributes({ size: '', colour: '' }),
  },
  { ItemId: 'own', ParentItemId: 'shirt', SoldBy: 1, OverrideDefaults: true },
];

describe('Store', () => {
  it('lets variants inherit, also those listed before their parent', () => {
    const { store } = entityWorld({ store: { Items } });
    // The parent decides which attributes there are. `red` gives no size, so that stays empty.
    const ItemAttributes = [
      { AttributeId: 'size', Value: '' },
      { AttributeId: 'colour', Value: 'Red' },
    ];
    expect(store.getItem('red')).toMatchObject({ Name: 'Shirt', SoldBy: 0, Pieces: 2, ItemAttributes });
    // `OverrideDefaults` keeps the variant's own `SoldBy` and `Pieces`, while the name and
    // `ProgressTracking` still come from the parent.
    expect(store.getItem('own')).toMatchObject({ Name: 'Shirt', SoldBy: 1, Pieces: 1, ProgressTracking: true });
  });

  it('resolves layouts, registers and settings', () => {
    const { store } = entityWorld({
      store: {
        Items,
        Layouts: [{ Items: json(['shirt', 'deleted', { ItemId: 'red', GroupName: 'Colours' }]) }],
        PaymentMethods: [{ PaymentMethodId: 'cash', Name: 'Cash' }],
        Registers: [
          { PaymentMethods: json([{ PaymentMethodId: 'deleted' }, { PaymentMethodId: 'cash', CashFloat: 50 }]) },
        ],
        PickupDeliverySettingsJson: json({ Users: ['driver'] }),
      },
    });
    // The id without an item is dropped. The second entry is `red`, named Shirt only because it
    // has inherited from its parent.
    expect(store.Layouts[0].ItemsCollection).toMatchObject([
      { ItemId: 'shirt', layoutGroup: '' },
      { Name: 'Shirt', layoutGroup: 'Colours' },
    ]);
    expect(store.Registers[0].RegisterPaymentMethods).toMatchObject([
      { CashFloat: 50, PaymentMethod: { Name: 'Cash' } },
    ]);
    // Neither 15 nor 1 is in the text: they are defaults, and a bare user id grows into a full
    // record.
    expect(store.PickupDeliverySettings).toMatchObject({
      Interval: 15,
      Users: [{ UserId: 'driver', Coverage: [], IntervalCapacity: 1 }],
    });
  });

  it('takes the week of its culture where a renewed record names no first day', () => {
    const { store } = entityWorld({ store: {} });
    store.updateWithoutCollections({ FirstDayOfWeek: null } as unknown as Store);
    // Computed from the active locale, since a fixed number would fail wherever the week starts on
    // another day.
    expect(store.FirstDayOfWeek).toBe(dayjs().startOf('week').day());
  });

  it('merges items in place, and skips one that cannot be read', () => {
    const { store, logged } = entityWorld({ store: { Items } });
    const shirt = store.getItem('shirt');
    // The broken `Taxes` text makes the first row throw before its item is put in the map. The
    // null `Image` must not hide the image that `ImageId` refers to.
    const rows = [
      { ItemId: 'bad', Taxes: '[{' },
      { ItemId: 'shirt', Name: 'Blouse', Taxes: '["gst"]', ImageId: 'i', Image: null },
      { ItemId: 'new' },
    ];
    store.updateItems({ Items: rows, Images: [{ ImageId: 'i' }] });

    expect(store.Items.map((item) => item.ItemId)).toEqual(['red', 'shirt', 'own', 'new']);
    // `shirt` was fetched before the update, so new values on it prove that the object was kept.
    // `red` follows the new name because variants inherit again after the merge.
    expect([shirt?.ItemTaxes, shirt?.Image?.ImageId, store.getItem('red')?.Name]).toEqual([['gst'], 'i', 'Blouse']);
    expect(logged()).toContain('Error when updating item with ID: bad');
  });

  it('keeps a newer price that it hears of while a list is on its way, and takes the stock from there', async () => {
    const { store } = entityWorld({ store: { Items: [{ ItemId: 'shirt', RetailPrice: 9, Revision: 5, Stock: 3 }] } });
    const late = { ItemId: 'shirt', RetailPrice: 7, Revision: 4, Stock: 2 };
    await store.takeItems([late], () => true);
    // Revision 4 is below 5, so only the stock is taken from the row.
    expect(store.getItem('shirt')).toMatchObject({ RetailPrice: 9, Revision: 5, Stock: 2 });
    // An equal revision does not count as overtaken, so the whole row is applied.
    await store.takeItems([{ ...late, Revision: 5 }], () => true);
    expect(store.getItem('shirt')).toMatchObject({ RetailPrice: 7 });
  });

  it('finds items after the list was changed in place', () => {
    const { store } = entityWorld({ store: { Items } });
    const [red, shirt] = [store.getItem('red'), store.getItem('shirt')];
    store.Items.shift();
    expect([store.getItem('red'), store.getItem('shirt')]).toEqual([undefined, shirt]);
    // This swaps `own` for `red` without changing the list's length, so an index that compares
    // lengths alone would miss it.
    if (red) store.Items[1] = red;
    expect([store.getItem('red'), store.getItem('own')]).toEqual([red, undefined]);
  });

  it('keeps credentials and PINs out of the log', () => {
    const { store, factory, logged } = entityWorld({
      store: {
        Name: 'Harbour',
        KioskSettingsJson: json({ exitPin: 'secret-exit' }),
        PaymentMethods: [{ Processor: json({ Key: 'p', Value: json([{ Key: 'key', Value: 'secret-key' }]) }) }],
        HttpRequestTemplates: [{ RequestHeaders: json([{ Key: 'X-Key', Value: 'secret-header' }]) }],
        StoreUsers: [{ Pin: 'secret-pin' }],
      },
    });
    factory.createStore().updateFrom(store);
    // Shows that the record and its users did reach the log; otherwise the next check would pass
    // on an empty one.
    expect(logged()).toMatch(/Harbour.*Adding user: /s);
    expect(logged()).not.toContain('secret');
  });

  it('saves no collection and keeps them all', () => {
    const { store, storage } = entityWorld({ store: { Items, Name: 'Harbour', Taxes: [{ TaxId: 'gst' }] } });
    const save = vi.spyOn(storage, 'saveOnline').mockReturnValue(of(null));
    store.submitChanges();

    const sent = save.mock.calls[0][1];
    expect(sent).toMatchObject({ StoreId: 'store', Name: 'Harbour' });
    // The presets are an array too, but belong to the settings and not to the collections that are
    // removed.
    expect(Object.keys(sent).filter((key) => Array.isArray(Reflect.get(sent, key)))).toEqual(['SelectNActionPresets']);
    // The collections are deleted from a copy, so the store in use still has its three items and
    // its tax.
    expect([store.Items.length, store.Taxes.length]).toEqual([3, 1]);
  });
});
