/*
 * Checks the models that hold a value twice, as JSON text and as its parsed twin. A property test
 * fills each model from a stored row, turns it into JSON, fills a new model from that and expects
 * the same JSON again. The other tests make the two sides differ on purpose and pin which one
 * wins: this depends on whether the model being filled already holds a list, and on the field.
 * Filling a model from itself is how an edit of the parsed side reaches the text.
 */
import { Utilities } from '@core/utilities/utilities';
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { type Entity, filled } from './entity';
import { entityWorld, json } from './testing/entity-world';

/**
 * The text side of many rows. Its parsed twin is the list ['a', 'b'].
 */
const ids = json(['a', 'b']);
const lists = { Attributes: ids, Categories: ids };
const role = { RoleId: 'r', BooleanPermissions: json([{ type: 320, value: false }]) };

/** A stored row for each model that derives something from it. */
const ROWS = {
  createContact: { Phones: json([{ Number: '1' }]), StripeCard: json({ CustomerId: 'c' }), Street: '1 Quay' },
  createCompany: {
    Roles: [role],
    Stores: [{ StoreUsers: [{ Role: role, User: {} }] }],
    EmployeePayStructuresJson: json([{ Id: 'p' }]),
  },
  createStore: {
    Items: [{ ItemId: 'i' }],
    Registers: [{ Actions: ids }],
    SelectNActionPresetsJson: json([{ PresetId: 'p' }]),
  },
  createRegister: {
    Layouts: ids,
    DueDateTimeDelay: json({
      Days: 2,
      Hours: 0,
      Minutes: 0,
      SkipDays: [0],
      FixedDay: -1,
      FixedHour: 0,
      FixedMinute: 0,
      IncludeSkipDays: true,
    }),
  },
  createRegisterClosure: { PaymentGroups: json([{ actual: '5' }]) },
  createItem: { Taxes: ids, Variants: ids, Attributes: json([{ AttributeId: 'size', Value: 'L' }]) },
  createRole: role,
  createUser: { PreferencesJson: json({ showVideosAtStartup: false }) },
  createPaymentMethod: {
    Breakup: json([{ Name: 'Coins', Values: ['1'] }]),
    Processor: json({ Key: 'p', Value: '[]' }),
  },
  createSurchargeDiscountLabel: { SurchargeDiscountLabelId: 'l', Amount: -5, Rules: json({ OneTimeUse: true }) },
  createPrintTemplate: { ...lists, Template: json([{ Text: 'Hello' }]) },
  createEmail: lists,
  createTextMessage: lists,
  createPageTemplate: lists,
  createHttpRequestTemplate: lists,
  createAction: { ExtraData: json({ Keywords: ['yes'] }) },
  createUserScheduleRange: { StartDate: '2024-03-05T00:00:00Z', Shifts: '[]' },
  createReseller: { ResellerDemoBusinesses: [{ Avatar: 'a.png', ScreenShots: json([{ ImageSource: 'b.png' }]) }] },
};

/**
 * Going through text leaves plain data without class or accessors, which is also the form in which
 * the second fill receives it.
 */
const dataOf = (model: Entity) => JSON.parse(Utilities.stringify(model)) as object;

describe('JSON texts and their parsed twins', () => {
  // `Object.keys` is typed as `string[]`; the cast lets `create` index both `ROWS` and the
  // factory.
  it.each(Object.keys(ROWS) as (keyof typeof ROWS)[])('%s: its own JSON rebuilds to the same JSON', async (create) => {
    const make: () => Entity = entityWorld().factory[create];
    // Gives no, one or two entries, with values that JSON returns unchanged. `noNullPrototype`
    // keeps to ordinary objects, the kind that `JSON.parse` makes.
    const unknownField = fc.dictionary(fc.constantFrom('A', 'B'), fc.oneof(fc.string(), fc.integer()), {
      noNullPrototype: true,
    });
    await fc.assert(
      fc.property(fc.string(), unknownField, (Name, FromALaterVersion) => {
        // The random fields are spread last, so they win over a field of the same name in the row.
        const data = dataOf(filled(make(), { ...ROWS[create], Name, FromALaterVersion }));
        // No model declares `FromALaterVersion`, yet it must come through the fill and the JSON.
        expect(data).toMatchObject({ Name, FromALaterVersion });
        // A new model is filled here, so nothing held by the first one can hide a value that its
        // JSON lacks.
        expect(dataOf(filled(make(), data))).toEqual(data);
      }),
      { numRuns: 10 },
    );
  });

  it("an item's held lists win, even emptied, until it is reset", () => {
    // The doubled 'v' shows that the parsed variants come out without duplicates.
    const item = filled(entityWorld().factory.createItem(), { Taxes: ids, Variants: json(['v', 'v']) });
    // An empty list still counts as held, so the update below rewrites `Taxes` to '[]' instead of
    // parsing the new text.
    item.ItemTaxes = [];
    item.updateFrom({ Taxes: ids });
    expect(item).toMatchObject({ Taxes: '[]', ItemVariants: ['v'] });
    // The reset lets go of the held list, so this time the text is parsed.
    item.updateFromWithReset({ Taxes: ids });
    expect(item.ItemTaxes).toEqual(['a', 'b']);
  });

  it("a fresh register takes its source's edited delays, but its lists from the texts", () => {
    const { factory } = entityWorld();
    const edited = filled(factory.createRegister(), { Layouts: ids });
    edited.RegisterLayouts = ['c'];
    edited.RegisterPickupDateTimeDelay.Days = 3;

    const fresh = filled(factory.createRegister(), edited);
    // The edit of `edited` has not reached its text, and `fresh` holds no list yet, so the old
    // text is parsed.
    expect(fresh.RegisterLayouts).toEqual(['a', 'b']);
    // The delay goes the other way: the edited object gives the text. Only `Days` was changed, so
    // `FixedDay` keeps its -1.
    expect(JSON.parse(fresh.PickupDateTimeDelay)).toMatchObject({ Days: 3, FixedDay: -1 });
    // Filled from itself, the register does hold a list, and that list rewrites the text.
    expect(filled(edited, edited).Layouts).toBe('["c"]');
  });

  it("a fresh e-mail template takes its source's edited attributes, but its categories from the text", () => {
    const { factory } = entityWorld();
    // Only the parsed sides are changed; both texts still say ['a', 'b'].
    const edited = Object.assign(filled(factory.createEmail(), lists), {
      EmailAttributes: ['c'],
      EmailCategories: ['c'],
    });
    expect(filled(factory.createEmail(), edited)).toMatchObject({ Attributes: '["c"]', EmailCategories: ['a', 'b'] });
    expect(filled(edited, edited).Categories).toBe('["c"]');
  });

  it('an edited request template stores complete headers only', () => {
    // '[{' is broken JSON and must give an empty list, not an exception.
    const template = filled(entityWorld().factory.createHttpRequestTemplate(), { Attributes: '[{' });
    // The second header has no value, so it must not reach the text.
    template.HttpRequestHeaders.push({ Key: 'A', Value: '1' }, { Key: 'B', Value: '' });
    expect(filled(template, template)).toMatchObject({
      RequestHeaders: '[{"Key":"A","Value":"1"}]',
      HttpRequestAttributes: [],
    });
  });

  it("an edited action's options keep their behaviour and reach the text", () => {
    const action = filled(entityWorld().factory.createAction(), {});
    // Split at the commas this gives two words and two blanks; the blanks are dropped and the
    // words trimmed.
    action.ActionExtraData.KeywordsText = ' rain, , sun ,';
    action.updateFrom(action);
    // Reading `KeywordsText` after the update also shows that the options have not become plain
    // data.
    expect(action.ActionExtraData.KeywordsText).toBe('rain, sun');
    expect(JSON.parse(action.ExtraData ?? '')).toMatchObject({ Keywords: ['rain', 'sun'], TransactionType: -1 });
  });
});
