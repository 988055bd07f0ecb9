const WITHIN_MS = 400;
const WITHIN_PX = 32;
const CONTROL = 'button, a, input, label, tr, [role]';
const ROW = 'li, tr, mat-chip, .list-row, [role=listitem]';

/** Written to the console, since nothing on the screen tells of it. */
export const PRESS_IGNORED = 'Ignored a press that was aimed at what stood there before';

/** The page has changed by itself: a press from before this time was aimed at what stood there until then. */
let surprise: { endsAt: number } | undefined;

/** Changes the page without the user's asking: a press that comes just then does not act on what it brings up. */
export async function changePageUnasked(change: () => Promise<unknown>): Promise<void> {
  beginSurprise();
  await change();
  beginSurprise();
}

function beginSurprise(): void {
  const begun = (surprise = { endsAt: Infinity });
  // It counts from when the change can be seen.
  requestAnimationFrame(() => setTimeout(() => (begun.endsAt = performance.now() + WITHIN_MS)));
}

/** A completed press, and what it was made on. */
class Press {
  readonly #control: Element | null;
  readonly #rows: Element | null | undefined;
  readonly #rowCount: number;

  constructor(readonly click: MouseEvent) {
    this.#control = controlOf(click.target);
    this.#rows = this.#control?.closest(ROW)?.parentElement;
    this.#rowCount = this.#rows?.childElementCount ?? 0;
  }

  isEchoedBy({ timeStamp, clientX, clientY }: PointerEvent): boolean {
    const distance = Math.hypot(clientX - this.click.clientX, clientY - this.click.clientY);
    return timeStamp - this.click.timeStamp < WITHIN_MS && distance < WITHIN_PX;
  }

  /** While the pressed control stands where it stood, it repeats, and the key beside it may be pressed too. */
  hasGivenWayTo(target: EventTarget | null): boolean {
    // A list may hand the removed row's elements on to the next row.
    if (this.#rows && this.#rows.childElementCount < this.#rowCount) return true;
    // A menu closes at the first press, though a busy page may still show it.
    if (controlOf(target) === this.#control) return !!this.#control?.closest('[role^=menuitem]');
    return controlOf(document.elementFromPoint(this.click.clientX, this.click.clientY)) !== this.#control;
  }
}

function controlOf(target: EventTarget | null): Element | null {
  return target instanceof Element ? (target.closest(CONTROL) ?? target) : null;
}

/**
 * Keeps the second tap of a double tap off whatever the first has brought under the finger: a new page, a dialog, the
 * next row. It goes by the events' own times, which a busy page cannot stretch. An Enter that is held down presses
 * once. Returns what ends the guard.
 */
export function guardAgainstDoubleTaps(): () => void {
  const ended = new AbortController();
  const first = { capture: true, signal: ended.signal };
  let last: Press | undefined;
  /** The press under way. A click made by a key or by a script has none. */
  let current: { echoOf?: Press; isIgnored?: boolean } | undefined;

  // Asked again at the click, because the page may change while the finger is down.
  const isSurprised = ({ timeStamp }: Event) => !!surprise && timeStamp < surprise.endsAt;
  const isIgnored = (event: Event) =>
    current && (current.isIgnored ||= isSurprised(event) || current.echoOf?.hasGivenWayTo(event.target));

  const begin = (event: PointerEvent) => {
    current = { echoOf: last?.isEchoedBy(event) ? last : undefined, isIgnored: isSurprised(event) };
  };
  const holdFocus = (event: MouseEvent) => {
    if (isIgnored(event)) event.preventDefault();
  };
  const finish = (event: MouseEvent) => {
    if (!current || !event.detail) return;
    if (isIgnored(event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      console.debug(PRESS_IGNORED);
    } else {
      last = new Press(event);
    }
    current = undefined;
  };
  // A scanner's or a cashier's Enter that is held down would add, pay or delete again and again.
  const pressOnce = (event: KeyboardEvent) => {
    const writes = event.target instanceof Element && event.target.matches('textarea, [contenteditable]');
    if (event.key !== 'Enter' || !event.repeat || writes) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  // The finger has scrolled, so its next tap stands alone.
  const forget = () => (last = current = surprise = undefined);

  addEventListener('pointerdown', begin, first);
  addEventListener('mousedown', holdFocus, first);
  addEventListener('click', finish, first);
  addEventListener('pointercancel', forget, first);
  addEventListener('keydown', pressOnce, first);
  return () => ended.abort();
}
