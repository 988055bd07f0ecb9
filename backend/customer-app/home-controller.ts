/*
 * Answers the customer app's requests for its start page, upcoming bookings and transaction
 * history. One public route gives a store's details by id, and the others first get the shop and
 * customer from `customerAt`. `transactionsOf` turns a customer and a future type into an SQL
 * condition with its values, which the upcoming lists and the paged history both pass on to the
 * list helpers. The rows found go through `ownTransaction`, together with the customer, before
 * they are sent.
 */
import { TransactionType } from '@core/state/transaction-type';
import { ContactType } from '@model/contact/contact-type';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { isWithdrawn, linesLeft } from '@model/transaction/what-is-left';
import { z } from 'zod';
import type { Contact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { customerRoute, publicRoute } from '../frame/route';
import type { DateKind } from '../lists/list-indexes';
import { type Selection, selectTransactions, transactionPage } from '../lists/transaction-page';
import { idsMergedInto } from '../merges/merged-ids';
import { publicPageTemplate, publicStore } from '../public/public-store';
import { staffNamedBy } from '../public/public-transaction';
import { taggedCustomer, tagsIn } from '../public/tagged-fields';
import { pageTemplates } from '../settings/settings-records';
import { appSettingsOf, shopNamed } from './booking-settings';
import { type CustomerCall, customerAt } from './customer-accounts';
import type { Fields } from '../storage/fields';
import type { StoredTransaction } from '../transactions/transaction-schema';
import {
  customerPaymentMethods,
  ownContact,
  ownTransaction,
  publicAttributes,
  storeAndCompany,
} from './customer-records';
import { itemsNamed, publicItem } from './offered-items';
import { taxPreferences } from './own-taxes';

/**
 * Caps both a page of transactions and the number of item ids that one call can ask about.
 */
const MAX_PAGE = 100;
const { Booking, PickupDelivery, Invoice } = TransactionType;

/**
 * The values that a request can give as `futureType`. Any other number, such as the default 0, has
 * no entry in `UPCOMING` and so selects the whole history.
 */
const FUTURE = { appointments: 1, trips: 2 };
/** By future type: the kinds of transaction that count, each with the date that must lie ahead. */
const UPCOMING: Partial<Record<number, [TransactionType, DateKind][]>> = {
  [FUTURE.appointments]: [
    [Booking, 'line booking'],
    [Invoice, 'line booking'],
  ],
  [FUTURE.trips]: [
    [PickupDelivery, 'pickup'],
    [Invoice, 'delivery'],
  ],
};

/** It stays one as an invoice, such as for a deposit. The lines of any other invoice have the times of their work. */
function isAppointment({ TransactionType: type, TransactionStatuses, PickupDateTime }: StoredTransaction): boolean {
  // A sale of another type needs a BOOKED status somewhere in its list and no pickup time, so an
  // invoiced pickup order does not pass for an appointment.
  return (
    type === Booking ||
    (!PickupDateTime && TransactionStatuses.some(({ Status }) => Status === TransactionStatusCode.BOOKED))
  );
}

/** Of an appointment, a line that is left must lie ahead; a trip stands with its order. */
function isStillAhead(sale: StoredTransaction, future: number, now: string): boolean {
  // The SQL has already matched the date of a trip, so only a withdrawal can still rule it out.
  if (future !== FUTURE.appointments) return !isWithdrawn(sale);
  // A line without a readable time parses to NaN, for which the comparison is false, so it cannot
  // keep an appointment in the list.
  const isAhead = (line: Fields) => Date.parse(String(line['BookingDateTime'])) >= Date.parse(now);
  return isAppointment(sale) && linesLeft(sale).some(isAhead);
}

/**
 * Works in one or two passes. Without a known future type the condition is returned as it is, not
 * yet run. Otherwise it is run here, `isStillAhead` narrows the rows, and a new condition names
 * the ids that are left, so that paging works on the narrowed set.
 */
function transactionsOf(shop: StoreContext, { ContactId, ContactType: type }: Contact, future: number): Selection {
  // A group also gets the sales that name it in `group_id`, not just those where it is the
  // customer itself.
  const owners = type === Number(ContactType.Group) ? ['t.customer_id = ?', 't.group_id = ?'] : ['t.customer_id = ?'];
  const kinds = UPCOMING[future] ?? [];
  // The unary plus keeps SQLite from using an index for the term on `kind`, which leaves the
  // search to the other columns.
  const liesAhead = `(t.type = ? AND EXISTS (SELECT 1 FROM transaction_dates d
    WHERE d.company_id = t.company_id AND d.transaction_id = t.transaction_id AND +d.kind = ? AND d.at >= ?))`;
  // With no kinds the joined text is empty, and TRUE keeps the condition valid.
  const ahead = kinds.map(() => liesAhead).join(' OR ') || 'TRUE';
  // The values must stand in the order of the question marks: the contact's id once for each owner
  // column, then type, date kind and time for each kind. A group asking for appointments gives 2 +
  // 2 × 3 = 8 values.
  const found = {
    where: `(${owners.join(' OR ')}) AND +t.state IN ('sale', 'quote') AND (${ahead})`,
    values: [...owners.map(() => ContactId), ...kinds.flatMap((kind) => [...kind, shop.now])],
  };
  if (!kinds.length) return found;
  // What has come back is no longer to come for. These are few, while the history may be thousands.
  const standing = selectTransactions(shop, found).filter((sale) => isStillAhead(sale, future, shop.now));
  // The ids travel as one JSON array, so the statement has a single parameter however many there
  // are. An empty array matches nothing.
  return {
    where: 't.transaction_id IN (SELECT value FROM json_each(?))',
    values: [JSON.stringify(standing.map(({ TransactionId }) => TransactionId))],
  };
}

/** For showing one of the customer's transactions. */
export function missingPartsFor(call: CustomerCall, itemIds: string[]) {
  const { shop, customer } = customerAt(call);
  // The numbered parameters let one id be compared with both the customer and the group of a
  // transaction.
  const sql = `SELECT 1 FROM transactions t JOIN transaction_lines l USING (company_id, transaction_id)
               WHERE company_id = ?1 AND ?2 IN (t.customer_id, t.group_id) AND l.item_id = ?3`;
  const isBought = (id: string) => shop.db.exists(sql, shop.companyId, customer.ContactId, id);
  // Each id costs a query, so those after the first 100 are ignored. Ids that occur in none of the
  // customer's transactions are dropped without an error.
  const bought = itemIds.slice(0, MAX_PAGE).filter(isBought);
  return {
    Items: itemsNamed(shop, bought).map(publicItem),
    PaymentMethods: customerPaymentMethods(shop),
    Taxes: publicStore(shop)['Taxes'],
  };
}

/**
 * Query values arrive as text and are converted first. Each use adds a `catch`, so a missing,
 * negative or fractional number becomes the default instead of failing the request.
 */
const whole = z.coerce.number().int().min(0);

export const customerHomeRoutes = [
  publicRoute('GET CustomerApp/GetThemeAndFeatures', { params: { storeId: z.string() } }, (context, { storeId }) => {
    const shop = shopNamed(context, storeId);
    return shop && storeAndCompany(shop);
  }),

  customerRoute('GET CustomerApp/GetCustomerApp', {}, (context) => {
    const { shop, customer } = customerAt(context);
    const template = pageTemplates.find(shop, appSettingsOf(shop).HomePageTemplateId);
    // The contact's own fields are spread after the tagged ones and win where both have the same
    // name. Without a template no tagged fields are added.
    return {
      ...storeAndCompany(shop),
      Customer: {
        ...(template && taggedCustomer(shop, customer, tagsIn([template]))),
        ...ownContact(customer),
        MergedIds: idsMergedInto(shop, customer.ContactId),
        Preferences: JSON.stringify(taxPreferences(shop, customer)),
      },
      PageTemplate: template && publicPageTemplate(template),
    };
  }),

  customerRoute('GET CustomerApp/GetUpcomingBookings', {}, (context) => {
    const { shop, customer } = customerAt(context);
    const list = (future: number) =>
      selectTransactions(shop, transactionsOf(shop, customer, future)).map((row) =>
        ownTransaction(shop, row, customer),
      );
    return { Bookings: list(FUTURE.appointments), PickupDeliveries: list(FUTURE.trips) };
  }),

  customerRoute(
    'GET CustomerApp/GetCustomerTransactions',
    { params: { take: whole.catch(MAX_PAGE), skip: whole.catch(0), futureType: whole.catch(0) } },
    (context, { take, skip, futureType }) => {
      const { shop, customer } = customerAt(context);
      // A `take` of 500 gives pages of 100, as does a missing one.
      const { Count, Transactions } = transactionPage(shop, transactionsOf(shop, customer, futureType), {
        skip,
        pageSize: Math.min(take, MAX_PAGE),
        sortBy: 'TransactionDateTime',
        isDecending: true,
      });
      // Staff are asked for by the ids that this page's rows name, not for the whole store.
      return {
        Count,
        Transactions: Transactions.map((row) => ownTransaction(shop, row, customer)),
        PaymentMethods: customerPaymentMethods(shop),
        Attributes: publicAttributes(shop),
        StoreUsers: publicStore(shop, { userIds: Transactions.flatMap(staffNamedBy) })['StoreUsers'],
      };
    },
  ),
];
