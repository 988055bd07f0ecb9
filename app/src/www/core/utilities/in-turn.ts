const lastInLine = new Map<string, Promise<unknown>>();

/** Lets one piece of work of that name run at a time, across all of the browser's windows. */
export function inTurn<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (navigator.locks) return navigator.locks.request(name, work);

  // A page served over plain HTTP has no Web Locks, and can only hold back its own work.
  const turn = (lastInLine.get(name) ?? Promise.resolve()).then(work, work);
  lastInLine.set(name, turn);
  return turn;
}
