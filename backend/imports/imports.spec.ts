/*
 * Tests the imports through a test backend: contacts with balances, items linked between stores,
 * and whole stores copied or set up from nothing. Each test opens a company of its own, posts an
 * import and reads the records back. Many checks are about what must be absent, such as ids of the
 * source store, card methods or second copies after a repeat.
 */
import { randomUUID } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import type { Row, TestCompany } from '../testing/controls-client';
import { clientOf, useBackend } from '../testing/test-backend';

const { open } = useBackend();

/**
 * Used with `toEqual`, so a refused reply must hold an error text and nothing else.
 */
const REFUSED = { Error: expect.any(String) as string };
/**
 * Each name becomes a flag in the address that `storeImport` builds, such as `importItems=true`.
 */
const EVERYTHING = [
  'Items',
  'PrintTemplates',
  'EmailTemplates',
  'TextMessageTemplates',
  'PredefinedNotes',
  'PageTemplates',
  'Register',
];
/**
 * The `g` flag makes `match` return all the ids within a JSON text, and not just the first.
 */
const GUID = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/g;

/**
 * An import copies into the store that the token names, so this client makes the second store the
 * target.
 */
const inSecondStore = async (company: TestCompany) =>
  clientOf(company.host, await company.token({ StoreId: company.storeIds[1] }));
/**
 * `more` is spread last, so an option in it would replace a flag of the same name.
 */
const storeImport = (sourceStoreId: unknown, parts: string[], more: Record<string, string> = {}) =>
  `StoreImport?${new URLSearchParams({ sourceStoreId: String(sourceStoreId), ...Object.fromEntries(parts.map((part) => [`import${part}`, 'true'])), ...more })}`;
const namesOf = (rows: Row[]) => rows.map(({ Name }) => Name);

describe('importing contacts', () => {
  it('books the balances once, in one revision for each contact, however often the batch arrives', async () => {
    const { company, client } = await open();
    const before = await client.get<{ Revision: number }>('Contacts/GetAll');
    const batch = [
      {
        ContactId: randomUUID(),
        DisplayName: 'Ann',
        TotalPoints: 40,
        InStoreCredits: 12.5,
        InsertDateTime: '2020-01-02T00:00:00.000Z',
      },
      { ContactId: randomUUID(), DisplayName: 'Bo' },
    ];
    const reply = await client.post('Contacts/Import?revision=0', batch);
    // Two contacts raise the revision by two: Ann's balances must not add revisions of their own.
    expect(reply).toMatchObject({ Collection: batch, Revision: before.Revision + 2 });
    // The equal reply also proves that the repeat raised no revision.
    expect(await client.post('Contacts/Import?revision=0', batch)).toEqual(reply);
    expect(await company.ledgers('Ann')).toMatchObject({
      LoyaltyPoints: [{ Points: 40 }],
      InStoreCredits: [{ Amount: 12.5, Applied: true }],
    });
    // Bo was sent without balances, and the zeros filled in for them must leave no ledger rows.
    expect(await company.ledgers('Bo')).toEqual({ LoyaltyPoints: [], InStoreCredits: [] });
  });
});

describe('importing items', () => {
  it("links another store's item without touching its prices, and stores all or nothing", async () => {
    const { company, client } = await open({ stores: 2, twins: true });
    const other = await company.record('Items', 'Leather jacket Smooth', company.storeIds[1]);
    const stranger = await (await open()).company.record('Items', 'Shirt');
    // Two ids are asked for and one item comes back. The item of the other company drops out
    // without an error, so `rest` is empty.
    const [seen, ...rest] = await client.post<Row[]>('Items/ByItemIds', [other['ItemId'], stranger['ItemId']]);
    expect([seen, rest]).toMatchObject([{ ItemId: other['ItemId'], CompanyId: company.companyId }, []]);

    const cape = { ItemId: randomUUID(), Name: 'Cape', Id: 0 };
    // The new cape shares its batch with an item of another company. The check after this one
    // shows that the refusal kept the cape out too.
    expect(await client.post('Items/UpdateMulti', [cape, stranger])).toEqual(REFUSED);
    expect(namesOf(await company.records('Items'))).not.toContain('Cape');

    // The reply must carry the item's existing `Id`, whatever number is sent. The new price of 70
    // belongs to the linking store alone, so the other store still has 60.
    const reply = await client.post('Items/UpdateMulti', [{ ...seen, Id: 1, RetailPrice: 70 }]);
    expect(reply).toMatchObject({ Revision: 1, Collection: [{ Id: other['Id'], RetailPrice: 70 }] });
    expect(await company.record('Items', String(other['ItemId']), company.storeIds[1])).toMatchObject({
      RetailPrice: 60,
    });
    // The picture must be found as well, although only the item was posted.
    expect(await company.record('Images', String(other['ImageId']))).toBeDefined();
  });
});

describe('copying a store', () => {
  it('leaves no reference to the demonstration business, and gives each item a chosen tax once', async () => {
    const { company, client } = await open({ emptyStore: true });
    const [business] = await client.get<Row[]>('ResellerDemoBusinesses');
    const { TaxId } = await company.add('Taxes', { Name: 'VAT', Rate: 20, IsInclusive: false });
    // The tax is named twice on purpose, to show that an item still receives it once.
    const options = { taxIds: JSON.stringify([TaxId, TaxId]), defaultEmail: 'me@shop.example' };
    expect(await client.post(storeImport(business['StoreId'], EVERYTHING, options))).toBe(true);

    const { Store } = await client.get<{ Store: Record<string, Row[]> }>('Stores');
    const { Items, Images } = await client.get<Record<string, Row[]>>('Items?loadImages=true');
    const records = [
      ...Object.values(Store)
        .filter((list) => Array.isArray(list))
        .flat(),
      ...Items,
      ...Images,
    ];
    const keyOf =
      /^(Item|Image|Tax|Category|Attribute|Layout|Register|Action|Note|PaymentMethod|\w+Label|\w+Template)Id$/;
    const own = new Set([
      company.companyId,
      company.storeId,
      ...records.flatMap((row) =>
        Object.keys(row)
          .filter((key) => keyOf.test(key))
          .map((key) => row[key]),
      ),
    ]);
    // The rows are searched as text, so ids inside nested JSON lists are found as well. Rows with
    // a `StoreUserId` are left out.
    const named = JSON.stringify(records.filter((row) => !row['StoreUserId'])).match(GUID) ?? [];
    expect(named.filter((id) => !own.has(id))).toEqual([]);
    expect(JSON.stringify(Store)).not.toContain('[[');

    // A set with one member: all the items carry the same list, with the chosen tax in it once.
    expect(new Set(Items.map(({ Taxes }) => Taxes))).toEqual(new Set([JSON.stringify([TaxId])]));
    // An item's `ImageId` was counted among the known ids above whether or not its picture exists,
    // so missing pictures need a check of their own.
    expect(Items.filter(({ ImageId }) => !Images.some((image) => image['ImageId'] === ImageId))).toEqual([]);
    // A bundle's text holds a tax rate of its own, which must have become the 20 of the chosen
    // tax.
    expect(Items.find(({ Bundle }) => Bundle)?.['Bundle']).toContain('"Rate":20');
    expect(JSON.parse(String(Items.find(({ Name }) => Name === 'Suit')?.['Variants']))).toHaveLength(3);
    // The register keeps these lists as JSON texts, so they are parsed before they are counted.
    const lengthOf = (list: string) => (JSON.parse(String(Store['Registers'][0][list])) as unknown[]).length;
    expect(['Layouts', 'Actions', 'PaymentMethods'].map(lengthOf)).toEqual([2, 2, 6]);
    expect(Store['EmailTemplates'][0]).toMatchObject({ ReplyToEmail: 'me@shop.example' });
  });

  it("shares a sister store's items, and leaves its card methods and the actions without a template behind", async () => {
    const { company } = await open({ stores: 2, twins: true, automaticActions: true });
    const second = company.storeIds[1];
    // Holds the credentials of a card processor, which must not reach the sister store.
    await company.add('PaymentMethods', { Name: 'Terminal', Processor: '{"Key":"k","Value":"secret"}' });
    // This price is set in the second store before the import, and must survive it.
    await company.patch('Items', 'Shirt', { RetailPrice: 9 }, second);
    const path = storeImport(company.storeId, ['Items', 'Register'], { duplicateThroughStoreItemsOnly: 'true' });
    await (await inSecondStore(company)).post(path);

    const [sisters, own] = await Promise.all(company.storeIds.map((id) => company.records('Items', id)));
    expect(own).toHaveLength(sisters.length + 2);
    // Matching against a list of one also proves that the import made no second shirt.
    expect(own.filter(({ Name }) => Name === 'Shirt')).toMatchObject([{ RetailPrice: 9 }]);
    expect(namesOf(await company.records('PaymentMethods', second))).not.toContain('Terminal');
    // The copied register comes last. No templates were asked for, so the actions that need one
    // are dropped, which leaves an empty list and not null.
    expect((await company.records('Registers', second)).at(-1)).toMatchObject({
      Name: 'Front counter 2',
      Actions: '[]',
    });
  });

  // Runs once with shared items and once with copies; neither run names any `taxIds`.
  it.each<Record<string, string>>([{ duplicateThroughStoreItemsOnly: 'true' }, {}])(
    "keeps the taxes of one's own items where no other is chosen, with %o",
    async (options) => {
      const { company } = await open({ stores: 2 });
      const [source, second] = company.storeIds;
      const levy = await company.add('Taxes', { Name: 'Levy', Rate: 3, IsInclusive: false });
      const gst = await company.record('Taxes', 'GST');
      const Taxes = JSON.stringify([gst['TaxId'], levy['TaxId']]);
      await company.add('Items', { Name: 'Cape', Taxes });
      // Both stores have a GST, now at different rates, so the bundle's text at the end tells
      // which one was used: 10 for a shared item, 15 for a copy.
      await company.patch('Taxes', 'GST', { Rate: 15 }, second);
      await (await inSecondStore(company)).post(storeImport(source, ['Items'], options));

      // Taxes are compared by name, because the second store has ids of its own for them.
      const names = new Map((await company.records('Taxes', second)).map(({ TaxId, Name }) => [TaxId, Name]));
      const cape = await company.record('Items', 'Cape', second);
      expect((JSON.parse(String(cape['Taxes'])) as unknown[]).map((id) => names.get(id))).toEqual(['GST', 'Levy']);
      // A shared bundle is the company's, with one text for all stores.
      const bundles = (await company.records('Items', second))
        .filter(({ Bundle }) => Bundle)
        .map(({ Bundle }) => Bundle);
      expect(String(bundles.at(-1))).toContain(options['duplicateThroughStoreItemsOnly'] ? '"Rate":10' : '"Rate":15');
    },
  );

  it("refuses another company's store", async () => {
    const [{ client }, { company: other }] = [await open({ emptyStore: true }), await open()];
    expect(await client.post(storeImport(other.storeId, EVERYTHING))).toEqual(REFUSED);
    // Names the same foreign store through the wizard, with `ImportItems` on, so that the source
    // matters.
    const body = { Replacements: { StoreName: 'Mine' }, Taxes: [], ImportItems: true, SourceStoreId: other.storeId };
    expect(await client.post('StoreImport/SetupWizard', body)).toEqual(REFUSED);
  });

  it('sets an empty store up once, with its details escaped and no taxes', async () => {
    const { company, client } = await open({ emptyStore: true });
    // In a JavaScript replacement string `$&` stands for the matched text, so a careless `replace`
    // would garble this name. The tags and quotes test the escaping, and the logo tests an address
    // that must not be kept.
    const Replacements = { StoreName: '<b>"Al" & $&</b>', Logo: 'javascript:alert(1)' };
    const body = { Replacements, Taxes: [{ Name: 'TAX', Rate: 10, IsInclusive: true }], ImportItems: false };
    // The second round is answered with `true` as well, but the checks below still expect the
    // first name.
    for (const StoreName of [Replacements.StoreName, 'Again']) {
      expect(
        await client.post('StoreImport/SetupWizard', { ...body, Replacements: { ...Replacements, StoreName } }),
      ).toBe(true);
    }

    const { Store } = await client.get<{ Store: Row }>('Stores');
    // A tax was sent with the body, yet the store must end with an empty list.
    expect(Store).toMatchObject({
      Name: Replacements.StoreName,
      Taxes: [],
      Registers: [{}],
      PaymentMethods: [{ Name: 'Cash' }],
    });
    expect(JSON.stringify(Store)).not.toContain('javascript:');
    expect((await company.record('EmailTemplates', 'Receipt'))['Template']).toContain(
      '&lt;b&gt;&quot;Al&quot; &amp; $&amp;&lt;/b&gt;',
    );
    // The print template is JSON, whose texts are not HTML, so here the name must stand unescaped.
    const [heading] = JSON.parse(String((await company.record('PrintTemplates', 'Receipt'))['Template'])) as Row[];
    expect(heading['Text']).toBe(Replacements.StoreName);
  });
});
