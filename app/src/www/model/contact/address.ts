/*
 * Writes an address as two lines or as one text, from whichever parts it has. Each part brings its
 * own separator and a missing part leaves none, so no combination needs a case of its own.
 * Addresses kept as JSON are parsed and then take the same path as `Address` objects.
 */
import { parseRecord } from '../json-twins';

/** The keys of an address, as they also stand in its JSON text. */
export type AddressFields = Omit<Address, 'getLine1' | 'getLine2' | 'getText'>;

const followedBy = (text: string | undefined, separator: string) => (text ? text + separator : '');
/**
 * Text that is not blank comes back untrimmed.
 */
const unlessBlank = (text: string | undefined) => (text?.trim() ? text : '');

/**
 * Gives "4/21 Harbour Road, " for a full street. The separator at the end is left for the caller
 * to build on or remove.
 */
function streetPart({ Subpremise, StreetNumber, StreetName }: AddressFields): string {
  const street = [StreetNumber, StreetName].filter(Boolean).join(' ');
  return followedBy(Subpremise, '/') + followedBy(street, ', ');
}

export class Address {
  Subpremise?: string;
  /** In a contact's address this holds the whole street line. */
  StreetNumber?: string;
  StreetName?: string;
  CitySuburb?: string;
  State?: string;
  ZipPostCode?: string;
  Country?: string;
  Latitude?: number | null;
  Longitude?: number | null;

  constructor(fields?: AddressFields | null) {
    Object.assign(this, fields);
  }

  static getAddressText(address?: AddressFields | null): string {
    if (!address) return '';
    const text =
      streetPart(address) +
      followedBy(unlessBlank(address.CitySuburb), ', ') +
      followedBy(unlessBlank(address.State), ' ') +
      followedBy(unlessBlank(address.ZipPostCode), ', ') +
      followedBy(unlessBlank(address.Country), ' ');
    // Only a comma at the very end goes: "4000, " becomes "4000", but the space after a state or
    // country stays.
    return text.replace(/, $/, '');
  }

  /**
   * Keeps the comma of the street part even when no suburb follows, as in "21 Harbour Road, ".
   */
  getLine1(): string {
    return streetPart(this) + (this.CitySuburb ?? '');
  }

  getLine2(): string {
    return followedBy(this.State, ' ') + followedBy(this.ZipPostCode, ', ') + followedBy(this.Country, ' ');
  }

  getText(): string {
    return Address.getAddressText(this);
  }
}

/** The text of an address that is kept as JSON. */
export function storedAddressText(json: string | null | undefined): string {
  return Address.getAddressText(parseRecord<AddressFields>(json));
}
