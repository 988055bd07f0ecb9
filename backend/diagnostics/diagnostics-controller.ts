/*
 * Answers the calls of the developer pages: a store's items, payment takings, a test e-mail, the
 * caller's IP address and a check of week grouping. Each handler works from the caller's own
 * context and leans on the functions that the reports and messages use. Two of the routes do no
 * work and only refuse with an explanation.
 */
import { SAMPLE_STORE_ID } from '@www/platform/diagnostics/fixed-values';
import { z } from 'zod';
import { itemsOfStore } from '../catalogue/items';
import { DEPARTMENTS } from '../demo/catalogue';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { dayRange } from '../lists/day-range';
import { queueEmail } from '../messaging/outbox';
import { takingsByPeriod } from '../reports/payments-report-controller';
import { byPeriod, groupingOf, periodParams } from '../reports/periods';
import { stores, users } from '../stores/store-records';

const ALWAYS = { fromDateString: '', toDateString: '' };

/** The sample store sells what the demo's first department does. */
const sampleItems = () => DEPARTMENTS[0].products.map(({ name, price }) => ({ Name: name, RetailPrice: price }));

/** What only the developer pages call. None of it reaches another company. */
export const diagnosticRoutes = [
  route('POST ext/LoadStore', { params: { storeId: z.string() } }, (context, { storeId }) => {
    // Comes before the look-up, so the sample store needs no record.
    if (storeId === SAMPLE_STORE_ID) return { items: sampleItems() };
    // The id replaces the context's own only once `find` has returned a store for this caller.
    // Otherwise the answer is an empty list, not an error.
    return { items: stores.find(context, storeId) ? itemsOfStore({ ...context, storeId }) : [] };
  }),

  ...(['Daily', 'Monthly'] as const).map((interval) =>
    route(`GET PaymentReports/Get${interval}Payments`, {}, (context) =>
      takingsByPeriod(context, dayRange(context, ALWAYS), groupingOf(context, interval)),
    ),
  ),

  route('POST EmailTemplates/Send', {}, (context) => {
    const Recipient = users.find(context, context.userId)?.['Email'];
    if (!Recipient) throw new Refusal('This user has no e-mail address.');
    queueEmail(context, { Recipient, Subject: 'Test e-mail', Copy: 'This is a test from the dashboard.' });
    return true;
  }),

  route('POST jwt/TestIpAddress', {}, ({ sender }) => ({ ip: sender.ip })),

  route('GET Values/TestWeekOfYear', { params: { ...periodParams, dateString: z.string() } }, (context, query) => {
    // Turns the day range into records with a time and groups them by week. One group means that
    // they share a week, so `matched` is true; two groups make it false.
    const moments = dayRange(context, { ...query, fromDateString: query.dateString }).map((at) => ({ at }));
    return { matched: byPeriod(context, groupingOf(context, 'Weekly', query.firstDayOfWeek), moments).length === 1 };
  }),

  route('POST Blobs/Upload', {}, () => {
    throw new Refusal('The proxy route carries no files. Post a picture to Images.');
  }),

  route('POST StoreImport/ImportContacts', { params: { sourceStoreId: z.string() } }, (context, { sourceStoreId }) => {
    // Nothing is imported either way. The look-up only decides which message the refusal carries.
    const isSister = stores.find(context, sourceStoreId);
    throw new Refusal(isSister ? 'The stores of a company share their contacts.' : 'There is no such store.');
  }),
];
