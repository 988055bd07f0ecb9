/*
 * Checks the defaults that new models take from the session's company, store and register. Each
 * test describes a session through `entityWorld` and then creates models with its factory, so the
 * session must be set up before the model is made.
 */
import { describe, expect, it } from 'vitest';
import { filled } from './entity';
import { entityWorld } from './testing/entity-world';

/**
 * 'room' is listed twice but may give one slot only. 'fold' has a default that must not be used,
 * and 'room' has none, which gives an empty text.
 */
const ExtraFields = [
  { ExtraFieldId: 'rack', Name: 'Rack', Target: 1, Type: 0, DefaultValue: 'A' },
  { ExtraFieldId: 'fold', Name: 'Fold', Target: 1, Type: 1, DefaultValue: '["Yes"]' },
  { ExtraFieldId: 'room', Name: 'Room', Target: 0, Type: 0 },
  { ExtraFieldId: 'room', Name: 'Room', Target: 0, Type: 0 },
];

describe('the defaults that follow the session', () => {
  it('give a slot for each extra field, with a value for text fields only', () => {
    const { factory } = entityWorld({ company: { ExtraFields } });
    const slots = [...factory.createTransaction().ExtraDataArray, ...factory.createContact().ExtraDataArray];
    expect(slots.map(({ Key, Value }) => [Key, Value])).toEqual([
      ['rack', 'A'],
      ['fold', undefined],
      ['room', ''],
    ]);
  });

  it("give a sale the register's default customer, while the register names one", () => {
    const { factory, state } = entityWorld();
    // The sale looks at the current register while it is created, so the register is put into the
    // state first.
    const register = (state.currentRegister = factory.createRegister());
    register.DefaultCustomer = factory.createContact();
    expect(factory.createTransaction().Customer).toBeNull();

    // The customer object alone is not enough; the default applies once its key is set too.
    register.DefaultCustomerId = register.DefaultCustomer.ContactId;
    expect(factory.createTransaction().Customer).toBe(register.DefaultCustomer);
    // A stored sale without a customer must not pick up the default.
    expect(filled(factory.createTransaction(), { Customer: null }).Customer).toBeNull();
  });

  it("give a new store, schedule and time log the current ones' settings", () => {
    const settings = { TimeZoneId: 'Australia/Sydney', STDMinutes: 600, CurrencyCode: 'AUD', FirstDayOfWeek: 1 };
    // The 5 is there to show what is not taken over: the new store keeps its own 80.
    const { factory } = entityWorld({ company: { MinBreakPerDay: 30 }, store: { ...settings, ProductionPerHour: 5 } });
    expect(factory.createStore()).toMatchObject({ ...settings, ProductionPerHour: 80 });
    expect(factory.createUserScheduleRange().StoreId).toBe('store');
    expect(factory.createDailyTimeLog().MinBreakPerDay).toBe(30);
  });
});
