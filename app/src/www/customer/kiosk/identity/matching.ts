import { isSameNumber } from '@core/utilities/international-number';
import { mailAddresses } from '@core/utilities/mail-addresses';
import type { KioskIdentification } from '@model/kiosk/kiosk-settings';

export type Channel = 'phone' | 'email';
export type Matching = Pick<KioskIdentification, 'matchByPhone' | 'matchByEmail' | 'andor'>;

/** With the store's country, in which its numbers may be written without the code. */
export interface Typed extends Record<Channel, string> {
  countryCode?: string;
}

export interface Mismatch {
  message: string;
  box: Channel;
}

interface Reachable {
  Email?: string;
  PhoneNums?: string[];
}

/** Whether it is one of the customer's. */
function isSameAddress(stored: string | null | undefined, typed: string): boolean {
  return mailAddresses(stored).some((address) => address.toLowerCase() === typed.toLowerCase());
}

function isSamePhone(numbers: readonly string[] | undefined, { phone, countryCode }: Typed): boolean {
  return !!numbers?.some((number) => isSameNumber(number, phone, countryCode));
}

/** Nothing when what the store asks for is the customer's. */
export function mismatchOf(
  rules: Matching,
  typed: Typed,
  customer: Reachable | null | undefined,
): Mismatch | undefined {
  const phone = isSamePhone(customer?.PhoneNums, typed);
  const email = isSameAddress(customer?.Email, typed.email);
  const refuse = (what: string, box: Channel = 'phone') => ({ message: `${what} does not match the our records`, box });
  if (rules.matchByPhone && rules.matchByEmail) {
    if (rules.andor === 'or') return phone || email ? undefined : refuse('Phone and Email');
    return phone && email ? undefined : refuse('Phone or Email');
  }
  if (rules.matchByEmail && !email) return refuse('Email', 'email');
  return rules.matchByPhone && !phone ? refuse('Phone') : undefined;
}

/** The customers who may be checking in, of those found by the phone and then those found by the e-mail address. */
export function pickCustomers<Row extends Reachable>(rules: Matching, typed: Typed, found: Row[]): Row[] {
  const matching = found.filter((row) => !mismatchOf(rules, typed, row));
  return matching.length || (rules.matchByPhone && rules.matchByEmail) ? matching : found.slice(0, 1);
}
