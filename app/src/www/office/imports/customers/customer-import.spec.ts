/*
 * Follows customers from the cells of a file to the upload: columns are mapped, rows become
 * contacts with their errors and repetitions, batches are sent, and the rows of the last import
 * are recognized. The tests get their services from setUp and answer HTTP calls with spies. Those
 * that go through LastImport load a company database under a new id, so that rows kept by one test
 * cannot turn up in another.
 */
import { TestBed } from '@angular/core/testing';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { ContactCache } from '@core/storage/contact-cache';
import { newGuid } from '@core/utilities/guid';
import { ExtraFieldType } from '@model/company/extra-field';
import { ModelFactory } from '@model/model-factory';
import { entityWorld, json } from '@model/testing/entity-world';
import { ColumnMapping } from '@shared/import-wizard/column-mapping';
import type { ImportCells, ImportDefinition } from '@shared/import-wizard/definition/import-definition';
import { forPreview } from '@shared/import-wizard/preview-rules';
import { of, Subject } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { convertCustomer } from '../previous-service/previous-customers';
import { ContactImport } from './contact-import';
import { completeMapping, customerFields } from './customer-fields';
import { buildCustomerRecords } from './customer-records';
import { LastImport } from './last-import';

/**
 * The given company settings are spread last, so ExtraFields passed by a test replace Starch and
 * Locker instead of joining them.
 */
function setUp(company = {}) {
  const ExtraFields = ['Starch', 'Locker'].map((Name) => ({ ExtraFieldId: Name, Name, Target: 0, Type: 0 }));
  entityWorld({ company: { ExtraFields, CacheContacts: true, ...company } });
  // An upload goes on only while this answers true; the test of a changed log-in queues other
  // answers before it.
  const isLoggedInTo = vi.spyOn(TestBed.inject(LocalStorageProvider), 'isLoggedInTo').mockResolvedValue(true);
  const contacts = TestBed.inject(ContactImport);
  return {
    contacts,
    isLoggedInTo,
    build: (rows: ImportCells[]) => buildCustomerRecords(rows, 'MM/DD/YYYY', contacts.source()),
  };
}

describe('customers from a file', () => {
  it('takes the phone types from the headers, and sends no date when the row has none', () => {
    const { build, contacts } = setUp();
    const fields = customerFields(contacts.source().extraFields);
    // The mapping gets just the two parts of a definition that it needs here, hence the double
    // cast.
    const file = new ColumnMapping({ fields, afterAutoMap: completeMapping } as unknown as ImportDefinition);
    file.load([
      ['Surname', 'Phone', 'work', 'Locker'],
      ['Lee', '111', '222', 'B2'],
    ]);
    // Looks at the parsed text, because what counts is what is sent. 'Phone' names no type and
    // becomes Mobile, while 'work' becomes Work. There is no TextedPhone cell, so the number in
    // Phone1, 111, gets the text messages. Starch has no column and is left out of ExtraData.
    const sent: unknown = JSON.parse(json(build(file.cellMaps())[0].model));
    expect(sent).not.toHaveProperty('InsertDateTime');
    expect(sent).toMatchObject({
      DisplayName: 'Lee',
      ExtraData: json([{ Key: 'Locker', Value: 'B2' }]),
      Phones: json([
        { Name: 'Mobile', Number: '111', EnableTextMessage: true },
        { Name: 'Work', Number: '222', EnableTextMessage: false },
      ]),
    });
  });

  it.each([
    ['Customer ID', { ContactId: '6f9619ff', 'Ext:1': 'M-17' }],
    ['Contact ID', { ContactId: 'M-17', 'Ext:1': '6f9619ff' }],
  ])('tells the ids from an extra field called "Customer ID" beside a column called "%s"', (header, cells) => {
    // The extra field bears the same name as a header of the id. When 'Customer ID' comes twice,
    // the first column is the id and the second the extra field; beside 'Contact ID', which can
    // only be the id, 'Customer ID' goes to the extra field.
    const ExtraFields = [{ ExtraFieldId: '1', Name: 'Customer ID', Target: 0, Type: 0 }];
    const fields = customerFields(setUp({ ExtraFields }).contacts.source().extraFields);
    const file = new ColumnMapping({ fields, afterAutoMap: completeMapping } as unknown as ImportDefinition);
    file.load([
      ['Customer ID', header],
      ['6f9619ff', 'M-17'],
    ]);
    expect(file.cellMaps()).toEqual([cells]);
  });

  it('keeps the text of each column that it offers', () => {
    const { build, contacts } = setUp();
    const fields = customerFields(contacts.source().extraFields);
    // Typed fields are left out because their text is converted, and TextedPhone because it only
    // picks one of the phones and is not stored itself. The full stop after each key keeps a key
    // from passing for a longer one that begins with it.
    const keys = fields.flatMap(({ key, type }) => (type || key === 'TextedPhone' ? [] : key));
    const [{ model }] = build([Object.fromEntries(keys.map((key) => [key, `text of ${key}.`]))]);
    expect(keys.filter((key) => !json(model).includes(`text of ${key}.`))).toEqual([]);
  });

  // Points are rounded to whole numbers and credits to cents, so 12.5 gives 13 and 12.5. A text
  // without digits counts as 0 and is no error, but '0,125' has digits that cannot be read as a
  // number, so it gives 0 and one message for each balance.
  it.each([
    ['12.5', 13, 12.5, undefined],
    ['1200.005', 1200, 1200.01, undefined],
    ['abc', 0, 0, undefined],
    [
      '0,125',
      0,
      0,
      '"0,125" is not a valid number for Loyalty points. "0,125" is not a valid number for In-store credits',
    ],
  ])('reads the balance %s', (text, TotalPoints, InStoreCredits, errorReason) => {
    const records = setUp().build([{ TotalPoints: text, InStoreCredits: text }]);
    expect(records).toMatchObject([{ model: { TotalPoints, InStoreCredits }, errorReason }]);
  });

  it('keeps a birthday in one form, whatever form the file has', () => {
    const ExtraFields = [{ ExtraFieldId: 'born', Name: 'Birthday', Target: 0, Type: ExtraFieldType.Date }];
    // The first date follows the chosen format and the second is understood in its ISO form in
    // spite of it. The third would need a month 31, so it is reported and its text stays in the
    // model as it was.
    const records = setUp({ ExtraFields }).build(
      ['12/31/1980', '1980-05-03', '31/12/1980'].map((text) => ({ 'Ext:born': text })),
    );
    const read = records.map(({ model, errorReason }) => [model?.ExtraDataArray[0].Value, errorReason]);
    expect(read).toEqual([
      ['1980-12-31', undefined],
      ['1980-05-03', undefined],
      ['31/12/1980', "Birthday '31/12/1980' is not a MM/DD/YYYY date"],
    ]);
  });

  it('names the first row that had the e-mail address, or else the phone number', () => {
    // Row 3 repeats the e-mail address of row 1 in other letter case and the phone of row 2; the
    // address is looked at first. Row 4 has the digits of row 2 behind a plus sign. Row 5 repeats
    // 12345 from row 1, but five digits are too few to tell people apart.
    const rows = [
      { Email: 'a@x.y', Phone1: '12345' },
      { Phone2: '(02) 555-010' },
      { Email: 'A@x.y', Phone1: '02555010' },
      { Phone3: '+02555010' },
      { Phone1: '12345' },
    ];
    expect(
      setUp()
        .build(rows)
        .map(({ duplicateReason }) => duplicateReason),
    ).toEqual([
      undefined,
      undefined,
      'Repeated in this import file (same email as row 1).',
      'Repeated in this import file (same phone number as row 2).',
      undefined,
    ]);
  });

  it('knows a number by either way of writing it', () => {
    const { contacts } = setUp();
    // The digits of the second number differ from those of the first, so the two meet only in the
    // international form made with country code 61. The third has the same digits as the first and
    // lacks just the plus sign.
    const rows = [{ Phone1: '+61 400 777 888' }, { Phone2: '0400 777 888' }, { Phone1: '61400777888' }];
    const records = buildCustomerRecords(rows, 'MM/DD/YYYY', { ...contacts.source(), countryCode: '61' });
    const repeated = 'Repeated in this import file (same phone number as row 1).';
    expect(records.map(({ duplicateReason }) => duplicateReason)).toEqual([undefined, repeated, repeated]);
  });

  it('advances the revision by the rows that it holds, and stops at a refusal', async () => {
    const { contacts, build } = setUp();
    const db = TestBed.inject(IndexedDbProvider);
    // The company caches its contacts here, so writing to the database is replaced by a stub.
    vi.spyOn(db, 'bulkPut').mockResolvedValue(undefined as never);
    const advance = vi.spyOn(db, 'advanceRevision').mockResolvedValue();
    vi.spyOn(TestBed.inject(HttpServiceProvider), 'importContacts')
      .mockReturnValueOnce(of({ Collection: [{}, {}], Revision: 90 }))
      .mockReturnValueOnce(of({ Error: 'No' }));
    // One row more than a batch of 250, so that a second request is needed. Rows without cells
    // still give a model.
    const models = build(Array<ImportCells>(251).fill({})).flatMap(({ model }) => model ?? []);
    expect(await contacts.upload(models, { retryOnFailure: true, onProgress: vi.fn() })).toEqual({
      batch: 2,
      done: 250,
    });
    // Only the first answer counts: its two contacts go along with revision 90, and the refused
    // batch advances nothing.
    expect(advance.mock.calls).toEqual([['Contacts', 90, [{}, {}]]]);
  });

  it('stops when another window has taken the log-in to another store', async () => {
    const { contacts, build, isLoggedInTo } = setUp({ CacheContacts: false });
    const send = vi.spyOn(TestBed.inject(HttpServiceProvider), 'importContacts').mockReturnValue(of({}));
    const models = build(Array<ImportCells>(251).fill({})).flatMap(({ model }) => model ?? []);
    // The log-in is asked about again during the upload. The first answer lets batch 1 go out; the
    // second stops the import before batch 2 is sent, so there is one request and 250 are done.
    isLoggedInTo.mockResolvedValueOnce(true).mockResolvedValueOnce(false);
    const stop = await contacts.upload(models, { retryOnFailure: true, onProgress: vi.fn() });
    expect([stop, send.mock.calls.length]).toEqual([{ batch: 2, done: 250 }, 1]);
  });

  it('knows a row again that was corrected after the import had stopped, but no row of another company', async () => {
    const ann = { FirstName: 'Ann', Phone1: '0400 111 222', InStoreCredits: '5' };
    // Acts as a reload of the page: the new TestBed forgets what the services held in memory, and
    // only the company's database carries rows over.
    const start = async (companyId: string) => {
      TestBed.resetTestingModule();
      const { build } = setUp({ CacheContacts: false });
      await TestBed.inject(IndexedDbProvider).loadGlobalDataBase(companyId);
      return { build, last: TestBed.inject(LastImport) };
    };
    // Keeps the order of the import page: recognize may replace a ContactId, and begin stores the
    // ids as they are then. Since finish is not called here, the import counts as stopped halfway.
    const importRows = async ({ build, last }: Awaited<ReturnType<typeof start>>, rows: ImportCells[]) => {
      const records = build(rows);
      await last.recognize(records);
      const contacts = records.flatMap(({ model }) => model ?? []);
      await last.begin(records, contacts);
      return contacts.map(({ ContactId }) => ContactId);
    };
    const companyId = newGuid();
    // Ann and Bob share a phone number, so the number alone must not decide whose id a later row
    // gets.
    const [annsId] = await importRows(await start(companyId), [ann, { ...ann, FirstName: 'Bob' }]);

    const reloaded = await start(companyId);
    // Another file goes in whole in between. Its finish drops only its own rows from the
    // unfinished ones, so Ann's must still be there.
    await importRows(reloaded, [{ FirstName: 'Dora' }]);
    await reloaded.last.finish();
    // Cleo comes first and has Ann's number, but another name. Ann's row has a new note, so its
    // cells no longer match as a whole and she has to be found by name and phone.
    const again = [
      { FirstName: 'Cleo', Phone1: '0400111222' },
      { ...ann, Notes: 'Starch' },
    ];
    expect(await importRows(await start(newGuid()), again)).not.toContain(annsId);
    // Index 1 means that the id went to Ann's corrected row and not to Cleo's.
    expect((await importRows(await start(companyId), again)).indexOf(annsId)).toBe(1);
  });

  // A first or last name decides over the display name, which colleagues may share: two guests of
  // 'Hotel' are different people, and Ann stays Ann when her display name changes. Only without
  // those names does the display name count.
  it.each([
    [{ DisplayName: 'Ann' }, { DisplayName: 'Bob' }, false],
    [{ DisplayName: 'Ann' }, { DisplayName: 'Ann', Notes: 'Starch' }, true],
    [{ FirstName: 'Ann', DisplayName: 'Hotel' }, { FirstName: 'Bob', DisplayName: 'Hotel' }, false],
    [{ FirstName: 'Ann', DisplayName: 'Ann' }, { FirstName: 'Ann', DisplayName: 'Hotel' }, true],
  ])('after %j has come with the last file, %j with the same phone is known: %s', async (before, now, isKnown) => {
    const { build } = setUp({ CacheContacts: false });
    await TestBed.inject(IndexedDbProvider).loadGlobalDataBase(newGuid());
    const last = TestBed.inject(LastImport);
    const imported = build([{ ...before, Phone1: '0400 111 222' }]);
    await last.begin(
      imported,
      imported.flatMap(({ model }) => model ?? []),
    );
    // Moves the row to the finished ones, which give a warning instead of the old id.
    await last.finish();
    const records = build([{ ...now, Phone1: '0400 111 222' }]);
    await last.recognize(records);
    expect(!!records[0].duplicateReason).toBe(isKnown);
  });

  it("warns of those who are in the company's records, but for deleted ones", async () => {
    const { build, contacts } = setUp();
    const [kept, deleted] = [newGuid(), newGuid()];
    const find = vi.spyOn(TestBed.inject(HttpServiceProvider), 'postObject');
    find.mockReturnValueOnce(of([{ ContactId: kept }, { ContactId: deleted, IsDeleted: true }]));
    // The last came with a list from elsewhere, by way of a spreadsheet program.
    const ids = [kept.toUpperCase(), deleted, '6.54321E+12'];
    // The first id is in upper case and must still be matched with the stored one.
    const records = build(ids.map((ContactId) => ({ ContactId })));
    await contacts.warnOfStored(records);
    const fields = customerFields([]);
    // Only the contact that is stored and not deleted starts out unselected.
    expect(records.map((record) => forPreview(record, fields).selected)).toEqual([false, true, true]);
    // Ids are asked for in lower case, and the one that is no GUID is not sent at all.
    expect(find).toHaveBeenCalledWith(expect.anything(), [kept, deleted]);

    // Without an answer, all of them would pass for new customers.
    find.mockReturnValueOnce(of(null));
    await expect(contacts.warnOfStored(records)).rejects.toThrow();
  });

  it('is not taken for changes that this device has missed', async () => {
    const { contacts, build } = setUp();
    const db = TestBed.inject(IndexedDbProvider);
    // Holds the answer back, so that a contact can arrive while the upload is still waiting.
    const reply = new Subject<object>();
    const send = vi.spyOn(TestBed.inject(HttpServiceProvider), 'importContacts').mockReturnValue(reply);
    vi.spyOn(db, 'bulkPut').mockResolvedValue(undefined as never);
    const advance = vi.spyOn(db, 'advanceRevision').mockResolvedValue();
    // Ends the comparison as soon as it asks for the revision, so nothing beyond that has to be
    // set up.
    const compare = vi.spyOn(db, 'getRevision').mockRejectedValue(new Error('Far enough'));

    const [{ model }] = build([{ FirstName: 'Ann' }]);
    const upload = contacts.upload(model ? [model] : [], { retryOnFailure: true, onProgress: vi.fn() });
    // The contact must arrive after the request has gone out, or the test would not cover the
    // overlap.
    await expect.poll(() => send.mock.calls).toHaveLength(1);
    const heard = TestBed.inject(ContactCache).receive(TestBed.inject(ModelFactory).createContact());
    reply.next({ Collection: [{}], Revision: 90 });
    await Promise.all([upload, heard]);
    // Had the revision been read before the import advanced it, the company's own import would
    // look like missed changes.
    expect(compare).toHaveBeenCalledAfter(advance);
  });
});

it('converts a customer of the previous service', () => {
  const customer = {
    Name: 'Ann Marie de Smith',
    Phone: '111',
    Phone3: '333~@#$Work',
    StoreCredit: 12.345,
    ExtraData: ':::::::-Light$:~-B2$:~-x',
  };
  // The first word is the first name, the second the middle name and the rest the last name; the
  // display name leaves out the middle one. Extra values have no names of their own and go to the
  // company's fields in order, so 'x', with no third field to go to, is dropped.
  expect(convertCustomer(customer, setUp().contacts.source()).model).toMatchObject({
    FirstName: 'Ann',
    MiddleName: 'Marie',
    LastName: 'de Smith',
    DisplayName: 'Ann de Smith',
    InStoreCredits: 12.35,
    PhonesList: [
      { Name: 'Mobile', Number: '111' },
      { Name: 'Work', Number: '333' },
    ],
    ExtraData: json([
      { Key: 'Starch', Value: 'Light' },
      { Key: 'Locker', Value: 'B2' },
    ]),
  });
});
