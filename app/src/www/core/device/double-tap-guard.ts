/** Until then, a press is still meant for what stood there before. */
const SEEN_AFTER_MS = 350;
/** The slowest double click of any system: its second half does nothing but what the first did. */
const DOUBLE_CLICK_MS = 500;
/** A button with words pays, sends or deletes: whoever means it has read them. */
const READ_AFTER_MS = 1000;
/** What somebody presses again for, because it does not come, comes within this time. */
const WATCHED_MS = 10_000;
const WITHIN_PX = 32;
const CONTROL = 'button, a, input, label, tr, [role]';
const ROW = 'li, tr, mat-chip, .list-row, [role=listitem]';
const OFF = ':disabled, [aria-disabled=true]';

/** Written to the console, since nothing on the screen tells of it. */
export const PRESS_IGNORED = 'Ignored a press that was aimed at what stood there before';

/** Something has come up by itself: a press from just after it was aimed at what stood there until then. */
let surprise: { shownAt: number } | undefined;

/** Changes the page without the user's asking: a press that comes just then does not act on what it brings up. */
export async function changePageUnasked(change: () => Promise<unknown>): Promise<void> {
  comeUnasked();
  await change();
  comeUnasked();
}

/** Whatever is about to come up, nobody has asked for it: a press that comes just then does nothing. */
export function comeUnasked(): void {
  const begun = (surprise = { shownAt: Infinity });
  // It counts from when the change can be seen.
  requestAnimationFrame(() => setTimeout(() => (begun.shownAt = performance.now())));
}

/** A press, and since when something else stands where it was made: at a spot of the screen, or in the focus. */
class Press {
  readonly #control: Element | null;
  readonly #face: string | undefined;
  readonly #rows: Element | null | undefined;
  readonly #madeAt: number;
  #shown: Element | null;
  #rowCount: number;
  #hasLostRow = false;
  #changedAt = -Infinity;
  #ignoredAt = -Infinity;
  #watchedUntil = 0;
  #frame = 0;

  constructor(
    private readonly find: () => Element | null,
    madeAt: number,
    /** Not the first of several in the same place, at a brisk pace. */
    private readonly isInRun = false,
  ) {
    this.#madeAt = madeAt;
    this.#control = this.#shown = controlOf(find());
    this.#face = this.#control?.textContent;
    this.#rows = this.#control?.closest(ROW)?.parentElement;
    this.#rowCount = this.#rows?.childElementCount ?? 0;
    // A menu closes at the first press, though a busy page may still show it.
    if (this.#control?.closest('[role^=menuitem]')) this.#changedAt = performance.now();
    this.watch();
  }

  /** Whoever presses on is still waiting. */
  watch(): void {
    this.#watchedUntil = performance.now() + WATCHED_MS;
    this.#frame ||= requestAnimationFrame(this.#look);
  }

  forget(): void {
    cancelAnimationFrame(this.#frame);
  }

  /** Nobody who presses now still waits for what the press has brought up. */
  isOverAt(time: number): boolean {
    return time > this.#watchedUntil;
  }

  isFollowedAt(time: number): boolean {
    return time - Math.max(this.#madeAt, this.#ignoredAt) < DOUBLE_CLICK_MS;
  }

  /** Whether a press of that time, in the same place, was aimed at what stood there before. */
  isEchoedAt(time: number, target: EventTarget | null, { byKey = false } = {}): boolean {
    this.#notice(performance.now());
    // A finger between two buttons presses the nearer one.
    const hit = controlOf(target);
    const waitMs = isDecision(hit) ? READ_AFTER_MS : byKey ? 0 : SEEN_AFTER_MS;
    const seenForMs = time - this.#changedAt;
    // Whoever presses on has not looked up. By then even they have, and no button stays dead.
    const pressesOn = time - this.#ignoredAt < waitMs && seenForMs < 2 * READ_AFTER_MS;
    const isEcho = seenForMs < waitMs || pressesOn || (!byKey && this.#isDoubleClick(time, hit));
    if (isEcho) this.#ignoredAt = time;
    return isEcho;
  }

  /**
   * The arrow of the page before is pressed one after the other at a brisker pace. So is the next line's bin, but the second
   * press in its place may be half of a double click, and only the third tells that line after line is meant.
   */
  #isDoubleClick(time: number, hit: Element | null): boolean {
    if (this.#changedAt <= this.#madeAt || time - this.#madeAt >= DOUBLE_CLICK_MS) return false;
    return hit?.textContent !== this.#face || (this.#hasLostRow && !this.isInRun);
  }

  readonly #look = (now: number) => {
    this.#notice(now);
    this.#frame = now < this.#watchedUntil ? requestAnimationFrame(this.#look) : 0;
  };

  #notice(now: number): void {
    const found = controlOf(this.find());
    const shown = found?.matches(OFF) ? null : found;
    // The pressed key, tile or arrow repeats, also after it was off. A button with words has done what they say.
    const isOther = shown !== this.#shown && (shown !== this.#control || isDecision(shown));
    // A list may hand the removed row's elements on to the next row.
    const rowCount = this.#rows?.childElementCount ?? 0;
    if (rowCount < this.#rowCount) this.#hasLostRow = true;
    if (isOther || rowCount < this.#rowCount) this.#changedAt = now;
    this.#shown = shown;
    this.#rowCount = rowCount;
  }
}

function controlOf(target: EventTarget | null): Element | null {
  return target instanceof Element ? (target.closest(CONTROL) ?? target) : null;
}

/** A press beside a message closes it, as its button does. */
function isDecision(control: Element | null): boolean {
  return (
    !!control?.querySelector(':scope > .mdc-button__label')?.textContent.trim() ||
    !!control?.matches('.cdk-overlay-backdrop')
  );
}

/**
 * Keeps a second press off whatever the first has brought up in its place: a new page, a dialog, the next row, or the same
 * button for the next piece of work. It goes by when that could be seen, however late it came. An Enter that is held
 * down presses once. Returns what ends the guard.
 */
export function guardAgainstDoubleTaps(): () => void {
  const ended = new AbortController();
  const first = { capture: true, signal: ended.signal };
  let last: { press: Press; x: number; y: number } | undefined;
  let lastEnter: Press | undefined;
  /** The press under way. A click made by a key or by a script has none. */
  let current: { at: number; echoOf?: Press; isIgnored?: boolean } | undefined;

  const isSurprised = ({ timeStamp, target }: Event) =>
    !!surprise && timeStamp - surprise.shownAt < (isDecision(controlOf(target)) ? READ_AFTER_MS : SEEN_AFTER_MS);
  // Asked again at the click, because the page may change while the finger is down.
  const isIgnored = (event: Event) =>
    current && (current.isIgnored ||= isSurprised(event) || !!current.echoOf?.isEchoedAt(current.at, event.target));

  const begin = (event: PointerEvent) => {
    const isNear = last && Math.hypot(event.clientX - last.x, event.clientY - last.y) < WITHIN_PX;
    const mayEcho = isNear && !last?.press.isOverAt(event.timeStamp);
    current = { at: event.timeStamp, echoOf: mayEcho ? last?.press : undefined };
    current.echoOf?.watch();
    isIgnored(event);
  };
  const holdFocus = (event: MouseEvent) => {
    if (isIgnored(event)) event.preventDefault();
  };
  const finish = (event: MouseEvent) => {
    if (!current || !event.detail) return;
    if (isIgnored(event)) {
      ignore(event);
    } else {
      forget();
      const { clientX: x, clientY: y } = event;
      const isInRun = current.echoOf?.isFollowedAt(current.at);
      last = { press: new Press(() => document.elementFromPoint(x, y), current.at, isInRun), x, y };
    }
    current = undefined;
  };
  const pressKey = (event: KeyboardEvent) => {
    const { key, repeat, target, timeStamp } = event;
    const writes = target instanceof Element && target.matches('textarea, [contenteditable]');
    if (key !== 'Enter' || writes) {
      lastEnter?.forget();
      lastEnter = undefined;
    } else if (repeat) {
      // A scanner's or a cashier's Enter that is held down would add, pay or delete again and again.
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (
      lastEnter &&
      !lastEnter.isOverAt(timeStamp) &&
      lastEnter.isEchoedAt(timeStamp, target, { byKey: true })
    ) {
      // By keyboard, tile after tile is chosen, and line after line deleted, with the focus led on.
      lastEnter.watch();
      ignore(event);
    } else {
      lastEnter?.forget();
      lastEnter = new Press(() => document.activeElement, timeStamp);
    }
  };
  const forget = () => {
    last?.press.forget();
    lastEnter?.forget();
    last = lastEnter = undefined;
  };
  // The finger has scrolled, so its next tap stands alone.
  const standAlone = () => {
    forget();
    current = surprise = undefined;
  };

  addEventListener('pointerdown', begin, first);
  addEventListener('mousedown', holdFocus, first);
  addEventListener('click', finish, first);
  addEventListener('pointercancel', standAlone, first);
  addEventListener('wheel', standAlone, { ...first, passive: true });
  addEventListener('keydown', pressKey, first);
  return () => {
    forget();
    ended.abort();
  };
}

function ignore(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  console.debug(PRESS_IGNORED);
}
