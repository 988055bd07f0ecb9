/**
 * Fetches what follows the PIN pad while the PIN is typed, once the pad has been painted. A failure is met again, and
 * reported, by whoever needs the code.
 */
export function fetchCounterAhead(): void {
  const fetchCode = () =>
    void Promise.allSettled([
      import('../frame/shell-toolbar'),
      import('../chat/chat-strip'),
      import('../main-menu/main-menu'),
      import('./counter-upkeep'),
      import('@www/counter/checkout/transact-routes'),
    ]);
  requestAnimationFrame(() => setTimeout(fetchCode));
}
