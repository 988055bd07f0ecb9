/*
 * Creates the contacts of a company: a fixed set of regulars, newcomers with given details, and
 * any number of generated ones. All of them pass through one helper that supplies id, defaults and
 * a sign-up date counted back from the context's present, and all persons get their names, email
 * and phone in the same form. The regulars also receive opening balances, which need the contact
 * to be saved first.
 */
import { randomUUID } from 'node:crypto';
import { ContactType } from '@model/contact/contact-type';
import dayjs from 'dayjs';
import { saveContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { inStoreCredits, loyaltyPoints } from '../ledgers/ledger';
import { STREETS, SUBURBS } from '../maps/gazetteer';
import { priceBooks } from '../settings/settings-records';
import type { Fields } from '../storage/fields';
import type { Random } from './random';

/**
 * Splits at line breaks as well as spaces, so the name lists may wrap. A space at either end of a
 * list would add an empty name.
 */
const words = (text: string) => text.split(/\s+/);

const FIRST_NAMES = words(`Noah Isla Jack Mia Leo Grace Henry Zara Oscar Ruby Arjun Mei Luca Sofia Omar Hannah Felix Ivy
  Kenji Layla Hugo Freya Mateo Nina Samuel Tara Ethan Yasmin Patrick Elena Rohan Georgia Theo Leila Victor Imogen`);
const LAST_NAMES =
  words(`Wilson Tran Kelly Singh Rossi Murphy Kim Haddad Walker Papadopoulos Fraser Ito Novak Campbell Reyes
  Dubois Lindqvist Mensah O'Brien Petrov Shah Sullivan Tanaka Vargas Webb Young Zhang Ellis Costa Doyle Ferraro Grant`);

/**
 * The address is built from the name without apostrophes: the last name O'Brien ends up as
 * "obrien". Two people of the same name therefore share an address.
 */
export function person(FirstName: string, LastName: string, phone: string): Fields {
  return {
    FirstName,
    LastName,
    DisplayName: `${FirstName} ${LastName}`,
    Email: `${FirstName}.${LastName}@example.com`.toLowerCase().replaceAll("'", ''),
    Phones: JSON.stringify([{ Name: 'Mobile', Number: phone, EnableTextMessage: true }]),
  };
}

function addCustomer(context: StoreContext, daysAgo: number, fields: Fields): string {
  const InsertDateTime = dayjs(context.now).subtract(daysAgo, 'days').toISOString();
  // `fields` comes last, so a caller can replace any default, such as the empty `SearchableId`.
  return saveContact(context, { ContactId: randomUUID(), SearchableId: '', Notes: '', InsertDateTime, ...fields })
    .ContactId;
}

/** The customers that every company has, and that tests know by name. */
export function addRegulars(context: StoreContext): string[] {
  const add = (fields: Fields) => addCustomer(context, 120, fields);
  const home = {
    Street: '12 Wattle Street',
    CitySuburb: 'Pyrmont',
    State: 'NSW',
    ZipPostCode: '2009',
    Country: 'Australia',
  };
  // If there is no such price book, the id is undefined and `JSON.stringify` drops it from the
  // preference.
  const corporate = priceBooks.list(context).find((book) => book['Name'] === 'Corporate');
  const preference = {
    StoreId: context.storeId,
    PriceBookId: corporate?.PriceBookId,
    UseTransactionTaxes: true,
    Taxes: [],
  };

  const alice = add({ ...person('Alice', 'Morgan', '0491570006'), ...home, SearchableId: 'C1001' });
  const ben = add({
    ...person('Ben', 'Carter', '0491570156'),
    SearchableId: 'C1002',
    Notes: 'Likes his shirts folded.',
  });
  const priya = add({ ...person('Priya', 'Patel', '0491570157'), Preferences: JSON.stringify([preference]) });
  // Has to be saved before the next contact, who joins this group by its id.
  const hotel = add({
    DisplayName: 'Seaview Hotel',
    ContactType: ContactType.Group,
    Email: 'accounts@seaview.example',
    Phones: '[]',
  });
  const daniel = add({ ...person('Daniel', 'Okafor', '0491570158'), ContactGroupId: hotel });

  inStoreCredits.add(context, { ContactId: ben, Amount: 25, Notes: 'Goodwill' });
  loyaltyPoints.add(context, { ContactId: ben, Points: 400, Notes: 'Opening balance (import)' });
  // The group itself is left out, so callers get only persons, in this order.
  return [alice, ben, priya, daniel];
}

export function addNewcomer(
  context: StoreContext,
  daysAgo: number,
  [first, last]: string[],
  phone: string,
  fields: Fields = {},
): string {
  return addCustomer(context, daysAgo, { ...person(first, last, phone), ...fields });
}

/**
 * Each pick advances `random`, so reordering the calls changes every customer generated from the
 * same seed. The phone number depends on `index` alone: 3 gives 92,000,000 + 23,757, hence
 * "0492023757". As 7919 shares no factor with 8,000,000, numbers repeat only after 8,000,000
 * customers, and they keep their ten digits. The searchable ids start at C2000, clear of the
 * regulars' C1001 and C1002.
 */
export function addGeneratedCustomer(context: StoreContext, random: Random, index: number): string {
  const { name: CitySuburb, postCode: ZipPostCode } = random.pick(SUBURBS);
  return addCustomer(context, random.between(40, 700), {
    ...person(
      random.pick(FIRST_NAMES),
      random.pick(LAST_NAMES),
      `04${String(92_000_000 + ((index * 7919) % 8_000_000))}`,
    ),
    Street: `${random.between(1, 180)} ${random.pick(STREETS)}`,
    CitySuburb,
    ZipPostCode,
    State: 'NSW',
    Country: 'Australia',
    SearchableId: `C${2000 + index}`,
  });
}
