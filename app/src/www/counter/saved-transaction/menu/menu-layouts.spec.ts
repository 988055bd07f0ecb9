/*
 * Checks which entries come out for a given sale, role and store, by running `menuGroups` with the
 * real rules behind it. The cases change a few details of one base situation: a sale of store
 * main, on account, with one tracked line, seen from main by a role with every right. Labels are
 * joined into one string before they are compared, so their order counts as much as their
 * presence.
 */
import type { Capabilities } from '@model/access/capabilities';
import type { Register } from '@model/register/register';
import { line, openShop } from '@model/transaction/testing/shop';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { describe, expect, it } from 'vitest';
import { menuGroups, type MenuMode } from './menu-layouts';
import type { MenuSituation } from './menu-rules';

const TRACKED = { ProgressTracking: true, CollectionTracking: true };
const MESSAGES = ['print', 'email', 'text', 'api'];
/**
 * Builds the status list of a sale. Spread into the fields, it replaces the on-account status of
 * the base sale.
 */
const has = (...codes: Status[]) => ({ TransactionStatuses: codes.map((code) => ({ Status: code })) });
/**
 * The proxy answers true for every key but those named, so `allBut()` grants everything without a
 * list of rights to keep up. A plain `{}` is the opposite: each right reads as undefined.
 */
const allBut = (...refused: string[]) =>
  new Proxy<Capabilities>({}, { get: (_, key: string) => !refused.includes(key) });
const PAID = { ...has(Status.PAID), Payments: [{ Amount: 10 }] };
const DONE = { TransactionDetails: [line(10, { Processes: [{ Id: 1, PercentageProcessed: 100 }] }, TRACKED)] };
/**
 * North owns the sale and main does the work. Seen from main, that leaves marking, the notice
 * about the owner and the return.
 */
const OUTSOURCED_TO_US = { StoreId: 'north', OutsourcedStoreId: 'main' };

/**
 * `fields` are spread after the defaults of the sale, and `changes` after those of the situation,
 * so both can override them.
 */
function entries(mode: MenuMode, fields: object, changes: Partial<MenuSituation> = {}, switches: object = {}) {
  const shop = openShop();
  const QuickActionSettings = Object.assign(shop.factory.createQuickActionSettings(), switches);
  return menuGroups(mode, {
    sale: shop.sale([line(10, {}, TRACKED)], { StoreId: 'main', ...has(Status.ONACCOUNT), ...fields }),
    register: { QuickActionSettings, RegisterPaymentMethods: [{}], RegisterExtraFields: [] } as unknown as Register,
    role: allBut(),
    storeId: 'main',
    storeCount: 1,
    isOnline: true,
    storeName: String,
    ...changes,
  }).flat();
}

/** The labels besides those of the templates. */
function labels(...situation: Parameters<typeof entries>): string {
  // Message entries are dropped by action, not by label, because their labels differ between the
  // modes.
  return entries(...situation)
    .flatMap(({ action, label }) => (MESSAGES.includes(action) ? [] : label))
    .join(', ');
}

describe('the transaction menu', () => {
  it.each<[string, MenuMode, object, Partial<MenuSituation>, string]>([
    [
      'on account',
      'menu',
      {},
      { storeCount: 2 },
      'Mark all done!, Mark all collected!, Edit, Duplicate, Pay, Void, Permanently delete, Outsource to ...',
    ],
    [
      'paid and done',
      'menu',
      { ...PAID, ...DONE },
      {},
      'All done!, Mark all collected!, Edit, Duplicate, Refund / Return, Void, Permanently delete',
    ],
    ['unconfirmed', 'menu', { Confirmed: false }, {}, 'Confirm, Void, Permanently delete'],
    [
      'a parked quote',
      'menu',
      { ...has(Status.PARKED), TransactionType: 1 },
      {},
      'Continue, Convert to invoice, Permanently delete',
    ],
    ['voided', 'menu', has(Status.VOIDED), { role: allBut('canEditVoided') }, 'Permanently delete'],
    [
      'a voided quote',
      'menu',
      { ...has(Status.VOIDED), TransactionType: 1 },
      { role: allBut('canEditVoided') },
      'Convert to invoice, Permanently delete',
    ],
    [
      'outsourced to us',
      'menu',
      OUTSOURCED_TO_US,
      {},
      'Mark all done!, Mark all collected!, Transaction belongs to north, Return back from main',
    ],
    ["another store's", 'menu', { StoreId: 'north' }, {}, 'Transaction belongs to north'],
    ['a role without rights', 'menu', {}, { role: {} }, 'Duplicate, Pay'],
    ['a role without rights', 'quick', DONE, { role: {} }, 'All done, Mark all collected!, Duplicate, Pay'],
    ['on account', 'button', {}, { role: {} }, 'Duplicate, Pay'],
    ['owing, but not on account', 'button', has(Status.COLLECTEDBYSTORE), { role: {} }, 'Duplicate'],
    ['a parked quote', 'button', { ...has(Status.PARKED), TransactionType: 1 }, {}, 'Convert to invoice, Delete'],
  ])('%s, as %s', (_, mode, fields, changes, expected) => {
    expect(labels(mode, fields, changes)).toBe(expected);
  });

  it.each([
    [
      true,
      'Print, Email, Send text, Call API, Mark done!, Mark collected, Edit, Duplicate, Void, Pay, Delete, Return to main',
    ],
    [false, 'Print, Return to main'],
  ])('keeps the buttons of a new sale in their places, and leaves these on when online is %s', (isOnline, on) => {
    const buttons = entries('button', { OutsourcedStoreId: 'north' }, { isOnline });
    // Offline, the ten buttons between Print and Return are disabled but still counted, so the
    // length is 12 in both runs.
    expect(buttons).toHaveLength(12);
    expect(buttons.flatMap(({ label, disabled }) => (disabled ? [] : label)).join(', ')).toBe(on);
  });

  it("leaves out the quick icons that the register's switches turn off", () => {
    // `ContinuePay` works through the rules: `can.pay` needs it, so Pay goes too, though the
    // layout doesn't test that switch itself.
    const off = { MarkDone: false, Edit: false, ContinuePay: false, Delete: false };
    expect(labels('quick', {}, {}, off)).toBe('Mark all collected!, Duplicate, Void transaction');
  });
});
