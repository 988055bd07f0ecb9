/*
 * Reads what the back-end has stored for a test company and turns it into one plain Books value.
 * Payment methods come first, because saleOf needs their names for each payment, and the drawers
 * are then added up from the sales it returns. Charges, reports, customers and closures are
 * fetched separately and not derived from the sales, so they can be held against them. The
 * requests run one after another and form no snapshot: the figures belong together only if nothing
 * is stored meanwhile.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { LedgerEntry } from '@backend/testing/controls-types';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { displayId, type NumberedLine } from '@model/transaction/order-numbers';
import { turnaroundMinutes } from '@model/transaction/progress';
import { STATUS } from '../counter/saved-transaction/fixtures';
import { CUSTOMERS } from './back-office';

interface StoredPayment {
  Id: number;
  TransactionId: string;
  Amount: number;
  PaymentMethodId: string;
  RegisterId: string;
  ProcessorRef?: string;
}

interface Line {
  BookingDateTime?: string | null;
  BookingWith?: string | null;
  TurnaroundTimeMinutes?: number | null;
  Quantity: number;
  Processes: { Id: number; PercentageProcessed: number }[];
  Collections: { Id: number }[];
}

interface StoredSale {
  Id: number;
  TransactionId: string;
  Notes?: string;
  PickupDateTime?: string | null;
  PickupBy?: string | null;
  PickupDuration?: number;
  DeliveryDateTime?: string | null;
  DeliveryBy?: string | null;
  DeliveryDuration?: number;
  CustomerId: string | null;
  ExtraData?: string;
  Calc_TotalCalculatedIncludingTax: number;
  TransactionDetails: (NumberedLine & Line)[];
  TransactionStatuses: { Status: STATUS }[];
  Payments: StoredPayment[];
}

export interface Payment extends StoredPayment {
  /**
   * Empty when the payment's method id is not among the company's payment methods.
   */
  method: string;
}

/** A time that somebody has given away. Fittings and drives are planned apart. */
export interface Slot {
  kind: 'fitting' | 'drive';
  staff: string;
  /**
   * Milliseconds since the epoch, like the end. Without a duration both are equal.
   */
  from: number;
  to: number;
}

export interface Sale {
  id: string;
  ticket: string;
  number: string;
  total: number;
  /**
   * The sum of the payments' amounts, so a negative one lowers it: 50 and -20 give 30.
   */
  paid: number;
  customerId: string | null;
  statuses: STATUS[];
  payments: Payment[];
  lines: Line[];
  /** What a customer wrote on the booking that they made online. */
  mark: string;
  slots: Slot[];
  /** A void's counter transaction, which carries the ticket of the sale that it takes back. */
  isCounter: boolean;
}

export interface Balances {
  ContactId: string;
  InStoreCredits: number;
  TotalPoints: number;
}

export interface Customer extends Balances {
  name: string;
  credit: { TransactionId: string | null; Amount: number }[];
  points: { TransactionId: string | null; Points: number }[];
}

export interface Closure {
  name: string;
  registerId: string;
  /**
   * May be a string, and then + would join instead of add, so convert it before summing.
   */
  recorded: { paymentMethodId: string; recorded: number | string }[];
  listed: StoredPayment[];
}

/** Everything that the back-end holds at the end of the day. */
export interface Books {
  /** In the order in which they were first stored. */
  sales: Sale[];
  charges: LedgerEntry[];
  customers: Customer[];
  closures: Closure[];
  /** The cash that was booked to each register. */
  drawers: { name: string; cash: number }[];
  /**
   * Rows as the reports return them, neither rounded nor matched to sales here.
   */
  reports: {
    payments: { PaymentMethodId: string; Total: number }[];
    sales: { Total: number }[];
    items: { Total: number }[];
  };
}

export async function readBooks(company: TestCompany): Promise<Books> {
  const methods = await company.records<{ PaymentMethodId: string; Name: string }>('PaymentMethods');
  const methodNames = new Map(methods.map(({ PaymentMethodId, Name }) => [PaymentMethodId, Name]));
  const closures = await company.call<Record<string, string>[]>('GET', 'RegisterClosures/GetReport');
  const registers = await company.records<{ RegisterId: string; Name: string }>('Registers');
  const report = <Row>(path: string) => company.call<Row[]>('GET', path);
  // Sorting by Id gives the promised order, whatever order the answer came in.
  const sales = (await company.sales<StoredSale>())
    .sort((a, b) => a.Id - b.Id)
    .map((sale) => saleOf(sale, methodNames));
  // Found by the method's name, so a renamed "Cash" would leave the drawers without payments.
  // Voided sales and their counter transactions stay in, and money paid back counts against the
  // register that its own payment names. Each drawer is rounded after adding, since 0.1 + 0.2 is
  // not exactly 0.3.
  const cash = sales.flatMap(({ payments }) => payments).filter(({ method }) => method === 'Cash');
  return {
    sales,
    drawers: registers.map(({ RegisterId, Name }) => ({
      name: Name,
      cash: roundToCents(
        sumOf(
          cash.filter((payment) => payment.RegisterId === RegisterId),
          ({ Amount }) => Amount,
        ),
      ),
    })),
    reports: {
      payments: await report('PaymentsReport/GetDailyPayments'),
      sales: await report('TransactionsReport/GetDailyTransactions'),
      items: await report('ItemsReport/TransactionsByItems'),
    },
    charges: await company.charges(),
    customers: await Promise.all(CUSTOMERS.map((name) => readCustomer(company, name))),
    closures: closures.map((closure) => ({
      name: `closure ${closure['Id']}`,
      registerId: closure['RegisterId'],
      recorded: JSON.parse(closure['PaymentGroups']) as Closure['recorded'],
      listed: JSON.parse(closure['Payments']) as StoredPayment[],
    })),
  };
}

/**
 * Ticket and mark are the first whole word of the right form: "B7 please call" gives B7, but "XB7"
 * gives an empty string. Lines that share a number show it once. A sale is a counter only if its
 * total is negative and some status, not necessarily the last, is a void; a voided sale with a
 * positive total is not.
 */
function saleOf(sale: StoredSale, methodNames: Map<string, string>): Sale {
  const statuses = sale.TransactionStatuses.map((row) => row.Status);
  const total = sale.Calc_TotalCalculatedIncludingTax;
  return {
    id: sale.TransactionId,
    ticket: /\b[SR]\d+\b/.exec(sale.ExtraData ?? '')?.[0] ?? '',
    number: [...new Set(sale.TransactionDetails.map((line) => displayId(line)))].join(', '),
    total,
    paid: roundToCents(sumOf(sale.Payments, ({ Amount }) => Amount)),
    customerId: sale.CustomerId,
    statuses,
    lines: sale.TransactionDetails,
    payments: sale.Payments.map((payment) => ({ ...payment, method: methodNames.get(payment.PaymentMethodId) ?? '' })),
    mark: /\bB\d+\b/.exec(sale.Notes ?? '')?.[0] ?? '',
    slots: slotsOf(sale),
    isCounter: total < 0 && statuses.includes(STATUS.VOIDED),
  };
}

function slotsOf(sale: StoredSale): Slot[] {
  // Gives a list of one or none, so that callers can spread it. A missing time parses to NaN,
  // which is falsy, and so yields no slot, just like missing staff. Thirty minutes put the end
  // 1,800,000 ms after the start.
  const slot = (kind: Slot['kind'], staff?: string | null, at?: string | null, minutes = 0): Slot[] => {
    const from = Date.parse(at ?? '');
    return staff && from ? [{ kind, staff, from, to: from + minutes * 60_000 }] : [];
  };
  // One sale can hold a fitting for each line besides a pickup and a delivery, each with its own
  // staff.
  return [
    ...sale.TransactionDetails.flatMap((line) =>
      slot('fitting', line.BookingWith, line.BookingDateTime, turnaroundMinutes(line)),
    ),
    ...slot('drive', sale.PickupBy, sale.PickupDateTime, sale.PickupDuration),
    ...slot('drive', sale.DeliveryBy, sale.DeliveryDateTime, sale.DeliveryDuration),
  ];
}

async function readCustomer(company: TestCompany, name: string): Promise<Customer> {
  const { ContactId, InStoreCredits, TotalPoints } = await company.record<Balances>('Contacts', name);
  const ledgers = await company.ledgers(name);
  // The cast is not checked at run time, so a change in the ledgers' row fields would go unnoticed
  // here.
  const rows = { credit: ledgers.InStoreCredits, points: ledgers.LoyaltyPoints } as Pick<Customer, 'credit' | 'points'>;
  return { name, ContactId, InStoreCredits, TotalPoints, ...rows };
}
