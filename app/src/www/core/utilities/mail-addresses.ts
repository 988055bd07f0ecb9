/** The addresses in a field that takes several, apart by commas. Who is used to mail programs types semicolons. */
export function mailAddresses(text: string | null | undefined): string[] {
  return (text ?? '')
    .split(/[,;]/)
    .map((address) => address.trim())
    .filter(Boolean);
}
