/*
 * Shapes the customer figures of single stores into blocks for the multi-store report, and boils
 * each block down to one summary row. Visits are grouped by period before rows and totals are made
 * from them, while debts arrive as one entry per customer. The tables on the page and the export
 * both read these blocks, so the two show the same figures.
 */
import type { Row } from '@core/storage/row';
import type { Company } from '@model/company/company';
import type { Contact } from '@model/contact/contact';
import type { Store } from '@model/store/store';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import {
  type CustomerVisits,
  type NewReturningRow,
  newReturningRows,
  type NewReturningTotals,
  newReturningTotals,
} from '../../customers/new-or-returning/new-returning-rows';
import { groupByPeriod, type Grouping, PERIOD_TITLES, type PeriodFields } from '../../periods/periods';

/**
 * What both kinds of block carry, so that a card can be headed by its store and company without
 * looking them up.
 */
interface OfStore {
  store: Pick<Store, 'StoreId' | 'Name'>;
  company: Pick<Company, 'CompanyId' | 'Name'>;
}

export interface VisitsReply {
  Company: OfStore['company'];
  Data: (CustomerVisits & PeriodFields)[];
}

/**
 * The kind tells the blocks apart in the service's mixed list. The series name and axis label are
 * fixed when the block is made, so a later choice of interval does not relabel old figures.
 */
export interface StoreVisits extends OfStore {
  kind: 'visits';
  seriesName: string;
  xAxisLabel: string;
  data: NewReturningRow[];
  totals: NewReturningTotals;
}

export function storeVisits(
  reply: VisitsReply,
  store: OfStore['store'],
  grouping: Grouping,
  seriesName: string,
): StoreVisits {
  // Grouping comes first, as the rows are made per period, and the totals below are taken from
  // these rows and not from the reply.
  const data = newReturningRows(groupByPeriod(reply.Data, grouping));
  const xAxisLabel = PERIOD_TITLES[grouping.interval];
  return {
    kind: 'visits',
    store,
    company: reply.Company,
    seriesName,
    xAxisLabel,
    data,
    totals: newReturningTotals(data),
  };
}

/** A store's row in the summary. */
export function visitTotals({ store, company, totals }: StoreVisits) {
  return {
    name: store.Name,
    company: company.Name,
    newCustomers: totals.totalNewCustomers,
    returningCustomers: totals.totalReturningCustomers,
    newCustomersTransactions: totals.totalNewCustomersTransactions,
    returningCustomersTransactions: totals.totalReturningCustomersTransactions,
  };
}

export interface Debt {
  Total: number;
  TotalPaid: number;
  Outstanding: number;
}

/**
 * A debt as the reply holds it, with the customer as a plain row. StoreDebts wants a Contact in
 * its place.
 */
export interface DebtRecord extends Debt {
  CompanyId: string;
  Customer: Row<Contact>;
}

export interface StoreDebts extends OfStore {
  kind: 'debts';
  data: (Debt & { Customer: Contact })[];
}

/** A store's row in the summary. */
export function debtTotals({ store, company, data }: StoreDebts) {
  // Rounds once, after adding up, so that rounding does not pile up from customer to customer.
  const sum = (amount: keyof Debt) => roundToCents(sumOf(data, (debt) => debt[amount]));
  return {
    name: store.Name,
    company: company.Name,
    TotalCustomers: data.length,
    Total: sum('Total'),
    TotalPaid: sum('TotalPaid'),
    Outstanding: sum('Outstanding'),
  };
}

/** The stores of each company together, in the order in which the companies were met. */
export function byCompany(debts: readonly StoreDebts[]): StoreDebts[][] {
  // Grouped by id, since a Map would treat two equal company objects as different keys. Stores
  // North1, South1, North2 become [North1, North2] and [South1].
  return [...Map.groupBy(debts, ({ company }) => company.CompanyId).values()];
}
