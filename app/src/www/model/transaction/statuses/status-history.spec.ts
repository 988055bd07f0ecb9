/*
 * Checks which statuses a transaction collects as it is opened, worked on, handed over, paid and
 * edited, and which of them it stands at. The tests build sales from bare lines in a shop opened
 * anew each time, call the sale's own methods and compare the history by name. The sums behind
 * those steps, such as average progress and what is collected, are tested too, because they decide
 * when an order is done. Nothing is submitted here.
 */
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { beforeEach, describe, expect, it } from 'vitest';
import { unitsOf } from '../progress';
import { line, openShop, type Shop } from '../testing/shop';
import type { Transaction } from '../transaction';
import { TransactionStatusCode as Status } from '../transaction-status';

/**
 * Turns the codes into their names through the enum's reverse mapping, so that a failure can be
 * read. A row without a status shows as ALL.
 */
const history = (sale: Transaction) => sale.TransactionStatuses.map((row) => Status[row.Status ?? Status.ALL]);
/**
 * Lines made here cost 0. With nothing due, finishing the work is enough to bring PAID and
 * COMPLETED as well.
 */
const collected = (fields = {}) => line(0, fields, { CollectionTracking: true });
const processed = (fields = {}) => line(0, fields, { ProgressTracking: true });

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});

describe('the history of a transaction', () => {
  // Columns are the type, the statuses already there and the expected history. An invoice does not
  // repeat its opening status, while a quote adds a second QUOTE.
  it.each([
    [TransactionType.Invoice, [], ['COLLECTEDBYSTORE']],
    [TransactionType.Invoice, [Status.COLLECTEDBYSTORE], ['COLLECTEDBYSTORE']],
    [TransactionType.Quote, [Status.QUOTE], ['QUOTE', 'QUOTE']],
    [TransactionType.PickupDelivery, [], ['BOOKED']],
    [TransactionType.DropDelivery, [], ['DROPPED']],
  ])('opens for type %i after %j with %j', (type, before, expected) => {
    const sale = shop.sale([collected()], { TransactionType: type });
    for (const code of before) sale.addStatus(code);
    sale.addInitialStatus();
    expect(history(sale)).toEqual(expected);
  });

  it('has a return with the customer, and has yet to hand over what is taken in exchange', () => {
    const work = () => line(0, {}, { ProgressTracking: true, CollectionTracking: true });
    const sale = shop.sale([work()]);
    sale.markProcessed(100);
    sale.markCollected();
    const returned = sale.getRefundReturn(Status.RETURNED);
    const exchange = sale.remade(returned);
    // This line makes the difference between the two: its unit is neither processed nor collected,
    // so the exchange opens with the store and is not withdrawn.
    exchange.addTransactionDetail(shop.sale([work()]).TransactionDetails[0], { persist: false });
    for (const each of [returned, exchange]) each.addInitialStatus();
    expect([history(returned), returned.isWithdrawn]).toEqual([['RETURNED', 'COLLECTEDBYCUSTOMER'], true]);
    expect([history(exchange), exchange.isWithdrawn]).toEqual([['RETURNED', 'COLLECTEDBYSTORE'], false]);
  });

  // The first row meets every condition: delivered, the same delivery time, untracked goods. Each
  // of the others breaks one of them, and the new goods then do not count as handed over.
  it.each([
    ['an order that was delivered', [Status.COLLECTEDBYCUSTOMER], 15, {}, ['RETURNED', 'COLLECTEDBYCUSTOMER']],
    ['one whose goods are yet to come', [], 15, {}, ['RETURNED']],
    ['one for which another trip is agreed', [Status.COLLECTEDBYCUSTOMER], 17, {}, ['RETURNED']],
    ['one against work', [Status.COLLECTEDBYCUSTOMER], 15, { ProgressTracking: true }, ['RETURNED']],
  ])('leaves untracked goods for the driver, unless they are swapped for %s', (_, codes, hour, item, expected) => {
    const DeliveryDateTime = dayjs('2024-03-05T15:00');
    const order = shop.sale([line(12)], { DeliveryDateTime });
    for (const code of codes) order.addStatus(code);
    const exchange = order.getRefundReturn(Status.RETURNED);
    exchange.addTransactionDetail(shop.sale([line(9, {}, item)]).TransactionDetails[0], { persist: false });
    exchange.DeliveryDateTime = DeliveryDateTime.hour(hour);
    shop.state.putInHand({ currentTransaction: exchange, returnOrRefundingTransaction: order });
    exchange.addInitialStatus();
    expect(history(exchange)).toEqual(expected);
  });

  it('follows processing up to 100 percent of each unit, and no further', () => {
    const sale = shop.sale([processed({ Quantity: 2 })]);
    // Each call applies to both units. 50 is added in full, of 70 only the missing 50 fits, and 10
    // finds nothing left, which makes four rows of 50.
    for (const percent of [50, 70, 10]) sale.markProcessed(percent);
    expect(sale.TransactionDetails[0].Processes.map((row) => row.PercentageProcessed)).toEqual([50, 50, 50, 50]);
    expect(history(sale)).toEqual(['PROGRESSED', 'DONE', 'PAID', 'COMPLETED']);
    expect(sale.LastStatus).toMatchObject({ Status: Status.COMPLETED, StatusBy: 'sam' });
  });

  it.each([
    [0, 'PAID'],
    [12, 'EDITED'],
  ])('with %i due, an order that was paid while it was being edited stands as %s', (price, expected) => {
    const sale = shop.sale([line(price)]);
    for (const code of [Status.EDITED, Status.PAID]) sale.addStatus(code);
    // Both rows are added at nearly the same moment, so the edit is set back to make the payment
    // clearly the later one. With 12 still due, that payment does not settle the order and EDITED
    // stands.
    sale.TransactionStatuses[0].StatusDateTime = dayjs().subtract(5, 'minutes');
    expect(Status[sale.StandingStatus?.Status ?? Status.ALL]).toBe(expected);
  });

  it('stays voided, and owes nothing, when it is edited', () => {
    const sale = shop.sale([line(12)]);
    for (const code of [Status.VOIDED, Status.EDITED]) sale.addStatus(code);
    // The line of 12 was never paid, yet the void outweighs the later edit and leaves nothing
    // owing.
    expect(sale).toMatchObject({ StandingStatus: { Status: Status.VOIDED }, amountOwing: 0, takesWork: false });
  });

  it('uses a single-use label once', () => {
    const sale = shop.sale([processed({ Quantity: 2 })]);
    sale.markProcessed(30, '', 'press');
    sale.markProcessed(30, '', 'press');
    // The second scan adds nothing, or each unit would stand at 60. Entry 0 is skipped because the
    // array is indexed by unit number, which starts at 1.
    expect(sale.TransactionDetails[0].ProcessesArray.slice(1)).toEqual([30, 30]);
    const withAnother = shop.sale([...sale.TransactionDetails, processed()]);
    expect(withAnother.isLabelUsedUp('press')).toBe(false);
    // The only unit the label was not used on has gone back, so no unit is left that could still
    // take it.
    withAnother.TransactionDetails[1].WentBack = 1;
    expect(withAnother.isLabelUsedUp('press')).toBe(true);
  });

  it('is paid until everything is collected; grouped lines go with their head', () => {
    const sale = shop.sale([
      collected({ Quantity: 2, GroupId: 1, Collections: [{ Id: 2 }] }),
      collected({ GroupId: 1 }),
    ]);
    // Unit 1 is still to be handed over, so full payment gives PAID only. COMPLETED follows with
    // the collection.
    sale.addPaidOrCompletedStatusUponFullPayment();
    sale.markCollected('N/A');
    expect(history(sale)).toEqual(['PAID', 'COLLECTEDBYCUSTOMER', 'COMPLETED']);
    // Unit 2 keeps its row and only unit 1 gets a new one, where "N/A" is stored as no note. The
    // grouped line gets no row of its own.
    expect(sale.TransactionDetails.map((row) => row.Collections)).toMatchObject([
      [{ Id: 2 }, { Id: 1, UserId: 'sam', Notes: undefined }],
      [],
    ]);
  });

  it('weighs progress by turnaround time', () => {
    const done = processed({ TurnaroundTimeMinutes: 20, Processes: [{ Id: 1, PercentageProcessed: 100 }] });
    // 20 minutes are done and 10 are not: 20 × 100 / 30 = 66.67. Counting the lines alike would
    // give 50.
    expect(shop.sale([done, processed({ TurnaroundTimeMinutes: 10 })]).AveragePercentProcessed).toBe(66.67);
  });

  it('ends where the order does after an edit has taken off a unit', () => {
    // Unit numbers stay with their units. Of three, unit 2 was taken off, so the remaining two are
    // 1 and 3, and the finished third one makes 50 percent.
    const third = { Processes: [{ Id: 3, PercentageProcessed: 100 }] };
    const sale = shop.sale([processed({ Quantity: 2, ...third })]);
    expect([sale.AveragePercentProcessed, unitsOf(sale.TransactionDetails[0])]).toEqual([50, [1, 3]]);
    sale.markProcessed(100, '', null);
    expect([sale.AveragePercentProcessed, history(sale)]).toEqual([100, ['DONE', 'PAID', 'COMPLETED']]);

    // Three units were handed over and two are left. More collections than units still count as
    // fully collected.
    const handedOver = collected({ Quantity: 2, Collections: [{ Id: 3 }, { Id: 1 }, { Id: 2 }] });
    expect(shop.sale([handedOver]).TransactionDetails[0].FullyCollected).toBe(true);
    expect(shop.sale([handedOver, collected()])).toMatchObject({ FullyCollected: false });
    expect(shop.sale([collected({ Collections: [{ Id: 2 }] })])).toMatchObject({ FullyCollected: true });
  });

  it('is fully collected with its last tracked unit and, where none is tracked, with its last label', () => {
    // The second line tracks no collection. As long as another line does, that other one decides:
    // one of its two units is not enough, both are.
    const sale = shop.sale([collected({ Quantity: 2 }), processed({ Collections: [{ Id: 1 }] })]);
    const hand = (...Collections: object[]) => {
      const lines = [{ ...sale.TransactionDetails[0], Collections }, sale.TransactionDetails[1]];
      return shop.sale(lines).hasNoUnitLeft;
    };
    expect([hand(), hand({ Id: 1 }), hand({ Id: 1 }, { Id: 2 })]).toEqual([false, false, true]);

    // No line tracks collection here, so the labels count instead, and both units must have
    // theirs.
    const untracked = [[{ Id: 2 }], [{ Id: 2 }, { Id: 1 }]].map((Collections) =>
      processed({ Quantity: 2, Collections }),
    );
    expect(untracked.map((line) => shop.sale([line]).hasNoUnitLeft)).toEqual([false, true]);
  });

  it('keeps the progress of a list row until a refresh is forced', () => {
    // The stored sums say finished, while the lines carry no processing or collection at all. The
    // sums win until a forced refresh counts the lines.
    const sale = shop.sale([processed(), collected()], {
      Id: 1,
      Calc_AveragePercentProcessed: 100,
      Calc_TotalItemCollected: 1,
    });
    expect(sale).toMatchObject({ IsDone: true, FullyCollected: true });
    sale.refreshAverageProcessed(true);
    sale.refreshTotalCollected(true);
    expect(sale).toMatchObject({ IsDone: false, FullyCollected: false });
  });
});
