const IPV4 = /^\d{1,3}(\.\d{1,3}){3}$/;

/**
 * Whether a store user's `LimitAccessFromIPs` admits this device. A list of complete addresses is compared exactly: read
 * as an expression, 10.0.0.1 would also admit 110.0.0.12.
 */
export function isIpAllowed(limit: string | null | undefined, address: string | null | undefined): boolean {
  if (!limit) return true;
  if (!address) return false;
  const entries = limit
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean);
  if (entries.includes(address)) return true;
  return !entries.every(isCompleteAddress) && matchesExpression(limit, address);
}

function isCompleteAddress(text: string): boolean {
  return IPV4.test(text) || (/^[\da-f:.]+$/i.test(text) && URL.canParse(`http://[${text}]`));
}

function matchesExpression(expression: string, address: string): boolean {
  try {
    return new RegExp(expression).test(address);
  } catch {
    return false;
  }
}
