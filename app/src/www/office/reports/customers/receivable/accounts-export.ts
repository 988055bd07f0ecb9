/*
 * Builds the export of customer accounts by putting the shared contact columns before the amounts,
 * which the caller's money function turns into text.
 */
import type { Contact } from '@model/contact/contact';
import { type ExportColumn, exportTable } from '../../table/export-table';
import { KIND_COLUMNS, NAME_AND_PHONE_COLUMNS } from '../contact-columns';
import type { CustomerAccount } from './customer-accounts';

const CUSTOMER_COLUMNS: ExportColumn<Contact>[] = [
  ['ID', (contact) => contact.ContactId],
  ...NAME_AND_PHONE_COLUMNS,
  ['Email', (contact) => contact.Email],
  ...KIND_COLUMNS,
];

export function accountsExport(accounts: readonly CustomerAccount[], money: (amount: number) => string) {
  // The contact columns read a Contact, so each cell is wrapped to take the Customer out of the
  // account first; headers and order stay as they are.
  return exportTable(accounts, [
    ...CUSTOMER_COLUMNS.map(([header, cell]): ExportColumn<CustomerAccount> => [
      header,
      ({ Customer }) => cell(Customer),
    ]),
    ['Total transactions', (account) => money(account.Total)],
    ['Total paid', (account) => money(account.TotalPaid)],
    ['Outstanding', (account) => money(account.Outstanding)],
  ]);
}
