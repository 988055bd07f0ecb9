import { items, storeItems } from '../catalogue/items';
import type { CompanyContext } from '../frame/context';
import type { Collection } from '../storage/records';
import { registers } from './settings-records';

// A GUID is unique enough to be searched for in a record's text. Deleting a setting is rare, so a scan will do.

type Usage = (context: CompanyContext, key: string) => boolean;

function inRows(table: string, condition: string): Usage {
  return ({ db, companyId }, key) =>
    db.exists(`SELECT 1 FROM ${table} WHERE company_id = ? AND ${condition}`, companyId, key);
}

function inRecords(...collections: Collection[]): Usage {
  const kinds = collections.map(({ controller }) => `'${controller}'`);
  return inRows('records', `kind IN (${kinds.join()}) AND instr(body, ?)`);
}

const anywhereInATransaction = inRows('transactions', 'instr(body, ?)');

export const isUsedByAnItem = inRecords(items, storeItems);
const numbersAnOpenSale = inRows(
  'transaction_lines JOIN transactions USING (company_id, transaction_id)',
  `sequence = ? AND state = 'sale' AND (uncollected > 0 OR owed > 0)`,
);
/** Orders that it numbers apart are found by its prefix, for as long as somebody has to come for them or to pay. */
export const isCategoryInUse: Usage = (...asked) => isUsedByAnItem(...asked) || numbersAnOpenSale(...asked);
export const isOnARegister = inRecords(registers);
export const isUsedByATransaction = {
  tax: anywhereInATransaction,
  label: anywhereInATransaction,
  processLabel: anywhereInATransaction,
  register: inRows('payments', 'register_id = ?'),
  paymentMethod: inRows('payments', 'method_id = ?'),
};
