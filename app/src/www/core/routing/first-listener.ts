type Listener = (event: PopStateEvent) => void;

let listener: Listener | undefined;

/** A window calls its listeners in the order in which they came, so this has to run before the router exists. */
export function reserveFirstListener(): void {
  addEventListener('popstate', (event) => listener?.(event));
}

/** Hears of a step in the browser's history before the router and the open dialogs do, and may stop the event. */
export function listenFirst(first: Listener): () => void {
  listener = first;
  return () => {
    if (listener === first) listener = undefined;
  };
}
