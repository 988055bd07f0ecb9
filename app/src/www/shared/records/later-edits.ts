import { stringify } from '@core/utilities/json';

/**
 * Call it when a save begins. The function that it gives tells what the user has changed in the edited copy since,
 * which has to outlive the stored record's taking the copy's place.
 */
export function laterEdits<T extends object>(edited: T): () => Partial<T> {
  const sent = textsOf(edited);
  return () => changesSince(sent, edited);
}

/** What differs between two versions of a record, as it is in the newer one. */
export function changedValues<T extends object>(newer: T, older: T): Partial<T> {
  return changesSince(textsOf(older), newer);
}

function textsOf(record: object): Map<string, string | undefined> {
  return new Map(Object.entries(record).map(([key, value]) => [key, stringify(value)]));
}

function changesSince<T extends object>(before: ReturnType<typeof textsOf>, record: T): Partial<T> {
  const isChanged = ([key, value]: [string, unknown]) => before.get(key) !== stringify(value);
  return Object.fromEntries(Object.entries(record).filter(isChanged)) as Partial<T>;
}
