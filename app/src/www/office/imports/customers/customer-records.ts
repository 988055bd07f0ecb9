/*
 * Turns the mapped cells of each row into a contact, together with the reasons why the row is
 * wrong or a repetition. Dates of extra fields are rewritten first, then the contact is filled
 * from the result, and then the customer-since date and the balances are set on it. Errors are
 * collected instead of thrown, so one bad row does not stop the others. The keys from marksOf find
 * repetitions within a file and also go into the digests that LastImport stores, so changing their
 * form makes stored rows unrecognizable by person.
 */
import { dialledDigits } from '@core/utilities/international-number';
import { roundTo } from '@core/utilities/numbers';
import { plainDate } from '@core/utilities/stored-days';
import { digitsOf } from '@core/utilities/typed-numbers';
import { type ExtraField, extraDataText, ExtraFieldType, isDateField } from '@model/company/extra-field';
import type { Contact } from '@model/contact/contact';
import { TAGGED_TEXTS } from '@model/contact/detail-fields';
import { Phone } from '@model/contact/phone';
import { parseList } from '@model/json-twins';
import { parseImportDate } from '@shared/import-wizard/definition/import-dates';
import type { ImportCells, ImportRecord } from '@shared/import-wizard/definition/import-definition';
import { notANumber, numberIn } from '@shared/import-wizard/definition/import-numbers';
import { BALANCE_LABELS, extraKey, PHONE_KEYS } from './customer-fields';

/**
 * Each name is both the key of a cell and the property of the contact that it is copied to.
 */
const TEXT_FIELDS = [...TAGGED_TEXTS, 'Website', 'Notes', 'SearchableId'] as const;
/**
 * Shorter numbers are not compared, so 12345 in two rows is no repetition.
 */
const LEAST_PHONE_DIGITS = 6;

/** What a row needs to become a contact of this company. */
export interface ContactSource {
  /**
   * Has to bring a slot in ExtraDataArray for each extra field, because values are only put into
   * slots that exist.
   */
  createContact: () => Contact;
  extraFields: readonly ExtraField[];
  userId: string | undefined;
  /** The store's. */
  countryCode?: string;
}

export function buildCustomerRecords(
  rows: ImportCells[],
  dateFormat: string,
  source: ContactSource,
): ImportRecord<Contact>[] {
  // One finder for each file, as it remembers the rows it has been shown.
  const repetitionIn = repetitionFinder(source.countryCode);
  return rows.map((cells, index) => {
    const extra = readExtraDates(cells, dateFormat, source);
    // A date that could not be read has no rewritten cell, so its original text stays in the
    // contact.
    const model = contactFrom({ ...cells, ...extra.cells }, source);
    const errors = [...extra.errors, ...readCustomerSince(model, cells, dateFormat), ...readBalances(model, cells)];
    const errorReason = errors.join('. ') || undefined;
    // The record keeps the cells as they came, without the rewritten dates, so their digest does
    // not depend on the chosen date format.
    return { model, cells, errorReason, duplicateReason: repetitionIn(cells, index + 1), selected: false };
  });
}

/** A new contact with the texts, phones and extra values of the cells. */
export function contactFrom(cells: ImportCells, { createContact, extraFields, userId }: ContactSource): Contact {
  const contact = createContact();
  // An empty cell leaves what the new contact already had.
  for (const field of TEXT_FIELDS) if (cells[field]) contact[field] = cells[field];
  contact.DisplayName ||= [contact.FirstName, contact.LastName].filter(Boolean).join(' ');
  contact.InsertedByUserId = userId;

  contact.PhonesList = PHONE_KEYS.flatMap((key) => (cells[key] ? phonesIn(cells[key], cells[`${key}Type`]) : []));
  // The number is compared exactly as written, so another spacing in TextedPhone finds no phone.
  const textedNumber = cells['TextedPhone'] ?? cells['Phone1'];
  const texted = contact.PhonesList.find((phone) => phone.Number === textedNumber);
  if (texted) texted.EnableTextMessage = true;
  // Has to follow the choice of the texted phone, or the flag would be missing from the text that
  // is sent.
  contact.writePhones();

  const values = new Map(extraFields.map((field) => [field.Name, cells[extraKey(field)]]));
  // Slots without a cell are dropped, while an empty cell keeps its slot with an empty value.
  contact.ExtraDataArray = contact.ExtraDataArray.flatMap((slot) => {
    const Value = values.get(slot.Name ?? '');
    return Value === undefined ? [] : Object.assign(slot, { Value });
  });
  if (contact.ExtraDataArray.length) contact.ExtraData = extraDataText(contact.ExtraDataArray);
  return contact;
}

/** The customers' list puts the phones that have no column of their own into one cell. */
function phonesIn(text: string, name = ''): Phone[] {
  try {
    if (text.startsWith('['))
      return parseList<Phone>(text).map(({ Name, Number }) => new Phone(String(Name), String(Number), false));
  } catch {
    // It only looks like one.
  }
  return [new Phone(name || 'Mobile', text, false)];
}

function readExtraDates(cells: ImportCells, format: string, { extraFields }: ContactSource) {
  const written: ImportCells = {};
  const errors: string[] = [];
  for (const field of extraFields.filter(isDateField)) {
    const text = cells[extraKey(field)];
    const date = text ? parseImportDate(text, format) : undefined;
    // A plain date field keeps the day alone, so 12/31/1980 becomes 1980-12-31.
    if (date) written[extraKey(field)] = plainDate(date, { withTime: field.Type === ExtraFieldType.DateTime });
    else if (text) errors.push(`${field.Name} '${text}' is not a ${format} date`);
  }
  return { cells: written, errors };
}

/** Without a date the contact goes without one, and the back-end takes the time of the import. */
function readCustomerSince(contact: Contact, { InsertDateTime: text }: ImportCells, format: string): string[] {
  const date = text ? parseImportDate(text, format) : undefined;
  if (date) contact.InsertDateTime = date;
  else Reflect.deleteProperty(contact, 'InsertDateTime');
  return text && !date ? [`Customer since '${text}' is not a ${format} date`] : [];
}

/**
 * An unreadable balance is set to 0 and also reported if it has a digit in it: '0,125' is an
 * error, 'abc' is not.
 */
function readBalances(contact: Contact, cells: ImportCells): string[] {
  contact.TotalPoints = Math.round(numberIn(cells['TotalPoints']) ?? 0);
  contact.InStoreCredits = roundTo(numberIn(cells['InStoreCredits']), 2);
  // "None" and the like stand for 0.
  return Object.entries(BALANCE_LABELS).flatMap(([key, label]) =>
    /\p{Nd}/u.test(cells[key] ?? '') && numberIn(cells[key]) === undefined ? notANumber(cells[key] ?? '', label) : [],
  );
}

/** Is shown the rows in turn, and names the first one that had the same e-mail address or phone number. */
function repetitionFinder(countryCode?: string): (cells: ImportCells, rowNumber: number) => string | undefined {
  // E-mail keys begin with @ and phone keys with a digit or +, so both kinds fit in one map.
  const firstRows = new Map<string, number>();
  return (cells, rowNumber) => {
    const marks = marksOf(cells, countryCode);
    const seen = marks.find(({ key }) => firstRows.has(key));
    // The first row stays the one that is named, however often a key comes back. A repeated row
    // still adds its new keys, so a later row can be traced to it.
    for (const { key } of marks) if (!firstRows.has(key)) firstRows.set(key, rowNumber);
    return seen && `Repeated in this import file (same ${seen.kind} as row ${firstRows.get(seen.key)}).`;
  };
}

/** What tells one customer from another. */
export function marksOf(cells: ImportCells, countryCode?: string): { kind: string; key: string }[] {
  const phones = PHONE_KEYS.map((key) => cells[key]).filter((phone) => digitsOf(phone).length >= LEAST_PHONE_DIGITS);
  // The plus sign keeps a full international number apart from a local one with the same digits.
  const waysToWrite = (phone?: string) => [
    digitsOf(phone),
    ...dialledDigits(phone, countryCode).map((full) => `+${full}`),
  ];
  // The e-mail address comes first and so decides the reason when both match.
  return [
    ...(cells['Email'] ? [{ kind: 'email', key: `@${cells['Email'].toLowerCase()}` }] : []),
    ...phones.flatMap(waysToWrite).map((key) => ({ kind: 'phone number', key })),
  ];
}
