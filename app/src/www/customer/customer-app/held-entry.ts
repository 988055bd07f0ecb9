/** An entry of the browser's history that is added so that Back has something to take, and does not leave the page. */
export function holdEntry(): void {
  if (!isEntryHeld()) history.pushState({ isHeld: true }, '');
}

export function isEntryHeld(): boolean {
  return (history.state as { isHeld?: boolean } | null)?.isHeld === true;
}
