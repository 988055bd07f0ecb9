/*
 * Serves the extra fields and keeps what depends on them in step. Contacts and sales store their
 * values under the field's name, so a rename rewrites those values before the field itself is
 * updated, and a deletion removes them and takes the field's id off the registers.
 */
import { z } from 'zod';
import { changeContact, type Contact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import { type Fields, parseList } from '../storage/fields';
import { recordRoutes } from './record-routes';
import { extraFields, registers } from './settings-records';

const TRANSACTION_TARGET = 1;

const storedValue = z.looseObject({ Key: z.unknown() });

export const extraFieldRoutes = recordRoutes(extraFields, {
  beforeUpdate: (context, { Name }, stored) => {
    if (typeof Name === 'string' && Name !== stored['Name']) moveValues(context, stored, Name);
  },
  afterDelete: (context, field) => {
    moveValues(context, field, undefined);
    // Without a store in the context, the search covers the registers of the company's other
    // stores too.
    for (const register of registers.list({ ...context, storeId: undefined })) {
      const ids = parseList(register['ExtraFields'], z.string());
      const kept = ids.filter((id) => id !== field['ExtraFieldId']);
      if (kept.length < ids.length) registers.update(context, register, { ExtraFields: JSON.stringify(kept) });
    }
  },
});

/** Values are kept under their field's name, so they follow it to a new one. Without a name they are removed. */
function moveValues(context: CompanyContext, { ExtraFieldId, Name, Target }: Fields, newName: string | undefined) {
  // Two fields with the same name and target share the stored key, so their values can't be told
  // apart and are left where they are.
  const hasNamesake = extraFields
    .list(context)
    .some((other) => other.ExtraFieldId !== ExtraFieldId && other['Name'] === Name && other['Target'] === Target);
  if (hasNamesake) return;

  const { db, companyId } = context;
  // Only a rough filter: the quoted name may also occur as a value. `moved` compares the key
  // exactly.
  const holders = <Row>(table: string) =>
    db.bodies<Row>(
      `SELECT body FROM ${table} WHERE company_id = ? AND instr(body ->> 'ExtraData', ?)`,
      companyId,
      JSON.stringify(Name),
    );
  // Renaming "Size" to "Fit" turns the key "Size" into "Fit" and leaves the entry's other
  // properties alone. With no new name the entry drops out.
  const moved = ({ ExtraData }: Fields) =>
    JSON.stringify(
      parseList(ExtraData, storedValue).flatMap((value) => {
        if (value.Key !== Name) return [value];
        return newName ? [{ ...value, Key: newName }] : [];
      }),
    );

  if (Target !== TRANSACTION_TARGET) {
    for (const contact of holders<Contact>('contacts')) changeContact(context, contact, { ExtraData: moved(contact) });
    return;
  }
  // The revision stays, or a till that has one of these sales open could not save it.
  const sql = `UPDATE transactions SET body = json_set(body, '$.ExtraData', ?) WHERE company_id = ? AND transaction_id = ?`;
  for (const sale of holders<Fields>('transactions'))
    db.run(sql, moved(sale), companyId, String(sale['TransactionId']));
}
