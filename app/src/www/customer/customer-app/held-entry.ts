/** An entry of the browser's history that is added so that Back has something to take, and does not leave the page. */
export function holdEntry(): void {
  // With the router's number of the page's own entry, which a reload would otherwise count as the first of all.
  if (!isEntryHeld()) history.pushState({ ...(history.state as object | null), isHeld: true }, '');
}

export function isEntryHeld(): boolean {
  return (history.state as { isHeld?: boolean } | null)?.isHeld === true;
}
