/*
 * Turns a customer of the previous service into the cells of the import wizard and a contact built
 * from them. The full name is split into its parts, and the packed phone and extra texts are taken
 * apart at their separators. The balances bypass the cells and are put on the finished contact.
 */
import { roundTo } from '@core/utilities/numbers';
import type { Contact } from '@model/contact/contact';
import type { ImportCells } from '@shared/import-wizard/definition/import-definition';
import { extraKey, PHONE_KEYS } from '../customers/customer-fields';
import { contactFrom, type ContactSource } from '../customers/customer-records';

const PHONE_TYPE_SEPARATOR = '~@#$';
const EXTRA_VALUE_SEPARATOR = '$:~';
const EXTRA_VALUE_PADDING = ':::::::';

type Text = 'Title' | 'EmailAddress' | 'Information' | 'Street' | 'CitySuburb' | 'ZipPostCode' | 'ExtraData';
type PhoneText = 'Phone' | 'Phone2' | 'Phone3';

/** A customer as the previous service keeps it. */
export interface PreviousCustomer extends Partial<Record<Text | PhoneText, string>> {
  Name?: string | null;
  TotalPoints?: number | null;
  StoreCredit?: number | null;
}

/** Throws for a record that makes no contact. */
export function convertCustomer(
  customer: PreviousCustomer,
  source: ContactSource,
): { cells: ImportCells; model: Contact } {
  const { Name, Title, EmailAddress: Email, Information: Notes, Street, CitySuburb, ZipPostCode } = customer;
  if (!Name?.trim()) throw new Error('A customer of the previous service has no name');
  const [FirstName, ...rest] = Name.trim().split(/ +/);
  // shift() takes the middle name out of rest, so this must run before the last name is joined.
  // 'Ann Mary Lee Smith' gives Ann, Mary and 'Lee Smith'; 'Ann Smith' has no middle name.
  const MiddleName = rest.length > 1 ? rest.shift() : '';
  const names = { Title, FirstName, MiddleName, LastName: rest.join(' ') };
  const cells: ImportCells = { ...names, Email, Notes, Street, CitySuburb, ZipPostCode };

  [customer.Phone, customer.Phone2, customer.Phone3].forEach((text, index) => {
    const key = PHONE_KEYS[index];
    // The number stands before the separator and its type after it. Without a separator the type
    // stays undefined, and without a text both do.
    [cells[key], cells[`${key}Type`]] = text?.split(PHONE_TYPE_SEPARATOR) ?? [];
  });
  const pieces = customer.ExtraData ? customer.ExtraData.split(EXTRA_VALUE_SEPARATOR) : [];
  // Values match the fields by position alone, so the order of extraFields matters. The first
  // character left after the padding is dropped: 'xBlue' becomes 'Blue'.
  source.extraFields.forEach((field, index) => {
    cells[extraKey(field)] = pieces.at(index)?.replace(EXTRA_VALUE_PADDING, '').slice(1);
  });

  const balances = { TotalPoints: customer.TotalPoints ?? 0, InStoreCredits: roundTo(customer.StoreCredit, 2) };
  return { cells, model: Object.assign(contactFrom(cells, source), balances) };
}
