/** Returns whether the step ends here, so that nobody else hears of it. */
type Listener = (event: PopStateEvent) => boolean;

let listener: Listener | undefined;

/** A window calls its listeners in the order in which they came, so this has to run before the router exists. */
export function reserveFirstListener(): void {
  let endsHere = false;
  addEventListener('popstate', (event) => {
    endsHere = !!listener?.(event);
    if (endsHere) event.stopImmediatePropagation();
  });
  // The same step is told a second time when the address lies behind a "#".
  addEventListener('hashchange', (event) => {
    if (endsHere) event.stopImmediatePropagation();
  });
}

/** Hears of a step in the browser's history before the router and the open dialogs do. */
export function listenFirst(first: Listener): () => void {
  listener = first;
  return () => {
    if (listener === first) listener = undefined;
  };
}
