/*
 * Runs subscriptions through the backend from their posting to the orders that billing raises.
 * Most tests store a subscriber whose `NextDueDateTime` has come, call `company.advance` to let
 * the billing tick run, and then read the company's sales. How many orders appear follows from the
 * interval and from how far back the due date lies, so tests that want a single order choose a
 * moment less than one interval ago.
 */
import dayjs from 'dayjs';
import { describe, expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { useBackend } from '../testing/test-backend';

const { open } = useBackend();

const TransactionCopy = JSON.stringify({ TransactionId: 'template', Calc_TotalCalculatedIncludingTax: 5 });

function weekly(fields: object) {
  const [SubscriberId, ContactId] = [crypto.randomUUID(), crypto.randomUUID()];
  // New ids on each call keep several subscribers in one test apart. `fields` comes last so that
  // it can replace the defaults; a monthly schedule has to set `Days` to 0, or the 7 days would
  // count as well.
  return { SubscriberId, ContactId, Name: 'Weekly', IsActive: true, Days: 7, TransactionCopy, ...fields };
}

it('notes a payment at the counter on its subscription, once', async () => {
  const { client } = await open();
  const [SubscriberId, ContactId, TransactionId] = Array.from({ length: 3 }, () => crypto.randomUUID());
  const subscriber = { SubscriberId, ContactId, Name: 'Weekly shirts', TransactionCopy, FailedAttempts: 2 };
  await client.post('Subscribers', subscriber);

  const report = () => client.post('Subscribers/ProcessSubscription?amountPaid=26.5', { TransactionId, SubscriberId });
  // The second report finds the stored payment and returns early. That shows in the revision
  // below: creation and one update make 2, and another update would make it 3.
  expect([await report(), await report()]).toEqual([true, true]);
  // Posting it again answers the stored record.
  expect(await client.post('Subscribers', subscriber)).toMatchObject({ FailedAttempts: 0, Revision: 2 });
});

it('refuses an unreadable sale, bills past one that is stored, and spreads a backlog over ticks', async () => {
  const { company, client } = await open();
  // Daily bills then fall due from 119.5 down to 0.5 days ago, which makes 120. The half day keeps
  // the count the same when the clocks change by an hour in between.
  const NextDueDateTime = dayjs()
    .subtract(119.5 * 24, 'hours')
    .toISOString();
  const daily = (copy: string) => weekly({ Days: 1, NextDueDateTime, TransactionCopy: copy });
  expect(await client.post('Subscribers', daily('{"cut'))).toHaveProperty('Error');
  // The route has just refused this copy, so it is stored directly. Billing must pass over it and
  // still reach the readable one.
  await company.add('Subscribers', daily('{"cut'));
  await client.post('Subscribers', daily(TransactionCopy));

  // A tick raises at most 100 bills, so the second adds the remaining 20 and the third finds
  // nothing due.
  for (const billed of [100, 120, 120]) {
    await company.advance(0);
    expect(await company.sales()).toHaveLength(billed);
  }
});

it("bills at the same time of the store's day, on the same day of each month that has it", async () => {
  const { company, client } = await open();
  await company.patch('Stores', company.storeId, { TimeZoneId: 'AUS Eastern Standard Time' });
  // This is 31 January, 09:00 in Sydney. The bills below are at 09:00 on 28 February, 31 March and
  // 30 April there: the short month does not pull March back to the 28th, and the UTC hour moves
  // from 22 to 23 once summer time has ended.
  const StartDate = '2026-01-30T22:00:00.000Z';
  await client.post('Subscribers', weekly({ Days: 0, Months: 1, StartDate, NextDueDateTime: StartDate }));
  await company.advance(0);
  // Later months may have fallen due as well, so only the earliest four are compared.
  const bills = await company.sales<{ TransactionDateTime: string }>();
  expect(
    bills
      .map(({ TransactionDateTime }) => TransactionDateTime)
      .sort()
      .slice(0, 4),
  ).toEqual([
    '2026-01-30T22:00:00.000Z',
    '2026-02-27T22:00:00.000Z',
    '2026-03-30T22:00:00.000Z',
    '2026-04-29T23:00:00.000Z',
  ]);
});

it('gives a recurring order for the workroom the due date of its template, or else one that a register offers', async () => {
  const { company, client } = await open();
  const at = dayjs().subtract(1, 'hour');
  const details = { TransactionDetails: [{ Item: { DueDateTimeTracking: true } }] };
  const own = { ...details, TransactionDateTime: at.toISOString(), DueDateTime: at.add(49, 'hours').toISOString() };
  // In turn: work that needs no due date, work that brings its own, and work that needs one but
  // has none.
  for (const template of [{ TransactionDetails: [{ Item: {} }] }, own, details]) {
    await client.post(
      'Subscribers',
      weekly({
        NextDueDateTime: at.toISOString(),
        TransactionCopy: JSON.stringify({ TransactionId: 'template', ...template }),
      }),
    );
  }
  // The fixed weekday is that of the order itself, so the day offered is a full week later, not
  // the same day.
  await company.patch('Registers', 'Front counter', {
    DueDateTimeDelay: JSON.stringify({ FixedDay: at.day() }),
  });
  await company.advance(0);
  const due = (await company.sales<{ DueDateTime: string | null }>()).map(({ DueDateTime }) => DueDateTime);
  // Sorting compares as text, where "null" comes after the digits of a date, so the order without
  // a due date is last.
  expect(due.sort()).toEqual([at.add(49, 'hours').toISOString(), at.add(7, 'days').toISOString(), null]);
});

// Registers that all name one store overrule the template. Where they differ, the template's store
// counts only while some register still names it: 'plant' is kept beside a register that sends to
// 'plant', and becomes null when the only store named is 'north'.
it.each([
  ['all registers send their work there', ['plant', 'plant'], null, 'plant'],
  ['the register that it was made at does', ['', 'plant'], 'plant', 'plant'],
  ['another register does', ['', 'plant'], null, null],
  ['that register now sends it elsewhere', ['', 'north'], 'plant', null],
  ['no register does so any more', ['', ''], 'plant', null],
])('decides whether a recurring order goes to the workroom: %s', async (_, usual, OutsourcedStoreId, worker) => {
  const { company, client } = await open();
  const [{ RegisterId }, ...others] = await company.records<{ RegisterId: string }>('Registers');
  // The rule compares registers with each other, so it takes two of them, and one is added where
  // the company has a single one.
  const second = others.at(0) ?? (await company.add<{ RegisterId: string }>('Registers', { Name: 'Second' }));
  for (const [index, id] of [RegisterId, second.RegisterId].entries()) {
    const OutsourcingSettingsJson = JSON.stringify({ DefaultStoreId: usual[index] });
    await company.patch('Registers', id, { OutsourcingSettingsJson });
  }
  await client.post(
    'Subscribers',
    weekly({
      NextDueDateTime: dayjs().toISOString(),
      TransactionCopy: JSON.stringify({ TransactionId: 'template', OutsourcedStoreId }),
    }),
  );
  await company.advance(0);
  expect(await company.sales()).toMatchObject([{ OutsourcedStoreId: worker }]);
});

it("bills the customer's group of that day, or the one that was linked, and plans nobody who has left", async () => {
  const { company, client } = await open();
  const contact = (name: string, fields: Row = {}) => company.patch<Row>('Contacts', name, fields);
  const [daniel, alice, hotel] = [await contact('Daniel Okafor'), await contact('Alice Morgan'), 'Seaview Hotel'];
  // `PickupBy` and `DeliveryBy` hold a `UserId`, while the membership that is ended here has a key
  // of its own, `StoreUserId`.
  const [leaver, stayer] = await company.records<Row>('StoreUsers');
  await company.patch('StoreUsers', String(leaver['StoreUserId']), { IsActive: false });
  // Without fields, the helper serves to look up a record by its name.
  const linkedGroupId = (await contact(hotel))['ContactId'];
  const yesterday = dayjs().subtract(1, 'day').toISOString();
  // The random group stands for what the customer belonged to when the template was made. It must
  // not turn up in any order; only `linkedGroupId` outlasts a change of group.
  const template = {
    TransactionId: 'template',
    TransactionDateTime: yesterday,
    CustomerGroupContactId: crypto.randomUUID(),
    PickupBy: leaver['UserId'],
    DeliveryBy: stayer['UserId'],
  };
  for (const [customer, own] of [[daniel], [alice], [alice, { linkedGroupId }]]) {
    await client.post(
      'Subscribers',
      weekly({
        ContactId: customer?.['ContactId'],
        NextDueDateTime: yesterday,
        TransactionCopy: JSON.stringify({ ...template, ...own }),
      }),
    );
  }
  await company.advance(0);
  const orders = await company.sales<Row>();
  // Daniel's order gets his present group, Alice's gets none, and her second gets the linked one.
  // Both sides are sorted because the order of the sales does not matter.
  expect(orders.map((order) => order['CustomerGroupContactId'] ?? null).sort()).toEqual(
    [daniel['ContactGroupId'], null, linkedGroupId].sort(),
  );
  // The array's length is compared too, so this also proves that there are exactly three orders.
  expect(orders).toMatchObject(Array(3).fill({ PickupBy: null, DeliveryBy: stayer['UserId'] }));
});

it('pauses what falls due for a customer who was deleted while the till was offline', async () => {
  const { company, client } = await open();
  const { ContactId } = await company.patch<{ ContactId: string }>('Contacts', 'Ben Carter', { IsDeleted: true });
  await client.post('Subscribers', weekly({ ContactId, NextDueDateTime: dayjs().toISOString() }));
  await company.advance(1);
  expect(await company.sales()).toEqual([]);
  expect(await company.records('Subscribers')).toMatchObject([{ IsActive: false }]);
});

describe('recurring orders', () => {
  // Stores are saved under the listed name, but dayjs needs the IANA one to convert readings.
  const ZONES = { 'AUS Eastern Standard Time': 'Australia/Sydney', 'Eastern Standard Time': 'America/New_York' };
  const SHOP = { zone: 'AUS Eastern Standard Time', start: '2026-03-30T15:10:20', interval: { Days: 7 } } as const;

  // Dates are readings of the store's own clock, and each expected row is one order, with its
  // columns in the order of the planned fields. In the daily case, the order of Saturday 10
  // January would be due on Sunday the 11th and moves to Monday the 12th, where Sunday's order is
  // due anyway. In the monthly case with a due date, 5 February plus three days is a Sunday, which
  // gives the 9th.
  it.each<[string, { zone: keyof typeof ZONES; start: string; interval: object; made?: string }, object, string[][]]>([
    [
      'in Sydney, over the end of summer time, though it was late and Sundays are skipped',
      SHOP,
      { PickupDateTime: '2026-04-01T09:00', DueDateTime: '2026-04-04T23:00' },
      [
        ['2026-04-01T09:00', '2026-04-04T23:00'],
        ['2026-04-08T09:00', '2026-04-11T23:00'],
        ['2026-04-15T09:00', '2026-04-18T23:00'],
        ['2026-04-22T09:00', '2026-04-25T23:00'],
      ],
    ],
    [
      'in New York, over the start of it, from a template that was made days before',
      { ...SHOP, zone: 'Eastern Standard Time', start: '2026-03-05T18:30', made: '2026-03-02T10:59:31' },
      { PickupDateTime: '2026-03-04T09:00', DeliveryDateTime: '2026-03-06T16:00' },
      [
        ['2026-03-11T09:00', '2026-03-13T16:00'],
        ['2026-03-18T09:00', '2026-03-20T16:00'],
        ['2026-03-25T09:00', '2026-03-27T16:00'],
      ],
    ],
    [
      'of a month, on the same weekday',
      { ...SHOP, start: '2026-01-05T12:00', interval: { Months: 1 } },
      { PickupDateTime: '2026-01-07T09:00' },
      [['2026-01-07T09:00'], ['2026-02-11T09:00'], ['2026-03-11T09:00'], ['2026-04-08T09:00']],
    ],
    [
      'of a month, with as many days for the work as the first',
      { ...SHOP, start: '2026-01-05T12:00', interval: { Months: 1 } },
      { DueDateTime: '2026-01-08T12:00' },
      [['2026-01-08T12:00'], ['2026-02-09T12:00'], ['2026-03-09T12:00'], ['2026-04-08T12:00']],
    ],
    [
      'of a month, delivered on the same weekday and no sooner than the first',
      { ...SHOP, start: '2026-01-05T12:00', interval: { Months: 1 } },
      { DeliveryDateTime: '2026-01-08T12:00', DueDateTime: '2026-01-08T09:00' },
      [
        ['2026-01-08T12:00', '2026-01-08T09:00'],
        ['2026-02-12T12:00', '2026-02-12T09:00'],
        ['2026-03-12T12:00', '2026-03-12T09:00'],
      ],
    ],
    [
      'of a day, but never on a skipped one',
      { ...SHOP, start: '2026-01-08T12:00', interval: { Days: 1 } },
      { DueDateTime: '2026-01-09T16:00', PickupDateTime: '2026-01-08T11:58' },
      [
        ['2026-01-09T16:00', '2026-01-08T11:58'],
        ['2026-01-10T16:00', '2026-01-09T11:58'],
        ['2026-01-12T16:00', '2026-01-10T11:58'],
        ['2026-01-12T16:00', '2026-01-12T11:58'],
      ],
    ],
  ])('come at the hour that was chosen: %s', async (_, { zone, start, interval, made = start }, planned, expected) => {
    const { company, client } = await open();
    await company.patch('Stores', company.storeId, { TimeZoneId: zone });
    // Day 0 is Sunday. Delivery gets no offset, so no day is skipped for it.
    const offset = JSON.stringify({ SkipDays: [0] });
    await company.patch('Registers', 'Front counter', { DueDateTimeDelay: offset, PickupDateTimeDelay: offset });
    const moment = (reading: string) => dayjs.tz(reading, ZONES[zone]).toISOString();
    const moments = Object.fromEntries<string>(
      Object.entries<string>({ ...planned }).map(([field, reading]) => [field, moment(reading)]),
    );
    // The booking sits on a line and not on the order, to show that the dates of lines are planned
    // too.
    const lines = [{ Item: { DueDateTimeTracking: true }, BookingDateTime: moments['PickupDateTime'] }];
    const template = { TransactionId: 'template', TransactionDateTime: moment(made), TransactionDetails: lines };
    await client.post('Subscribers', {
      SubscriberId: crypto.randomUUID(),
      ContactId: crypto.randomUUID(),
      Name: 'Laundry',
      IsActive: true,
      ...interval,
      StartDate: moment(start),
      NextDueDateTime: moment(start),
      TransactionCopy: JSON.stringify({ ...template, ...moments }),
    });
    await company.advance(0);

    const sales = await company.sales<Record<string, string>>();
    // ISO texts in UTC sort by time.
    const orders = sales.toSorted((a, b) => a['TransactionDateTime'].localeCompare(b['TransactionDateTime']));
    const shown = (date: string) => dayjs(date).tz(ZONES[zone]).format('YYYY-MM-DDTHH:mm');
    const fields = Object.keys(planned);
    expect(orders.slice(0, expected.length).map((order) => fields.map((field) => shown(order[field])))).toEqual(
      expected,
    );
    const [{ BookingDateTime }] = orders[0]['TransactionDetails'] as unknown as Row[];
    // In the New York case even the first order is a week past its template, because the pickup
    // planned there came before the order. The line's booking must have moved by the same week.
    expect(BookingDateTime).toBe(orders[0]['PickupDateTime']);
  });
});
