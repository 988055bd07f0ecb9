/*
 * Checks which parts of an earlier order survive when it is reopened, duplicated or repeated, and
 * which are worked out afresh. The tables state the expected cells for each way; openShop books an
 * order under old conditions, ages it in the backend and then changes the shop around it, and
 * cellsOf reduces the resulting order to the same cells for comparison. The order of those steps
 * matters, since prices, taxes and group are taken from the shop as it stands while the coat is
 * rung. Further tests cover completion, taxes that goods gained later, and a discount that a
 * one-time promotion had displaced.
 */
import { TestBed } from '@angular/core/testing';
import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import type { Tax } from '@model/catalogue/tax';
import { filled } from '@model/entity';
import { TriggerAction } from '@model/templates/trigger-action';
import { HANDED_ON } from '@model/transaction/handed-on';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { describe, expect, it, vi } from 'vitest';
import { openRandomCounter } from './testing/random-sales';

type Way = keyof typeof HANDED_ON;

/**
 * Fresh ids, so neither group can coincide with one the counter already has.
 */
const [OLD_GROUP, NEW_GROUP] = [newGuid(), newGuid()];
const daysFromNow = (days: number) => dayjs().add(days, 'days').startOf('hour');
/** It was made two weeks ago, to be fetched on the next day and done two days later, but not on a Sunday: the shop is closed. */
const [MADE, FETCHED] = [daysFromNow(-14), daysFromNow(-13)];
/**
 * day() is 0 on a Sunday, which is falsy, so a due date that would fall on a Sunday 11 days ago
 * moves to the Monday 10 days ago.
 */
const DUE = daysFromNow(daysFromNow(-11).day() ? -11 : -10);

/** What has changed since: the customer's group, the tax, the staff and the tracking. "Once per customer" has been used. */
const AS_THEN = {
  group: OLD_GROUP,
  coat: 21,
  tax: 10,
  due: DUE,
  fetched: FETCHED,
  hasDriver: true,
  isDone: true,
  isCounted: false,
  minutes: 0,
};
/**
 * The same cells when worked out today. The coat costs its full 28 instead of 21, which was 28
 * less 25%, because the label allows one use per customer and the earlier order took it.
 */
const ANEW = {
  group: NEW_GROUP,
  coat: 28,
  tax: 15,
  due: null,
  fetched: null,
  hasDriver: false,
  isDone: false,
  isCounted: true,
  minutes: 21,
};

/**
 * Ways that go on with the same order expect the old cells, while Duplicate and Schedule expect
 * today's. Continue starts from a parked order and has no due date, although one was patched in.
 * Schedule moves both dates by 14 days, so a pickup of 13 days ago becomes tomorrow's.
 */
const ROWS: Record<
  Way,
  { cells: Record<keyof typeof AS_THEN, unknown>; earlier?: Partial<Transaction>; end?: Status }
> = {
  Edit: { cells: AS_THEN },
  Pay: { cells: AS_THEN },
  Convert: { cells: AS_THEN, earlier: { TransactionType: TransactionType.Quote } },
  Continue: { cells: { ...AS_THEN, due: null }, end: Status.PARKED },
  Duplicate: { cells: ANEW },
  Schedule: { cells: { ...ANEW, due: DUE.add(14, 'days'), fetched: FETCHED.add(14, 'days') } },
};

const cellsOf = (order: Transaction) => {
  const [coat] = order.TransactionDetails;
  // Cuts to the hour, as daysFromNow does, so that minutes can't make equal dates differ. Null and
  // undefined pass through, and the callers turn both into null.
  const shown = (time: Dayjs | null | undefined) => time && dayjs(time).startOf('hour').toISOString();
  return {
    group: order.CustomerGroupContactId ?? null,
    coat: coat.Price,
    tax: coat.TransactionDetailTaxes[0].Rate,
    due: shown(order.DueDateTime) ?? null,
    fetched: shown(order.PickupDateTime) ?? null,
    hasDriver: !!order.PickupBy,
    isDone: coat.Processes.length > 0,
    isCounted: coat.Item.StockTracking,
    minutes: coat.TurnaroundTimeMinutes ?? 0,
  };
};

async function openShop() {
  const counter = await openRandomCounter();
  const { backend, inHand, label, state } = counter;
  // Enabled with a single use per customer, so the discount on the earlier order uses it up for
  // every later one.
  const limited = label('Staff 25%');
  Object.assign(limited.RulesObj, { Enabled: true, MaxUsesPerCustomer: 1 });
  const alice = await counter.customer('nothing');
  const { ContactId } = await counter.customer('nothing', 'Daniel Okafor');
  // Someone other than the user at the till, because this user is deactivated after the order is
  // made.
  const [leaver] = state.Store?.StoreUsers.filter(({ UserId }) => UserId !== state.currentStoreUser?.UserId) ?? [];
  const taxAt = (rate: number) => state.Store?.Taxes.forEach((tax) => (tax.Rate = rate));

  // Puts the old conditions back before booking, so it can be called repeatedly within one test
  // even though each call ends with the new ones.
  const earlierOrder = async ({ earlier, end = Status.ONACCOUNT }: (typeof ROWS)[Way]): Promise<string> => {
    leaver.IsActive = true;
    taxAt(10);
    Object.assign(counter.item('Coat'), { StockTracking: false, ProgressTracking: false });
    await backend.patch('Contacts', ContactId, { ContactGroupId: OLD_GROUP });
    await counter.begin();
    await counter.choose(await counter.contact('Daniel Okafor'));
    await counter.ring('coat');
    const [coat] = inHand().TransactionDetails;
    Object.assign(coat, {
      SurchargeDiscountPercentage: -25,
      SurchargeDiscountLabelId: limited.SurchargeDiscountLabelId,
    });
    Object.assign(inHand(), earlier);
    const id = await counter.close(end);
    // The stored lines are read back because the patch below hands over the whole list: each line
    // keeps its fields and only gains a finished process.
    const { TransactionDetails } = await backend.record<{ TransactionDetails: object[] }>('Transactions', id);
    await backend.patch('Transactions', id, {
      TransactionDateTime: MADE,
      DueDateTime: DUE,
      PickupDateTime: FETCHED,
      PickupBy: leaver.UserId,
      TransactionDetails: TransactionDetails.map((line) => ({
        ...line,
        Processes: [{ Id: 1, PercentageProcessed: 100 }],
      })),
    });

    // From here on the shop is as it is today. This must follow the closing of the order, or the
    // order would be made under the new conditions.
    leaver.IsActive = false;
    taxAt(15);
    Object.assign(counter.item('Coat'), { StockTracking: true, ProgressTracking: true });
    await backend.patch('Contacts', ContactId, { ContactGroupId: NEW_GROUP });
    return id;
  };

  const repeat = (total = 28) => counter.repeat(total);
  return { ...counter, alice, earlierOrder, repeat };
}

it('a completed order stays so when nothing is changed on it, and its customer is told once', async () => {
  const counter = await openRandomCounter();
  const { backend } = counter;
  const actions = vi.spyOn(TestBed.inject(ActionsProvider), 'processAllRegisterTransactionActionsByTrigger');
  const completions = () => actions.mock.calls.filter(([trigger]) => trigger === TriggerAction.TRANSACTION_COMPLETION);
  await counter.ring('hanger');
  const id = await counter.close(Status.PAID);
  // The second pass continues from what the first saved. Closing unchanged restores the completed
  // status without telling the customer again; adding a coat leaves the order uncompleted, and the
  // count stays at 1.
  for (const [isChanged, isCompleted, told] of [
    [false, true, 1],
    [true, false, 1],
  ] as const) {
    await counter.open('Edit', id);
    expect(counter.inHand().IsCompleted).toBe(false);
    if (isChanged) await counter.ring('coat');
    await counter.close(Status.ONACCOUNT);
    const { TransactionStatuses } = await backend.record<Transaction>('Transactions', id);
    expect(TransactionStatuses.some((row) => row.Status === Status.COMPLETED)).toBe(isCompleted);
    expect(completions()).toHaveLength(told);
  }
});

describe('what an earlier order hands on', () => {
  it.each(Object.entries(ROWS) as [Way, (typeof ROWS)[Way]][])('by "%s"', async (way, row) => {
    const counter = await openShop();
    const { alice, inHand, read, repeat } = counter;
    // Schedule is no way of opening: such an order is opened with Edit and then repeated. Each
    // call books a new earlier order, so the second half of the test isn't affected by the first.
    const open = async () => counter.open(way === 'Schedule' ? 'Edit' : way, await counter.earlierOrder(row));
    const { due, fetched, ...cells } = row.cells as typeof AS_THEN;
    const expected = { ...cells, due: due?.toISOString() ?? null, fetched: fetched?.toISOString() ?? null };

    await open();
    expect(cellsOf(way === 'Schedule' ? await repeat() : inHand())).toEqual(expected);

    // It was the wrong customer: neither their group of then nor that of today may be billed for it.
    await open();
    await counter.choose(alice);
    // The corrected order is read back from the backend after closing, so this covers what is
    // saved and not just what is in hand.
    const corrected = way === 'Schedule' ? await repeat() : await read(await counter.close(Status.ONACCOUNT));
    expect(corrected).toMatchObject({ CustomerId: alice.ContactId, IsOnAccount: true });
    expect(cellsOf(corrected)).toEqual({ ...expected, group: null });
  });
});

/** The coat was untaxed when it was ordered. Since then it has been given a first tax, and later a second one. */
it.each([
  ['nothing', { once: [10], twice: [10, 7], total: 28 }],
  ["their group's lack of taxes", { once: [], twice: [], total: 28 }],
  ['a tax of their own', { once: [5], twice: [5], total: 29.4 }],
] as const)('an order from before its goods were taxed, repeated for a customer with %s', async (terms, taxed) => {
  const counter = await openRandomCounter();
  const { close, factory, inHand, item, open, repeat, state } = counter;
  const [first] = state.Store?.Taxes ?? [];
  // Inclusive, so adding it to the coat leaves the total at 28. The customer's own 5% comes on top
  // instead: 28 × 1.05 = 29.4.
  const second = filled(factory.createTax(), { TaxId: 'second', Rate: 7, IsInclusive: true });
  state.Store?.Taxes.push(second);
  const taxWith = (...taxes: Tax[]) => {
    item('Coat').ItemTaxes = taxes.map(({ TaxId }) => TaxId);
    item('Coat').writeTexts();
  };
  const ratesOf = ({ TransactionDetails: lines }: Transaction) =>
    lines.map((line) => line.TransactionDetailTaxes.map(({ Rate }) => Rate));

  taxWith();
  await counter.choose(await counter.customer(terms));
  await counter.ring('coat');
  const untaxed = await close(Status.ONACCOUNT);

  // Edit keeps the order's empty tax list even though the coat is taxed by now, whereas a
  // repetition or a duplicate takes the taxes that apply today.
  taxWith(first);
  await open('Edit', untaxed);
  expect(ratesOf(inHand())).toEqual([[]]);
  expect(ratesOf(await repeat(taxed.total))).toEqual([taxed.once]);
  await open('Duplicate', untaxed);
  expect(ratesOf(inHand())).toEqual([taxed.once]);
  const repetition = await close(Status.ONACCOUNT);

  taxWith(first, second);
  await open('Edit', repetition);
  expect(ratesOf(await repeat(taxed.total))).toEqual([taxed.twice]);
  await open('Duplicate', repetition);
  expect(ratesOf(inHand())).toEqual([taxed.twice]);

  // Taken off by hand, it was meant for these goods.
  Object.assign(inHand().TransactionDetails[0], { TransactionDetailTaxes: [], usualTaxes: undefined });
  // For a customer without special terms, the first untaxed order gained a tax when duplicated.
  // This one was closed while the coat had two taxes, so its empty list is kept.
  await open('Duplicate', await close(Status.ONACCOUNT));
  expect(ratesOf(inHand())).toEqual([[]]);
});

it.each(['10% off each item', '10% off the sale'] as const)(
  'a weekly order costs a customer with %s no more than usual when a promotion for once has covered that',
  async (terms) => {
    const counter = await openShop();
    const { ContactId } = await counter.customer(terms, 'Daniel Okafor');
    const id = await counter.earlierOrder({ cells: AS_THEN });
    // earlierOrder ends by putting the customer into the new group, so the group can be removed
    // only after it.
    await counter.backend.patch('Contacts', ContactId, { ContactGroupId: null });
    for (const way of ['Edit', 'Pay'] as const) {
      await counter.open(way, id);
      // The earlier price was 21 under the promotion. The repetition can't use that again and
      // falls back on the customer's own 10%: 28 × 0.9 = 25.2.
      expect((await counter.repeat(25.2)).TotalDue).toBe(25.2);
    }
  },
);
