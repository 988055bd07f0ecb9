/** Until then, a press is still meant for what stood there before. */
const SEEN_AFTER_MS = 300;
/** The slowest double click of any system. */
const DOUBLE_CLICK_MS = 500;
/** A button with words pays, sends or deletes: whoever means it has read them. */
const READ_AFTER_MS = 1000;
/** What somebody presses again for, because it does not come, comes within this time. */
const WATCHED_MS = 10_000;
/** Looking at every frame would keep a slow tablet busy. */
const LOOK_EVERY_MS = 30;
const MOUSE_REACH_PX = 8;
const THUMB_REACH_PX = 32;

const CONTROL = 'button, a, input, label, tr, [role]:not([role=img])';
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

type PressEvent = MouseEvent | KeyboardEvent;

/** A press, and since when something else stands where it was made: at a spot of the screen, or in the focus. */
class Press {
  readonly #control: Element | null;
  readonly #list: Element | null | undefined;
  readonly #isInRun: boolean;
  readonly #watch = setInterval(() => this.#look(), LOOK_EVERY_MS);
  /** Quick work is done between two looks. */
  readonly #work = new MutationObserver(() => this.#look());
  #shown: Element | null;
  #rows: number;
  #hasLostRow = false;
  #changedAt = -Infinity;
  #repeatedAt: number;

  /** @param before The last press in the same place */
  constructor(
    private readonly by: PressEvent,
    before: Press | undefined,
  ) {
    this.#isInRun = !!before && by.timeStamp - before.#repeatedAt < DOUBLE_CLICK_MS;
    this.#repeatedAt = by.timeStamp;
    this.#control = this.#shown = this.#find();
    this.#list = this.#control?.closest(ROW)?.parentElement;
    this.#rows = this.#list?.childElementCount ?? 0;
    if (this.#control) this.#work.observe(this.#control, { attributeFilter: ['disabled', 'aria-disabled'] });
    // A menu closes at the first press, though a busy page may still show it. Cash is taken before a page can show it.
    if (this.#control?.closest('[role^=menuitem], [data-acts-once]')) this.#changedAt = performance.now();
  }

  forget(): void {
    clearInterval(this.#watch);
    this.#work.disconnect();
  }

  /** Whoever presses on is still waiting. */
  repeat({ timeStamp }: PressEvent): void {
    this.#repeatedAt = timeStamp;
  }

  /** Whether this press is made in the same place, while somebody may still wait for what the last one brings up. */
  isFollowedBy(event: PressEvent, reachPx: number): boolean {
    const { by } = this;
    if (event.timeStamp - this.#repeatedAt > WATCHED_MS) return false;
    if (event instanceof KeyboardEvent || by instanceof KeyboardEvent) return event.type === by.type;
    return Math.hypot(event.clientX - by.clientX, event.clientY - by.clientY) < reachPx;
  }

  /** Whether another press in the same place was aimed at what stood there before. */
  isEchoedBy(event: PressEvent): boolean {
    // A finger between two buttons presses the nearer one.
    const isRead = isDecision(controlOf(event.target));
    // By keyboard, tile after tile is chosen, and line after line deleted, with the focus led on.
    if (!isRead && event instanceof KeyboardEvent) return false;

    this.#look();
    const waitMs = isRead ? READ_AFTER_MS : SEEN_AFTER_MS;
    const seenForMs = event.timeStamp - this.#changedAt;
    // Whoever presses on has not looked up. By then even they have, and no button stays dead.
    const pressesOn = event.timeStamp - this.#repeatedAt < waitMs && seenForMs < 2 * READ_AFTER_MS;
    // The pressed control repeats. The next row's takes the third press: by then, line after line is meant.
    const repeats = this.#hasLostRow ? this.#isInRun : this.#shown === this.#control;
    const isHalf = !repeats && event.timeStamp - this.by.timeStamp < DOUBLE_CLICK_MS;
    return seenForMs < waitMs || pressesOn || isHalf;
  }

  #find(): Element | null {
    const { by } = this;
    const isKey = by instanceof KeyboardEvent;
    return controlOf(isKey ? document.activeElement : document.elementFromPoint(by.clientX, by.clientY));
  }

  #look(): void {
    const now = performance.now();
    if (now - this.#repeatedAt > WATCHED_MS) return this.forget();
    const found = this.#find();
    const shown = found?.matches(OFF) ? null : found;
    // The pressed key, tile or arrow repeats, also after it was off. A button with words has done what they say.
    const isOther = shown !== this.#shown && (shown !== this.#control || isDecision(shown));
    // A list may hand the removed row's elements on to the next row.
    const rows = this.#list?.childElementCount ?? 0;
    if (rows < this.#rows) this.#hasLostRow = true;
    if (isOther || rows < this.#rows) this.#changedAt = now;
    this.#shown = shown;
    this.#rows = rows;
  }
}

function controlOf(target: EventTarget | null): Element | null {
  return target instanceof Element ? (target.closest(CONTROL) ?? target) : null;
}

/** A press beside a message closes it, as its button does. */
function isDecision(control: Element | null): boolean {
  const words = control?.querySelector(':scope > .mdc-button__label')?.textContent ?? '';
  return (/\p{L}/u.test(words) && !control?.matches('[data-leads-on]')) || !!control?.matches('.cdk-overlay-backdrop');
}

/** Filled in by the user, the browser or a password manager. What the page itself writes into a field tells nothing. */
function isFilledIn({ isTrusted, target }: Event): boolean {
  const { type } = target as HTMLInputElement;
  return type === 'password' || (isTrusted && type !== 'checkbox' && type !== 'radio');
}

/**
 * Keeps a second press off whatever the first has brought up in its place: a new page, a dialog, the next row, or the same
 * button for the next piece of work. It goes by when that could be seen, however late it came. An Enter that is held
 * down presses once. Returns what ends the guard.
 */
export function guardAgainstDoubleTaps(): () => void {
  const ended = new AbortController();
  const first = { capture: true, signal: ended.signal };
  let last: Press | undefined;
  /** How far the press under way reaches. A click made by a key or by a script has none. */
  let reachPx = 0;

  const startAfresh = () => {
    last?.forget();
    last = surprise = undefined;
  };
  const isIgnored = (event: PressEvent, before: Press | undefined) =>
    (surprise && event.timeStamp - surprise.shownAt < DOUBLE_CLICK_MS) || before?.isEchoedBy(event);
  const pressBefore = (event: PressEvent) => (last?.isFollowedBy(event, reachPx) ? last : undefined);
  const press = (event: PressEvent) => {
    const before = pressBefore(event);
    if (isIgnored(event, before)) {
      before?.repeat(event);
      ignore(event);
    } else {
      last?.forget();
      last = new Press(event, before);
    }
  };

  const begin = ({ pointerType }: PointerEvent) =>
    (reachPx = pointerType === 'mouse' ? MOUSE_REACH_PX : THUMB_REACH_PX);
  const holdFocus = (event: MouseEvent) => {
    if (isIgnored(event, pressBefore(event))) event.preventDefault();
  };
  const finish = (event: MouseEvent) => {
    if (!reachPx || !event.detail) return;
    press(event);
    reachPx = 0;
  };
  const pressKey = (event: KeyboardEvent) => {
    const writes = event.target instanceof Element && event.target.matches('textarea, [contenteditable]');
    if (event.key !== 'Enter' || writes) startAfresh();
    // A scanner's or a cashier's Enter that is held down would add, pay or delete again and again.
    else if (event.repeat) ignore(event);
    else press(event);
  };
  const fillIn = (event: Event) => {
    if (isFilledIn(event)) startAfresh();
  };

  addEventListener('pointerdown', begin, first);
  addEventListener('mousedown', holdFocus, first);
  addEventListener('click', finish, first);
  addEventListener('keydown', pressKey, first);
  addEventListener('input', fillIn, first);
  // The finger has scrolled, so its next tap stands alone.
  addEventListener('pointercancel', startAfresh, first);
  addEventListener('wheel', startAfresh, { ...first, passive: true });
  return () => {
    startAfresh();
    ended.abort();
  };
}

function ignore(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  console.debug(PRESS_IGNORED);
}
