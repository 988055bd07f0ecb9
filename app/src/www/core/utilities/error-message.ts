/** What the browser says of a device without room, whether at its own limit or with a full disk. */
const NO_ROOM = /QuotaExceededError|FILE_ERROR_NO_SPACE/;
export const DEVICE_FULL = 'This device is full. Please free up some space, and try again.';

export function isOutOfRoom(error: unknown): boolean {
  return error instanceof Error && NO_ROOM.test(`${error.name} ${error.message}`);
}

/** The text of anything that was thrown: the back-end's refusals are bare texts or records. */
export function errorMessage(error: unknown): string {
  if (typeof error !== 'object' || error === null) return String(error);
  if (isOutOfRoom(error)) return DEVICE_FULL;
  return 'message' in error ? String(error.message) : JSON.stringify(error);
}
