import { isSameNumber } from '@core/utilities/international-number';
import { mailAddresses } from '@core/utilities/mail-addresses';
import { ContactType } from './contact-type';
import { ADDRESS_FIELDS, type Detail, NAME_FIELDS } from './detail-fields';
import type { Phone } from './phone';

/** A contact as it is stored, or what somebody has said of themselves. */
type Described = Readonly<Record<string, unknown>>;

/** What the editor takes, so that whoever was joined can still be edited. */
const LONGEST = { Email: 200, Notes: 4000 };

/**
 * Two descriptions of one person, each made without knowledge of the other. What the first lacks comes from the second; a name
 * and an address are taken whole. Joining them once more changes nothing.
 */
export function joinedContact(
  first: Described,
  second: Described,
  countryCode?: string | null,
): Record<Detail, unknown> {
  const both = [first, second];
  const whole = <Field extends Detail>(fields: readonly Field[]) => {
    const source = both.find((one) => one[fields[0]]) ?? both.find((one) => fields.some((field) => one[field])) ?? {};
    return Object.fromEntries(fields.map((field) => [field, source[field] ?? null])) as Record<Field, unknown>;
  };
  const either = (field: Detail) => first[field] || second[field];
  const { Email, further } = joinedAddresses(both);
  const notes = [textOf(first, 'Notes'), textOf(second, 'Notes'), further];
  return {
    ...whole(NAME_FIELDS),
    ...whole(ADDRESS_FIELDS),
    Title: either('Title'),
    Website: either('Website'),
    DateOfBirth: either('DateOfBirth'),
    SearchableId: either('SearchableId'),
    ContactGroupId: joinedGroup(first, second),
    Email,
    Notes: notes.reduce(joinedNotes),
    Phones: JSON.stringify(joinedPhones(phonesOf(first), phonesOf(second), countryCode)),
    ExtraData: joinedEntries(first, second, { field: 'ExtraData', key: 'Key', isBlank: ({ Value }) => !Value }),
    Preferences: joinedEntries(first, second, { field: 'Preferences', key: 'StoreId', isBlank: namesNoTerms }),
  };
}

/** A known number keeps its kind. One phone at most gets texts: the first's, or else the second's. */
function joinedPhones(first: Phone[], second: Phone[], countryCode?: string | null): Phone[] {
  const isSame = (one: Phone, other: Phone) =>
    one.Number === other.Number || isSameNumber(one.Number, other.Number, countryCode);
  const all = [...first, ...second];
  const distinct = all.filter((phone, place) => all.findIndex((other) => isSame(other, phone)) === place);
  const texted = all.find((phone) => phone.EnableTextMessage);
  const getsTexts = texted && distinct.find((phone) => isSame(phone, texted));
  return distinct.map((phone) => ({ ...phone, EnableTextMessage: phone === getsTexts }));
}

/** Older contacts have entries without a number. */
export function phonesOf(contact: Described): Phone[] {
  const phones = parsed(contact['Phones']);
  return Array.isArray(phones) ? (phones as Phone[]).filter((phone) => phone.Number) : [];
}

/** Those that the field has no room for are kept as a note. */
function joinedAddresses(both: Described[]): { Email: string; further: string } {
  const all = mailAddresses(both.map((one) => textOf(one, 'Email')).join());
  const Email = all.reduce((joined, address) => {
    const longer = joined ? `${joined}, ${address}` : address;
    return longer.length > LONGEST.Email && joined ? joined : longer;
  }, '');
  const kept = mailAddresses(Email);
  return { Email, further: all.filter((address) => !kept.includes(address)).join(', ') };
}

function joinedNotes(first: string, second: string): string {
  if (first.includes(second)) return first;
  return first ? `${first}\n${second}`.slice(0, Math.max(first.length, LONGEST.Notes)) : second;
}

/** These are members of no group. */
const UNGROUPED: unknown[] = [ContactType.Group, ContactType.Referrer];

/** Nobody is a member of their own group. */
function joinedGroup(first: Described, second: Described): unknown {
  const ids = [first['ContactId'], second['ContactId']];
  const sources = UNGROUPED.includes(first['ContactType']) ? [first] : [first, second];
  return sources.map((one) => one['ContactGroupId']).find((id) => id && !ids.includes(id)) ?? null;
}

interface EntryRules {
  field: string;
  key: string;
  isBlank: (entry: Described) => boolean;
}

/** Of a list in a JSON text. The older preferences are one record for all stores, which stays whole. */
function joinedEntries(first: Described, second: Described, { field, key, isBlank }: EntryRules): unknown {
  const [own, other] = [first, second].map((one) => parsed(one[field]));
  if (!Array.isArray(own) || !Array.isArray(other)) {
    const says = (value: unknown) => [value ?? []].flat().some((entry) => !isBlank(entry as Described));
    return says(other) && !says(own) ? second[field] : (first[field] ?? second[field]);
  }
  const [ours, theirs] = [own, other] as Described[][];
  const filled = ours.filter((entry) => !isBlank(entry));
  const isNew = (entry: Described) => !isBlank(entry) && !filled.some((known) => known[key] === entry[key]);
  const added = theirs.filter(isNew);
  const kept = ours.filter((entry) => !added.some((taken) => taken[key] === entry[key]));
  return JSON.stringify([...kept, ...added]);
}

function namesNoTerms(preference: Described): boolean {
  const { PriceBookId, SurchargeDiscountId, EntireTransactionSurchargeDiscountId, UseTransactionTaxes } = preference;
  const hasOwnTaxes = UseTransactionTaxes === false;
  return !PriceBookId && !SurchargeDiscountId && !EntireTransactionSurchargeDiscountId && !hasOwnTaxes;
}

function textOf(contact: Described, field: string): string {
  const text = contact[field];
  return typeof text === 'string' ? text.trim() : '';
}

function parsed(text: unknown): unknown {
  try {
    return JSON.parse(String(text));
  } catch {
    return undefined;
  }
}
