/** Marks rows that are not saved yet, and the shared order-number sequence. */
export const EmptyGuid = '00000000-0000-0000-0000-000000000000';

/** The back-end stores the first three groups of a GUID little-endian. The order is its own inverse. */
export const guidByteOrder: readonly number[] = [3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15];
export const shortGuidRegX = /^[A-Za-z0-9_-]{22}$/;

/** A till served over plain HTTP on the shop's network does not have `crypto.randomUUID`, which is far quicker. */
export function newGuid(): string {
  if ((crypto as Partial<typeof crypto>).randomUUID) return crypto.randomUUID();
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6] & 0x0f) | 0x40;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  return formatGuid([...bytes]);
}

export function shortenGuid<T extends string | null | undefined>(guid: T): T | string {
  const digits = guid?.replaceAll('-', '') ?? '';
  if (!/^[0-9a-f]{32}$/i.test(digits)) return guid;
  const bytes = guidByteOrder.map((index) => parseInt(digits.slice(index * 2, index * 2 + 2), 16));
  return btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');
}

export function expandShortGuid(short: string | null | undefined): string | null {
  if (!short || !shortGuidRegX.test(short)) return null;
  const bytes = atob(`${short.replaceAll('-', '+').replaceAll('_', '/')}==`);
  return formatGuid(guidByteOrder.map((index) => bytes.charCodeAt(index)));
}

export function normalizeGuidParam<T extends string | null | undefined>(value: T): T | string {
  return expandShortGuid(value?.trim()) ?? value;
}

/** A ten-character reference: five from the clock, five at random. */
export function createRandomId(): string {
  const random = [...crypto.getRandomValues(new Uint8Array(5))].map((byte) => (byte % 36).toString(36));
  return (Date.now().toString(36).slice(-5) + random.join('')).toUpperCase();
}

function formatGuid(bytes: number[]): string {
  const digits = bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
