/*
 * Tests the item import from raw cells to the upload, with the HTTP calls replaced by mocks. The
 * session's store and the mocked backend deliberately disagree on stock, which shows whether a
 * result rests on the data held in the session or on a fresh look-up. The first group checks the
 * remarks, order and values of the preview. The second sends previewed models through
 * importRecords and checks what is uploaded, asked, reported and saved on parents. A test calls
 * setUp before it builds rows, and the models it sends must come from that same importer, which
 * remembers what it previewed.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { BackendCall } from '@core/http/backend-call';
import { NOT_REACHED } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Item } from '@model/catalogue/item';
import { entityWorld, json } from '@model/testing/entity-world';
import type { ImportCells } from '@shared/import-wizard/definition/import-definition';
import { forPreview, remarkOn } from '@shared/import-wizard/preview-rules';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { itemFields } from './item-fields';
import { ItemImport } from './item-import';

/**
 * Repeats one digit to make a readable id in the form of a UUID: id('1') starts with 11111111.
 */
const id = (digit: string) => `${digit.repeat(8)}-0000-4000-8000-000000000000`;
/**
 * SOAP is built from a letter so that toUpperCase really changes it, which lets tests show that
 * ids match in either case.
 */
const [SHIRT, SHIRT_M, SOAP, FOREIGN, NEW] = ['1', '2', 'a', '4', '5'].map(id);
/**
 * Attribute values are stored on an item as JSON text, so the fixture has to be in that form too.
 */
const sized = (Value: string) => json([{ AttributeId: 'size', Value }]);

/**
 * Shirt is the head of a family: it has size S itself and lists the M variant, so both sizes are
 * taken. The names "+ Soap, mild" and "=Shop" contain characters that an export rewrites. FOREIGN
 * and NEW are left out on purpose, as ids that this store does not know.
 */
const STORE = {
  Attributes: [
    { AttributeId: 'size', Name: 'Size' },
    { AttributeId: 'colour', Name: 'Colour' },
  ],
  Taxes: [
    { TaxId: 'gst', Name: 'GST' },
    { TaxId: 'city', Name: 'City, county' },
  ],
  Categories: [{ CategoryId: 'shop', Name: '=Shop' }],
  Items: [
    {
      ItemId: SHIRT,
      Id: 7,
      Name: 'Shirt',
      Attributes: sized('S'),
      Variants: json([SHIRT_M]),
      StockTracking: true,
      Stock: 5,
    },
    { ItemId: SHIRT_M, Id: 8, Name: 'Shirt', ParentItemId: SHIRT, Attributes: sized('M') },
    {
      ItemId: SOAP,
      Id: 9,
      Name: '+ Soap, mild',
      SKU: 'S1',
      Description: 'Bar',
      Taxes: json(['gst']),
      StockTracking: true,
      Stock: 5,
    },
  ],
};

function setUp() {
  const world = entityWorld({ store: STORE });
  // The backend says 2 in stock where the session has 5 for the shirt and the soap. Cape exists
  // only here, so it is found in the company but not in the store, while NEW is found nowhere.
  const stored: Partial<Item>[] = [
    ...STORE.Items.map((item) => ({ ...item, Stock: 2 })),
    { ItemId: FOREIGN, Name: 'Cape' },
  ];
  const http = TestBed.inject(HttpServiceProvider);
  // Answers a look-up with those stored items whose ids are in the request body. It reads the
  // stored array at the time of the call, so a test can change the stock between two look-ups.
  const lookUp = vi.spyOn(http, 'send').mockImplementation(({ body }: BackendCall) => {
    const reply = stored.filter(({ ItemId }) => (body as string[]).includes(ItemId ?? ''));
    return of({ kind: 'answered', reply: reply.map((item) => ({ ...item, CompanyId: 'company' })) });
  });
  // The reply has a revision but no collection, so the importer takes the items it sent as the
  // stored ones.
  const upload = vi.spyOn(http, 'updateMulti').mockReturnValue(of({ Revision: 1 }));
  // The class fills its fields with inject, which works only inside an injection context.
  const importer = TestBed.runInInjectionContext(() => new ItemImport());
  const preview = (rows: ImportCells[], order = ['size', 'colour']) => importer.buildRecords(rows, order);
  // Records without a model drop out, so an index in the result can differ from the index in the
  // preview.
  const items = async (rows: ImportCells[], order?: string[]) =>
    (await preview(rows, order)).flatMap(({ model }) => model ?? []);
  return {
    ...world,
    stored,
    lookUp,
    upload,
    preview,
    items,
    send: (models: Item[]) => importer.importRecords(models, vi.fn()),
  };
}

describe('the preview of an item file', () => {
  const cap = (cells: ImportCells) => ({ Name: 'Cap', ...cells });
  // The name is Shirt unless the cells replace it, so such a row joins the stored Shirt family by
  // name alone.
  const size = (value: string, cells: ImportCells = {}) => ({ Name: 'Shirt', 'Attr:size': value, ...cells });

  it.each<[ImportCells[], string, string]>([
    [
      [cap({ RetailPrice: '12,50', Disable: 'maybe' })],
      'error',
      '"12,50" is not a valid number for Retail price. "maybe" is not a valid value for Disabled (1/0) (use 1 or 0)',
    ],
    [
      [cap({ SoldBy: '4' })],
      'error',
      '"4" is not a valid value for Sold by (Quantity/Weight/Size/Time) (use Quantity, Weight, Size, Time)',
    ],
    [
      [cap({ SoldBy: 'WEIGHT' })],
      'error',
      'Unit text is required when Sold by (Quantity/Weight/Size/Time) is not Quantity.',
    ],
    [
      [cap({ AutoEditPopup: 'yes', AutoPopupAddOns: '1' })],
      'error',
      'Only one of Auto edit popup (1/0) and Auto popup add-ons (1/0) can be 1.',
    ],
    [
      [cap({ ParentItemId: FOREIGN })],
      'error',
      `Its parent item "Cape" belongs to another store of your company - include the parent item's row in this file to add variants to it.`,
    ],
    [[{ RetailPrice: '5' }], 'error', 'Blank required value: Name'],
    [[cap({ ParentItemId: SHIRT })], 'error', 'A variant of "Shirt" must have at least one attribute value.'],
    [[cap({ Pieces: 'x' }), cap({})], 'error', 'Its parent item row has an error and will not be imported.'],
    [[size('m')], 'error', 'An identical variant (same attribute values) already exists on "Shirt".'],
    // The head of the family is one of its members.
    [[size('s')], 'error', 'An identical variant (same attribute values) already exists on "Shirt".'],
    [
      [cap({ 'Attr:size': 'S' }), cap({ 'Attr:size': 's' })],
      'error',
      'Identical to another row in this file (same attribute values).',
    ],
    [[size('L'), size('l')], 'error', 'Identical to another row in this file (same attribute values).'],
    [
      [cap({ RetailPrice: '5' }), cap({ RetailPrice: '6' })],
      'warning',
      "Another row has the same name, and without an attribute value this variant of it can never be sold. Give the row a name of its own, or a value for one of your store's attributes.",
    ],
    [
      [cap({ ItemId: NEW, Tax1: 'VAT' })],
      'warning',
      'Item id not found in your company (exported from somewhere else?) - the row will be imported as a NEW item. Your store has no tax "VAT", so it is left out.',
    ],
    [[cap({ ItemId: '1' })], 'warning', 'Item id is not a valid id - the row will be imported as a NEW item.'],
    [
      [cap({ ParentItemId: NEW })],
      'warning',
      'Parent item id not found - same-named rows will be imported as ONE new item with variants.',
    ],
    [
      [cap({ SKU: 'S1' })],
      'warning',
      'Already one of your items (same name or SKU): + Soap, mild. Importing will create a second item.',
    ],
    [
      [{ ItemId: SOAP }, { ItemId: SOAP.toUpperCase(), Name: 'Soap, strong' }],
      'warning',
      'Repeated in this import file (same item as row 1). To add another item, leave its item id blank.',
    ],
    [
      [{ ItemId: FOREIGN }],
      'info',
      'Exists in another store of your company - importing links it to this store with the values from this row.',
    ],
    [
      [cap({ Tax1: 'VAT', Category: 'Rugs' })],
      'info',
      'Your store has no tax "VAT", so it is left out. Your store has no category "Rugs", so it is left out.',
    ],
    [[size('L')], 'info', 'New variant of your existing item "Shirt".'],
    [
      [size('L', { ItemId: NEW, ParentItemId: SHIRT, Name: 'Top' })],
      'info',
      "New variant. Uses the parent item's Name.",
    ],
    [
      [size('L', { ParentItemId: SHIRT, Pieces: '2' })],
      'info',
      "Uses the parent item's Pieces - set Override parent item settings (1/0) to 1 to use this row's own Sold by, Unit text, Pieces and popup.",
    ],
    [
      [cap({ OverrideDefaults: '1' })],
      'info',
      'Override parent item settings (1/0) applies to variants only - ignored on this row.',
    ],
    [
      [cap({ AutoPopupAddOns: '1', IsAddOn: '1' })],
      'info',
      'Auto popup add-ons (1/0) has no effect unless Allow add-ons (1/0) is 1 and Is add-on (1/0) is 0.',
    ],
  ])('remarks on the last of %j', async (rows, kind, text) => {
    // Only the last record is compared, so earlier rows in a case merely prepare it. Each case has
    // a fresh setUp, because the importer keeps state from one preview to the next.
    expect((await setUp().preview(rows)).map(remarkOn).at(-1)).toEqual({ kind, text });
  });

  it('puts the families first and the updates last, with the attributes in the chosen order', async () => {
    const rows = [
      { ItemId: SOAP.toUpperCase(), RetailPrice: '1200.50' },
      cap({ 'Attr:size': 'S', Stock: '3' }),
      { Name: 'Hat' },
      { Name: 'CAP', 'Attr:colour': 'Red' },
    ];
    // The soap row comes first in the file but last in the result, since it updates an item. The
    // two Cap rows come before Hat although Hat stands between them.
    const [head, variant, hat, soap] = await setUp().items(rows, ['colour', 'size']);
    // The chosen order is colour, then size, so the head with only size S reads as an empty colour
    // followed by S.
    expect([head, variant].map(({ ItemAttributes }) => ItemAttributes.map(({ Value }) => Value))).toEqual([
      ['', 'S'],
      ['Red', ''],
    ]);
    // "CAP" joins "Cap" in spite of its case and takes the head's spelling. Its own row says
    // nothing about stock, so the tracking comes from the head, whose row gives a stock of 3.
    expect(variant).toMatchObject({ Name: 'Cap', ParentItemId: head.ItemId, StockTracking: true, Id: 0 });
    expect(hat).toMatchObject({ Attributes: '[]', Taxes: '[]', UnitText: '' });
    // The row gives only a price, so the description and the tax stay as the store has them.
    expect(soap).toMatchObject({ ItemId: SOAP, Id: 1, RetailPrice: 1200.5, Description: 'Bar', ItemTaxes: ['gst'] });
  });

  it('gives the items of another company ids of their own, and their variants the new parent', async () => {
    // The second row names its parent in upper case, and the ids in the file must still lead it to
    // the first row.
    const [head, variant] = await setUp().items([
      { ItemId: NEW, Name: 'Cap' },
      { ItemId: id('6'), ParentItemId: NEW.toUpperCase(), Name: 'Cap', 'Attr:size': 'S' },
    ]);
    // Both ids are unknown here, so neither may be reused. The link between the two rows has to
    // survive the change of ids.
    expect([NEW, id('6')]).not.toContain(head.ItemId);
    expect([NEW, id('6')]).not.toContain(variant.ItemId);
    expect(variant.ParentItemId).toBe(head.ItemId);
  });

  it('knows the texts that the export rewrote', async () => {
    // The cells have an apostrophe before the leading sign and a spaced dash in place of the
    // comma. They must match the stored texts all the same, or the soap would be renamed. Tax1
    // matches nothing and is dropped, so City, county alone replaces the stored GST.
    const row = { ItemId: SOAP, Name: "'+ Soap -  mild", Category: "'=Shop", Tax1: 'Unknown', Tax2: 'City -  county' };
    expect(await setUp().items([row])).toMatchObject([{ Name: '+ Soap, mild', CategoryId: 'shop', Taxes: '["city"]' }]);
  });

  it('keeps the codes that a spreadsheet program has rewritten, and says so', async () => {
    const { store, preview } = setUp();
    // Items[2] is the soap. Its code 9312345678901, rounded to six figures, is written as
    // 9.31235E+12.
    Object.assign(store.Items[2], { SKU: '9312345678901' });
    const rows = [
      { ItemId: SOAP, SKU: '9.31235E+12', RetailPrice: '9' },
      { Name: 'Cap', SKU: '9.31235E+12' },
    ];
    // The new cap comes before the updated soap, although the file has them the other way round.
    const [cap, soap] = await preview(rows);
    expect(soap).toMatchObject({
      model: { SKU: '9312345678901', RetailPrice: 9 },
      cells: { SKU: '9312345678901' },
      infoReason: 'Keeps "9312345678901", which a spreadsheet program has written as "9.31235E+12".',
    });
    const fields = [{ key: 'SKU', label: 'SKU' }];
    // The soap can get its full code back from the store and stays ticked. Nothing tells which
    // digits the cap has lost, so its row starts unticked.
    expect([cap, soap].map((record) => forPreview(record, fields).selected)).toEqual([false, true]);
  });

  it("follows the brand's switches", async () => {
    const { state, store, items } = setUp();
    Object.assign(state, {
      enableProgressTracking: false,
      enableCollectionTracking: false,
      enableAddingSubItems: false,
    });
    // The stored soap has values in fields that the switches turn off, so the test shows that the
    // import clears them and does not merely hide the columns.
    Object.assign(store.Items[2], { ProgressTracking: true, TurnaroundTimeMinutes: 9, AllowAddSubitems: true });
    expect(itemFields([], state).filter(({ key }) => /Progress|Turnaround|Collection|Subitems/.test(key))).toEqual([]);
    expect(await items([{ ItemId: SOAP }])).toMatchObject([
      { ProgressTracking: false, TurnaroundTimeMinutes: 0, AllowAddSubitems: false },
    ]);
  });
});

describe('the upload of items', () => {
  it('makes one family of the variants whose parent was left unticked', async () => {
    const { items, send } = setUp();
    const variant = (value: string) => ({ Name: 'Cap', ParentItemId: '1', 'Attr:size': value });
    // The head is skipped here and not sent, as if the user had unticked its row in the preview.
    const [, first, second] = await items([{ Name: 'Cap', ItemId: '1' }, variant('M'), variant('L')]);
    await send([first, second]);
    // The first variant is promoted to head: it loses its parent and lists the second, which now
    // points to it. Otherwise both would refer to an item that was never uploaded.
    expect([first, second]).toMatchObject([
      { ParentItemId: null, Variants: json([second.ItemId]) },
      { ParentItemId: first.ItemId },
    ]);
  });

  it('sends nothing when the present stock cannot be had, and the present one also when it is sent again', async () => {
    const { items, send, lookUp, upload, store } = setUp();
    Object.assign(store.getItem(SOAP) ?? {}, { Stock: 5 });
    const models = await items([{ ItemId: SOAP }]);
    // Applies to one look-up only, so the later sends get the normal answer again.
    lookUp.mockReturnValueOnce(of(NOT_REACHED));
    await expect(send(models)).rejects.toThrow('Nothing is wrong with your file');
    expect(upload).not.toHaveBeenCalled();
    // The soap has an Id already, so a lost reply counts as unanswered without a look-up for new
    // items.
    upload.mockReturnValueOnce(of(null));
    await expect(send(models)).rejects.toThrow();
    await send(models);
    // The row gives no stock, so the backend's 2 has to be sent, not the 5 that the session held
    // when the file was read.
    expect(upload.mock.lastCall?.[2]).toMatchObject([{ Stock: 2 }]);
  });

  // The last number is the stock expected for the shirt, whose row says 5 while the backend starts
  // at 2.
  it.each([
    ['a price list', false, 1],
    ['a stocktake', true, 4],
  ])('asks before it sets another stock, and is right for %s while a till sells one more', async (_, isCount, left) => {
    const { items, send, upload, stored } = setUp();
    // One unit is sold while the question is open: the stock drops from 2 to 1 between the first
    // look-up and the second.
    const ask = vi.spyOn(TestBed.inject(DialogProvider), 'showChoice').mockImplementation(() => {
      for (const item of stored) item.Stock = 1;
      return of(isCount);
    });
    await send(await items([{ ItemId: SOAP }, { ItemId: SHIRT, Stock: '5' }, { ItemId: SHIRT_M, Stock: '7' }]));
    // The shirt counted as 5 was raised by 3 over the 2 found first, so with 1 left it ends at 4.
    // If the answer is no, it stays at 1. The M shirt does not track stock in the backend, so it
    // is not asked about, and its 7 becomes 5 more than 1, which is 6.
    expect(upload.mock.lastCall?.[2]).toMatchObject([{ Stock: 1 }, { Stock: left }, { Stock: 6 }]);
    expect(ask).toHaveBeenCalledExactlyOnceWith(
      'Set the stock?',
      expect.stringMatching(/^For 1 item, /),
      expect.any(Array),
    );

    // The file now agrees with the backend's stock of 1, so no second question may appear.
    await send(await items([{ ItemId: SHIRT, Stock: '1' }]));
    expect(ask).toHaveBeenCalledOnce();
  });

  it('does not ask for a second import while the first may have arrived', async () => {
    const { items, send, lookUp, upload } = setUp();
    const models = await items([{ Name: 'Cap' }]);
    // The cap is new, so a lost reply makes the importer look up whether it was stored after all.
    // That look-up fails as well, and the outcome stays unknown.
    upload.mockReturnValueOnce(of(null));
    lookUp.mockReturnValueOnce(of(NOT_REACHED));
    await expect(send(models)).rejects.toThrow('the import may have run');
  });

  it('extends each parent with its present stock, and names those that could not be saved', async () => {
    const { items, send, store } = setUp();
    const toast = vi.spyOn(TestBed.inject(ToastProvider), 'toastError');
    // Saving fails for the soap only. The shirt comes back as a parsed copy, as a server's answer
    // would.
    vi.spyOn(Item.prototype, 'save').mockImplementation(function (this: Item) {
      return of(this.ItemId === SOAP ? null : (JSON.parse(json(this)) as never));
    });
    // The rows have no name. They find their parents by id alone.
    const models = await items([SOAP, SHIRT].map((ParentItemId) => ({ ParentItemId, 'Attr:size': 'L' })));
    await expect(send(models)).rejects.toThrow();
    // The shirt must not be named, because its save succeeded after the soap's had failed.
    expect(toast.mock.lastCall?.[0]).toBe(
      'The items are stored, but the new variants could not be listed under "+ Soap, mild".',
    );
    // The new variant is added behind the existing one, and the stock of 2 shows that the parent
    // was saved over its present record, not over the session's 5.
    expect(store.getItem(SHIRT)).toMatchObject({ Stock: 2, ItemVariants: [SHIRT_M, models[1].ItemId] });
  });

  it('gives a parent the attributes of its variants, and leaves its stock and price as they are by now', async () => {
    const { items, send, store, stored } = setUp();
    // The price changes in the backend only, so a parent saved from the session's data would lose
    // the 8.
    Object.assign(stored.find(({ ItemId }) => ItemId === SOAP) ?? {}, { RetailPrice: 8 });
    vi.spyOn(Item.prototype, 'save').mockImplementation(function (this: Item) {
      return of(JSON.parse(json(this)) as never);
    });
    // The first row has the name of the soap and so becomes its new variant. Its price and stock
    // are the variant's own. The second row gives an existing variant an attribute that its parent
    // lacks.
    const models = await items([
      { Name: '+ Soap, mild', 'Attr:colour': 'Green', RetailPrice: '30', Stock: '9' },
      { ItemId: SHIRT_M, 'Attr:colour': 'Red' },
    ]);
    await send(models);
    const [green] = models.map(({ ItemId }) => ItemId);
    const valuesOf = (id: string) => store.getItem(id)?.ItemAttributes.map((own) => `${own.AttributeId} ${own.Value}`);
    // A parent gets the attribute with an empty value, which shows here as "colour " with nothing
    // after the space. Values that were there already, such as size S, stay.
    expect([SOAP, green, SHIRT, SHIRT_M].map(valuesOf)).toEqual([
      ['colour '],
      ['colour Green'],
      ['size S', 'colour '],
      ['size M', 'colour Red'],
    ]);
    expect(store.getItem(SOAP)).toMatchObject({ RetailPrice: 8, Stock: 2, ItemVariants: [green] });
  });
});
