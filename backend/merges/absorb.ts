/*
 * Folds one record into another: the old one is removed, its id is replaced by the kept one
 * wherever a body or parent key names it, and the merge is noted for later lookups.
 */
import { changeContact, type Contact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import type { Collection } from '../storage/records';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { writeTransaction } from '../transactions/transactions';
import { merges } from './merged-ids';

/** Deletes a record, and lets everything that named it name its twin. A GUID is unique enough to be replaced as text. */
export function absorb(context: CompanyContext, collection: Collection, keptId: string, goneId: string): void {
  const { db, companyId } = context;
  const naming = 'company_id = ? AND instr(body, ?)';
  // The placeholders are filled in order: first the two of `replace`, then the two of `naming`.
  const renamed = <Row>(table: string) =>
    db.bodies<Row>(
      `SELECT replace(body, ?, ?) AS body FROM ${table} WHERE ${naming}`,
      goneId,
      keptId,
      companyId,
      goneId,
    );

  collection.remove(context, goneId);
  db.run('UPDATE records SET parent_key = ? WHERE company_id = ? AND parent_key = ?', keptId, companyId, goneId);
  for (const table of ['records', 'closures']) {
    db.run(`UPDATE ${table} SET body = replace(body, ?, ?) WHERE ${naming}`, goneId, keptId, companyId, goneId);
  }
  for (const sale of renamed<StoredTransaction>('transactions')) writeTransaction(context, sale);
  for (const contact of renamed<Contact>('contacts')) changeContact(context, contact, {});
  // This must come last, because the replacement in `records` above would also turn its MergedId
  // into the kept id.
  merges.create(context, { MergedId: goneId, IntoId: keptId });
}
