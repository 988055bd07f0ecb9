/*
 * Follows a contact from the row it is filled from to the texts it writes back. `contactOf` gives
 * each test a world of its own, with three extra fields and a store named North, and a contact
 * filled from the given row. The tests read derived values, change or save the contact, and then
 * compare the stored texts. Saving runs against a spy on `storage.save`, so the reply is set
 * before each call.
 */
import { firstValueFrom, of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { filled } from '../entity';
import { Encoders } from '../tags/encoders';
import { entityWorld, json } from '../testing/entity-world';

/**
 * The first two fields target customers and the third transactions, so a contact must have no slot
 * for Rack. Starch is a Text field and starts with its default; Fold is a Select field, whose
 * default is its list of options and not a value.
 */
const ExtraFields = [
  { ExtraFieldId: 'f1', Name: 'Starch', Target: 0, Type: 0, DefaultValue: 'Light' },
  { ExtraFieldId: 'f2', Name: 'Fold', Target: 0, Type: 1, DefaultValue: json(['Hang', 'Box']) },
  { ExtraFieldId: 'f3', Name: 'Rack', Target: 1, Type: 0 },
];

function contactOf(row: object) {
  const world = entityWorld({ company: { ExtraFields, Stores: [{ StoreId: 'north', Name: 'North' }] } });
  return { ...world, contact: filled(world.factory.createContact(), row) };
}

describe('Contact', () => {
  it('rebuilds what derives from its stored texts, and leaves its source alone', () => {
    const { contact, factory } = contactOf({
      CompanyId: 'company',
      StoreId: 'north',
      Street: '21 Harbour Road',
      CitySuburb: 'Eastfield',
      Phones: json([{ Number: '111' }, { Number: '222' }]),
      ExtraData: json([{ Key: 'Fold', Value: 'Box' }]),
      StripeCard: json({ customer: 'cus_1' }),
    });
    // Starch is absent from the stored text and so takes its default, while Fold keeps the stored
    // "Box". Stored values are keyed by field name, the slots by field id.
    const expected = {
      StoreName: 'North',
      Phone2: '222',
      PhoneNums: ['111', '222'],
      ExtraDataArray: [
        { Key: 'f1', Name: 'Starch', Value: 'Light' },
        { Key: 'f2', Name: 'Fold', Value: 'Box' },
      ],
      PaymentTokens: '{"Stripe":"cus_1"}',
    };
    // Fills a second contact from the first instead of from a row. The check after it shows that
    // the first has kept its own values.
    expect(filled(factory.createContact(), contact)).toMatchObject(expected);
    expect(contact).toMatchObject(expected);
    expect(contact.address.getText()).toBe('21 Harbour Road, Eastfield');

    // The new list is shorter, so the old second number has to be cleared and not left behind.
    contact.updateFrom({ Phones: json([{ Number: '333' }]) });
    expect([contact.Phone1, contact.Phone2, contact.PhoneNums]).toEqual(['333', undefined, ['333']]);
  });

  it('keeps phone numbers in Latin digits, whichever they are typed in', () => {
    const { contact } = contactOf({ Phones: json([{ Number: '111' }, { Number: '۰۹۱۲ ۳۴۵' }]) });
    // The digits in the row are Persian and those passed to `setFirstPhone` are Arabic-Indic. Both
    // become 0 to 9, and the space within a number is kept.
    contact.writePhones();
    expect(contact.Phones).toBe(json([{ Number: '111' }, { Number: '0912 345' }]));
    contact.setFirstPhone('٠٤٩١');
    expect(contact.PhoneNums).toEqual(['0491', '0912 345']);
  });

  it('reports unreadable phones and keeps the rest', () => {
    // The phone text breaks off after "[{", so it cannot be parsed. That must cost only the
    // phones: the name is still filled in and the failure is logged, not thrown.
    const { contact, logged } = contactOf({ DisplayName: 'Al', Phones: '[{' });
    expect(contact).toMatchObject({ DisplayName: 'Al', PhonesList: [] });
    expect(logged()).toContain('Cannot parse string');
  });

  // Each row gives the stored preferences, then the store id and price book of every element
  // written back. The older record goes to the current store. A current store without an element
  // gets one at the end with no price book chosen, and the order of the stored elements is kept.
  it.each([
    ['the older single record', { PriceBookId: 'old' }, [['store', 'old']]],
    [
      "another store's only",
      [{ StoreId: 'north', PriceBookId: 'n' }],
      [
        ['north', 'n'],
        ['store', ''],
      ],
    ],
    [
      'both stores',
      [
        { StoreId: 'store', PriceBookId: 's' },
        { StoreId: 'north', PriceBookId: 'n' },
      ],
      [
        ['store', 's'],
        ['north', 'n'],
      ],
    ],
  ])('reads and writes back preferences: %s', (_, stored, written) => {
    const { contact } = contactOf({ Preferences: json(stored) });
    expect(contact.getPreferences().map((row) => [row.StoreId, row.PriceBookId])).toEqual(written);
  });

  // Two words give a first and a last name. From three words on, the second is the middle name and
  // all the rest the last name.
  it.each([
    ['Anna', ['Anna', undefined, undefined]],
    [' Anna Cruz ', ['Anna', undefined, 'Cruz']],
    ['Anna Maria de la Cruz', ['Anna', 'Maria', 'de la Cruz']],
  ])('splits the name "%s"', (DisplayName, names) => {
    const { contact } = contactOf({ DisplayName });
    contact.createNameFieldsFromDisplayName();
    expect([contact.FirstName, contact.MiddleName, contact.LastName]).toEqual(names);
  });

  it('writes back the values of extra fields that this till does not know yet', () => {
    // The company has no field named Allergies, so that value gets no slot in `ExtraDataArray` and
    // yet must still be there when the text is written.
    const ExtraData = json([{ Key: 'Starch', Value: 'Light' }, { Key: 'Fold' }, { Key: 'Allergies', Value: 'Wool' }]);
    const { contact } = contactOf({ ExtraData });
    // This update carries no `ExtraData`, so the unknown value has to outlast it.
    contact.updateFrom({ Notes: 'Has a dog' });
    contact.writeExtraData();
    expect(contact.ExtraData).toBe(ExtraData);
    expect(contact.ExtraDataArray.map(({ Name }) => Name)).toEqual(['Starch', 'Fold']);
    // Here the update does carry `ExtraData`, which replaces the old text along with its unknown
    // value.
    contact.updateFrom({ ExtraData: '[]' });
    contact.writeExtraData();
    expect(contact.ExtraData).not.toContain('Allergies');
  });

  it('saves its extra data and takes the reply, but stays as it was without one', async () => {
    const { contact, storage } = contactOf({ DisplayName: 'Al' });
    const save = vi.spyOn(storage, 'save').mockReturnValue(of(null));
    expect(await firstValueFrom(contact.saveContact())).toBeNull();
    expect(contact.Id).toBeUndefined();
    // The text is written even though no reply came. Fold has no value, and JSON leaves out a key
    // whose value is undefined.
    expect(contact.ExtraData).toBe('[{"Key":"Starch","Value":"Light"},{"Key":"Fold"}]');

    // The reply has no `DisplayName`, so the name must survive taking it over.
    save.mockReturnValue(of({ ContactId: contact.ContactId, Id: 7, Revision: 3 }));
    await firstValueFrom(contact.saveContact());
    expect(contact).toMatchObject({ Id: 7, Revision: 3, DisplayName: 'Al' });
  });

  it('fills its tags', () => {
    const { contact } = contactOf({ InsertDateTime: '2024-03-05T21:05:00', InStoreCredits: 12.5 });
    // Rack targets transactions and no verification code is set, so both of those tags must stay
    // in the text.
    const template =
      '{TimeContactAdded}|{InStoreCredits}|{NewInStoreCredit}|{UnpaidCount}|{InsertedBy}|{Ext-Starch}|{Ext-Rack}|{VerificationCode}';
    // Binary floating point holds 1.005 as slightly less, so plain rounding to cents would give
    // 1.00; the expected 1.01 guards against that.
    expect(contact.replaceTags(template, { newCredit: 1.005, autoAddCurrency: true })).toBe(
      '09:05 PM|$12.50|1.01|0|User not found|Light|{Ext-Rack}|{VerificationCode}',
    );
  });

  it('makes a name safe for its destination and never reads it as tags', () => {
    const { contact } = contactOf({ DisplayName: '<b>Al</b> & {Email}', Email: 'al@example.com' });
    // The name itself contains "{Email}", and the contact does have an address to put there; the
    // tag must still come out as plain text. The value is escaped for a template with markup and
    // left as it is for a plain one.
    expect(contact.replaceTags('<p>{DisplayName}</p>')).toBe('<p>&lt;b&gt;Al&lt;/b&gt; &amp; {Email}</p>');
    expect(contact.replaceTags('Hi {DisplayName}')).toBe('Hi <b>Al</b> & {Email}');
    // An encoder passed in the options decides the escaping, here turning the at sign into %40.
    expect(contact.replaceTags('?to={Email}', { encoder: Encoders.url })).toBe('?to=al%40example.com');
  });
});
