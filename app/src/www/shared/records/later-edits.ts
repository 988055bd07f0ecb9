import { stringify } from '@core/utilities/json';

/**
 * Call it when a save begins. The function that it gives tells what the user has changed in the edited copy since,
 * which has to outlive the stored record's taking the copy's place.
 */
export function laterEdits<T extends object>(edited: T): () => Partial<T> {
  const sent = new Map(Object.entries(edited).map(([key, value]) => [key, stringify(value)]));
  const isLater = ([key, value]: [string, unknown]) => sent.get(key) !== stringify(value);
  return () => Object.fromEntries(Object.entries(edited).filter(isLater)) as Partial<T>;
}
