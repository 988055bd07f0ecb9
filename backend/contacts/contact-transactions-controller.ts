/*
 * Answers the lists of sales tied to a contact as customer, group or referrer. Each route turns
 * its parameters into a selection, which is an SQL condition with its bound values, and summedPage
 * runs that for both the rows and the totals. Only the customer routes are also limited by days.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { dayRange, dayRangeParams } from '../lists/day-range';
import { pageParams, salesSummary, type Selection, transactionPage } from '../lists/transaction-page';

const listParams = { contactId: z.string(), ...pageParams };
const datedParams = { ...listParams, ...dayRangeParams };

type Params<Shape extends z.ZodRawShape> = z.output<z.ZodObject<Shape>>;

/**
 * The summary gets the selection without the page parameters, so paging does not change what it is
 * asked to sum up.
 */
function summedPage(context: StoreContext, selection: Selection, params: Params<typeof pageParams>) {
  return { ...transactionPage(context, selection, params), ...salesSummary(context, selection) };
}

function ofCustomers(context: StoreContext, customerIds: string[], params: Params<typeof datedParams>) {
  // The ids travel as one JSON text that json_each unpacks, so one placeholder serves a list of
  // any length. The two ends of the day range must follow it.
  const selection = {
    where: 't.customer_id IN (SELECT value FROM json_each(?)) AND t.made_at BETWEEN ? AND ?',
    values: [JSON.stringify(customerIds), ...dayRange(context, params)],
  };
  return summedPage(context, selection, params);
}

/** The transaction tabs of the contact page, over all the company's stores. */
export const contactTransactionRoutes = [
  route('GET Transactions/GetByCustomerId', { params: datedParams }, (context, params) =>
    ofCustomers(context, [params.contactId], params),
  ),

  route('POST Transactions/GetByCustomerIds', { params: datedParams, body: z.array(z.string()) }, (context, params) =>
    ofCustomers(context, params.body, params),
  ),

  route('GET Transactions/GetGroupTransactions', { params: listParams }, (context, params) =>
    summedPage(context, { where: 't.group_id = ?', values: [params.contactId] }, params),
  ),

  route('GET Transactions/GetReferredTransactions', { params: listParams }, (context, params) =>
    summedPage(context, { where: 't.referrer_id = ?', values: [params.contactId] }, params),
  ),
];
