import { renewFirst } from './lists';

/** The addresses in a field that takes several, apart by commas, each once. Who is used to mail programs types semicolons. */
export function mailAddresses(text: string | null | undefined): string[] {
  const addresses = (text ?? '').split(/[,;]/).map((address) => address.trim());
  const isFirst = (address: string, index: number) =>
    addresses.findIndex((other) => other.toLowerCase() === address.toLowerCase()) === index;
  return addresses.filter((address, index) => address && isFirst(address, index));
}

/** At least one, and nothing else. */
export const ADDRESSES = /^[^\s@,;]+@[^\s@,;]+\.[^\s@,;]+(\s*[,;]\s*[^\s@,;]+@[^\s@,;]+\.[^\s@,;]+)*$/;

/** A new address takes the place of the first, and one that is among them already comes first. */
export function withFirstAddress(text: string | null | undefined, address: string): string {
  const isSame = (own: string) => own.toLowerCase() === address.toLowerCase();
  return renewFirst(mailAddresses(text), isSame, () => address).join(', ');
}
