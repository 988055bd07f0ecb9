/*
 * Runs each function in FIRES against four stored sales and compares the triggers it returns with
 * a row of the expected table. A sale is built from a percentage of work done and a list of
 * statuses, and the triggers are shortened to names in one string, so their order is tested too.
 * No action is run here. The table is typed by the keys of FIRES, so a way of storing without a
 * row does not compile.
 */
import { TriggerAction } from '@model/templates/trigger-action';
import { line, openShop } from '@model/transaction/testing/shop';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { expect, it } from 'vitest';
import { FIRES } from './event-actions';

const IN_WORK = [Status.ONACCOUNT, Status.PROGRESSED];
const READY = [Status.ONACCOUNT, Status.DONE];
const OVER = [...READY, Status.COLLECTEDBYCUSTOMER, Status.PAID, Status.COMPLETED];

/** What fires for an order in work, one that is ready, one that was ready before, and one that is handed over and paid. */
const TABLE: Record<keyof typeof FIRES, [inWork: string, ready: string, wasReady: string, over: string]> = {
  saleClosed: ['', '', '', 'COMPLETION'],
  goodsTakenOff: ['', 'DONE', '', ''],
  settled: ['', '', '', 'COMPLETION'],
  handedOver: ['ITEM', 'ITEM', 'ITEM', 'ALL_ITEMS ITEM COMPLETION'],
  allDone: ['PROCESSED', 'DONE PROCESSED', 'PROCESSED', 'DONE PROCESSED COMPLETION'],
  unitsDone: ['PROCESSED', 'PROCESSED DONE', 'PROCESSED', 'PROCESSED DONE'],
  labelScanned: ['', 'DONE', '', 'DONE'],
  confirmed: ['CONFIRMATION', 'CONFIRMATION', 'CONFIRMATION', 'CONFIRMATION'],
  dueDateMoved: ['EDIT_CONTINUE', 'EDIT_CONTINUE', 'EDIT_CONTINUE', 'EDIT_CONTINUE'],
};

it.each(Object.entries(TABLE))('the register’s actions that fire once it is stored: %s', (way, expected) => {
  const shop = openShop();
  const order = (percent: number, codes: Status[]) => {
    const Processes = [{ Id: 1, PercentageProcessed: percent }];
    // Compared by identity: only the OVER constant itself brings a collection, not another array
    // with the same codes.
    const Collections = codes === OVER ? [{ Id: 1 }] : [];
    const shirt = line(0, { Processes, Collections }, { ProgressTracking: true, CollectionTracking: true });
    return shop.sale([shirt], { TransactionStatuses: codes.map((code) => ({ Status: code })) });
  };
  // ITEM_COLLECTION is cut to ITEM, and TRANSACTION_DONE to DONE.
  const fired = (sale: ReturnType<typeof order>, before = {}) =>
    FIRES[way as keyof typeof FIRES](sale, before)
      .map((trigger) => TriggerAction[trigger].replace(/^TRANSACTION_|_(COLLECTION|TRANSACTION)$/g, ''))
      .join(' ');
  // The second and third differ in `wasDone` alone.
  expect([
    fired(order(50, IN_WORK)),
    fired(order(100, READY)),
    fired(order(100, READY), { wasDone: true }),
    fired(order(100, OVER)),
  ]).toEqual(expected);
});
