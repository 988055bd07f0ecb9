/*
 * Builds customer rows from a fixed list of names and opens an account that holds them under
 * PREVIOUS_SERVICE.
 */
import type { CompanyContext } from '../frame/context';
import { openPreviousAccount } from '../imports/previous-service';

/** What the demo company enters to fetch its customers from the simulated previous service. */
export const PREVIOUS_SERVICE = { apiKey: 'harbour-cleaners-2014', pin: '8642' };

const NAMES = ['Edith Crane', 'Anna Marie de Vries', 'Walter Pike', 'Yusuf Demir', 'Mei Ling Tan', 'Rosa Alvarez'];

export function addPreviousCustomers(context: CompanyContext): void {
  // The position varies the rows so that fields occur both filled and empty: odd positions have a
  // second phone, 0 and 3 have store credit, and points rise from 0 to 200. The phone numbers end
  // in the position, so an eleventh name would make them a digit longer.
  const customers = NAMES.map((Name, index) => ({
    Name,
    Title: '',
    Phone: `049157020${index}~@#$Mobile`,
    Phone2: index % 2 ? `025550710${index}~@#$Home` : '',
    EmailAddress: `${Name.toLowerCase().replaceAll(' ', '.')}@mail.example`,
    Information: index ? '' : 'A customer since the old shop',
    Street: `${12 + index * 7} Wharf Road`,
    CitySuburb: 'Balmain',
    ZipPostCode: '2041',
    TotalPoints: index * 40,
    StoreCredit: index % 3 ? undefined : 12.5,
    ExtraData: `::::::::${index % 2 ? 'Light' : 'None'}`,
  }));
  openPreviousAccount(context, PREVIOUS_SERVICE, customers);
}
