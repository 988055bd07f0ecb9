/*
 * Defines the fields that a customer import can fill, and the rules for mapping a file's columns
 * to them. `customerFields` joins the fixed fields with the company's extra ones, and its order
 * matters for the mapping by header. `completeMapping` then corrects a finished mapping in place,
 * and `requireName` tells whether it is enough to import.
 */
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import type { Company } from '@model/company/company';
import { type ExtraField, isDateField } from '@model/company/extra-field';
import {
  CONST_PREFIX,
  type ImportColumn,
  type ImportField,
  type ImportMapping,
  NOT_IMPORTED,
} from '@shared/import-wizard/definition/import-definition';
import { mapByHeader, normalize } from '@shared/import-wizard/mapping-rules';

const PHONE_TYPES = ['Mobile', 'Home', 'Work', 'Other', 'Custom'];
/**
 * Phone1 to Phone5, one key for each type in the list above.
 */
export const PHONE_KEYS = PHONE_TYPES.map((_, index) => `Phone${index + 1}`);
export const BALANCE_LABELS = { TotalPoints: 'Loyalty points', InStoreCredits: 'In-store credits' };

const MAIN_FIELDS: ImportField[] = [
  { key: 'FirstName', label: 'First name', aliases: ['First'] },
  { key: 'LastName', label: 'Last name', aliases: ['Last', 'Surname'] },
  { key: 'DisplayName', label: 'Display name' },
  { key: 'Email', label: 'Email', aliases: ['Email address', 'E-mail'] },
  { key: 'Phone1', label: 'Phone 1', aliases: ['Phone', 'Mobile', 'Phone number'] },
  { key: 'Phone1Type', label: 'Phone 1 type', options: PHONE_TYPES },
  { key: 'Street', label: 'Street', aliases: ['Address', 'Address line 1'] },
  { key: 'CitySuburb', label: 'City / Suburb', aliases: ['City', 'Suburb'] },
  { key: 'State', label: 'State' },
  { key: 'ZipPostCode', label: 'Zip / Post code', aliases: ['Zip', 'Postcode', 'Postal code', 'Zip code'] },
  { key: 'Country', label: 'Country' },
  { key: 'Notes', label: 'Notes', aliases: ['Note', 'Comments'] },
];

/**
 * `slice(1)` skips Phone1, a main field, so index 0 is Phone2, with the label "Phone 2" and the
 * alias "Home".
 */
const MORE_FIELDS: ImportField[] = [
  { key: 'Title', label: 'Title' },
  { key: 'MiddleName', label: 'Middle name', aliases: ['Middle'] },
  ...PHONE_KEYS.slice(1).flatMap((key, index): ImportField[] => [
    { key, label: `Phone ${index + 2}`, aliases: [PHONE_TYPES[index + 1]] },
    { key: `${key}Type`, label: `Phone ${index + 2} type`, options: PHONE_TYPES },
  ]),
  { key: 'TextedPhone', label: 'Phone number to receive SMS', tellsBlanks: true },
  { key: 'SearchableId', label: 'Searchable ID' },
  { key: 'Website', label: 'Website' },
  { key: 'TotalPoints', label: BALANCE_LABELS.TotalPoints, aliases: ['Points'], type: 'number', isBare: true },
  {
    key: 'InStoreCredits',
    label: BALANCE_LABELS.InStoreCredits,
    aliases: ['Credits', 'Store credit'],
    type: 'number',
    isBare: true,
  },
  { key: 'InsertDateTime', label: 'Customer since', aliases: ['Created', 'Date created', 'Added on'], type: 'date' },
];

const STORED_ID: ImportField = {
  key: 'ContactId',
  label: 'ID in your records',
  aliases: ['Customer ID'],
  type: 'id',
  advanced: true,
};

/**
 * The prefix keeps an extra field's key apart from the built-in keys.
 */
export const extraKey = ({ ExtraFieldId }: ExtraField) => `Ext:${ExtraFieldId}`;

export function customerExtraFields(company: Company | undefined): ExtraField[] {
  return company?.ExtraFields.filter(({ Target }) => Target === ExtraFieldTarget.Customer) ?? [];
}

export function customerFields(extraFields: readonly ExtraField[]): ImportField[] {
  // The further fields are copied to be marked as advanced, which leaves the constant as it is.
  return [
    ...MAIN_FIELDS,
    ...MORE_FIELDS.map((field) => ({ ...field, advanced: true })),
    ...extraFields.map((field): ImportField => ({
      key: extraKey(field),
      label: field.Name,
      group: 'Extra fields',
      type: isDateField(field) ? 'date' : undefined,
    })),
    // Last, since a list from elsewhere has ids too, and another field may want them.
    STORED_ID,
  ];
}

/**
 * Gives the message to show, or null when a name field is mapped.
 */
export function requireName(mappedKeys: ReadonlySet<string>): string | null {
  const hasName = ['FirstName', 'LastName', 'DisplayName'].some((key) => mappedKeys.has(key));
  return hasName ? null : 'Map at least one of First name, Last name or Display name.';
}

export function completeMapping(mapping: ImportMapping, columns: readonly ImportColumn[]): void {
  mapPhoneTypes(mapping, columns);
  // In the own list, an extra field called "Customer ID" has a later column of that name than the ids. A single one is read
  // by both.
  const found = columns.find(({ index }) => index === mapping['ContactId']);
  // Only columns headed like the mapped one compete for the ids; when none is mapped, all do.
  const namesakes = columns.filter(({ header }) => !found || normalize(header) === normalize(found.header));
  const { ContactId: ids } = mapByHeader([STORED_ID], namesakes);
  // Say two columns are headed "Customer ID", 0 and 7, where an extra field took 0 and the ids 7.
  // If the ids alone match 0, the extra field is the reader and gets 7, and the ids get 0. The
  // reader has to be found before `ContactId` is overwritten, or the search could hit that key
  // instead.
  const reader = Object.keys(mapping).find((key) => mapping[key] === ids);
  // With no id column mapped before, nothing is swapped, and the reader keeps the column that the
  // ids now share.
  if (reader && found) mapping[reader] = found.index;
  mapping['ContactId'] = ids;
}

/** A column headed "Home" holds home numbers. */
function mapPhoneTypes(mapping: ImportMapping, columns: readonly ImportColumn[]): void {
  for (const key of PHONE_KEYS) {
    // An unmapped phone has no column, so its header is undefined and matches no type.
    const header = columns.find(({ index }) => index === mapping[key])?.header.toLowerCase();
    const type = PHONE_TYPES.find((name) => name.toLowerCase() === header);
    // A column "Home" mapped to Phone2 sets `Phone2Type` to the prefix and "Home". A type that is
    // already mapped is kept.
    if (type && (mapping[`${key}Type`] ?? NOT_IMPORTED) === NOT_IMPORTED) mapping[`${key}Type`] = CONST_PREFIX + type;
  }
}
