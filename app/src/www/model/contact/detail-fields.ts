import type { Entity } from '../entity';
import type { ContactDetails } from './contact';

export type Detail = Exclude<keyof ContactDetails, keyof Entity>;

export const NAME_FIELDS = ['DisplayName', 'FirstName', 'MiddleName', 'LastName'] as const;
const ADDRESS_TEXTS = ['Street', 'CitySuburb', 'ZipPostCode', 'State', 'Country'] as const;
export const ADDRESS_FIELDS = [...ADDRESS_TEXTS, 'Latitude', 'Longitude'] as const;

/** Each is shown by the tag of its name. */
export const TAGGED_TEXTS = ['Title', ...NAME_FIELDS, 'Email', ...ADDRESS_TEXTS] as const satisfies Detail[];

/** What customers see and change of themselves. What belongs together is edited as one. */
export const PROFILE_PARTS = [
  ['Email'],
  NAME_FIELDS,
  ['Phones'],
  ADDRESS_FIELDS,
] as const satisfies (readonly Detail[])[];
export type ProfileField = (typeof PROFILE_PARTS)[number][number];
