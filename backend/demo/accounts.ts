/*
 * Gives the demo store customers with a history: orders on account that are partly billed,
 * newcomers with paid orders, and two subscriptions. `order` places a sale a number of days back
 * and returns the stored transaction, which `bill` and `subscribe` then build on. Sales therefore
 * have to exist before their invoice or subscription.
 */
import { randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { saveInvoice } from '../invoices/invoices';
import { introduceSubscriber } from '../subscribers/subscribers';
import type { OrderRequest, OrderState } from '../testing/controls-types';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { openCounter } from './counter';
import { addNewcomer } from './customers';
import { placeOrder } from './place-order';

type Lines = OrderRequest['lines'];

const LINEN: Lines = [
  { item: 'Sheet set', quantity: 6 },
  { item: 'Tablecloth', quantity: 8 },
];
const UNIFORMS: Lines = [
  { item: 'Shirt', quantity: 5, discount: 'Staff 25%' },
  { item: 'Trousers', quantity: 2 },
];
const WEEKLY_SHIRTS: Lines = [{ item: 'Shirt', quantity: 5 }];
/**
 * `daysAgo` dates both the customer and the order, so no newcomer orders before being added.
 */
const NEWCOMERS = [
  { name: ['Maya', 'Hughes'], phone: '0491570159', daysAgo: 5, lines: [{ item: 'Coat', discount: 'Seniors 10%' }] },
  { name: ['Tom', 'Becker'], phone: '0491570110', daysAgo: 2, lines: [{ item: 'Jacket' }, { item: 'Tie' }] },
  { name: ['Lena', 'Abbott'], phone: '0491570313', daysAgo: 0, lines: [{ item: 'Skirt', discount: 'Seniors 10%' }] },
];
const DAYS_TO_PAY = 14;

/** What the customer reports are for: this week's new customers, the hotel's debts and invoices, and subscribers. */
export function addAccounts(context: StoreContext, [alice, , priya, daniel]: string[]): void {
  // The customers are taken from the list by position and the second is skipped, so the caller's
  // order matters.
  const counter = openCounter(context);
  // Days are counted back from `context.now`, so the data is equally recent whenever the demo is
  // made. An order is left at 'ready' unless a state is given.
  const order = (customerId: string, daysAgo: number, lines: Lines, state: OrderState = 'ready') => {
    const at = dayjs(context.now).subtract(daysAgo, 'days').toISOString();
    return placeOrder(context, counter, { customerId, lines, state, at, payOnCollection: true, paidBy: 'Card' });
  };

  // The hotel is not passed in: it is the group of the fourth customer. The housekeeper is put in
  // the same group, so her orders can go on its bill.
  const hotel = String(findContact(context, daniel)?.['ContactGroupId']);
  const housekeeper = addNewcomer(context, 30, ['Rosa', 'Marin'], '0491570737', { ContactGroupId: hotel });
  // The sales go from oldest to newest, because `bill` takes its period from the first and the
  // last.
  bill(context, priya, [order(priya, 12, WEEKLY_SHIRTS, 'collected'), order(priya, 9, WEEKLY_SHIRTS, 'collected')]);
  bill(context, hotel, [order(hotel, 11, LINEN), order(housekeeper, 10, UNIFORMS), order(daniel, 8, UNIFORMS)]);
  // This order and the next are on no invoice, which leaves the hotel with newer work that is
  // still to be billed.
  order(hotel, 4, LINEN);
  order(housekeeper, 3, UNIFORMS);

  for (const { name, phone, daysAgo, lines } of NEWCOMERS)
    order(addNewcomer(context, daysAgo, name, phone), daysAgo, lines, 'paid');

  subscribe(context, order(alice, 0, WEEKLY_SHIRTS, 'paid'), { Name: 'Five shirts a week', Days: 7 });
  subscribe(context, order(hotel, 0, LINEN, 'unpaid'), {
    Name: 'Monthly linen',
    Months: 1,
    IsRecurringTransaction: true,
  });
}

function bill(context: StoreContext, ContactId: string, sales: StoredTransaction[]): void {
  const today = dayjs(context.now).startOf('day');
  // There must be at least one sale, as the period is read from the list. Both dates fall on the
  // start of a day: an invoice of 1 March is due on 15 March. It counts as paid only if none of
  // its sales has an amount due.
  saveInvoice(context, {
    ContactId,
    Email: findContact(context, ContactId)?.['Email'],
    TransactionIds: JSON.stringify(sales.map(({ TransactionId }) => TransactionId)),
    InvoiceDate: today.toISOString(),
    DueDate: today.add(DAYS_TO_PAY, 'days').toISOString(),
    InvoiceFromDate: sales[0].TransactionDateTime,
    InvoiceToDate: sales[sales.length - 1].TransactionDateTime,
    IsPaid: sales.every((sale) => sale.Calc_TotalDue === 0),
  });
}

function subscribe(context: StoreContext, sale: StoredTransaction, terms: object): void {
  // The terms come last and replace the zeros, so `Days: 7` leaves months and years at 0. The
  // copied sale is stripped of payments and statuses, which belong to that one sale.
  introduceSubscriber(context, {
    SubscriberId: randomUUID(),
    ContactId: sale.CustomerId,
    IsActive: true,
    Days: 0,
    Months: 0,
    Years: 0,
    TransactionCopy: JSON.stringify({ ...sale, Payments: [], TransactionStatuses: [] }),
    ...terms,
  });
}
