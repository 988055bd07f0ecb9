/** The addresses in a field that takes several, apart by commas, each once. Who is used to mail programs types semicolons. */
export function mailAddresses(text: string | null | undefined): string[] {
  const addresses = (text ?? '').split(/[,;]/).map((address) => address.trim());
  const isFirst = (address: string, index: number) =>
    addresses.findIndex((other) => other.toLowerCase() === address.toLowerCase()) === index;
  return addresses.filter((address, index) => address && isFirst(address, index));
}
