import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { UnsentEntries } from '@core/routing/unsent-entries';
import { fromEvent } from 'rxjs';
import { isField } from '../directives/focus-cue';

/** The keys of one scan follow each other more quickly, and nobody presses this many so fast, and then Enter. */
const PAUSE_MS = 50;
const SHORTEST_CODE = 4;
const OFFERED_EVERY_MS = 100;
/** A busy device is slow to hand on the keys of a scan, and what is read in between would get into it. */
const QUIET_MS = 250;
/** A page that is just coming up has read the code by then. */
const OFFERS_UNTOLD = 5;
/** Outside of a field Firefox begins a search with them, which would get the rest of the code. */
const QUICK_FIND = ["'", '/'];
const DIALOG = '.cdk-overlay-container';

/** A part of a page that looks codes up, or that text belongs to. It is left alone while a dialog or menu covers it. */
export interface CodeReader {
  host: Element;
  /** Whether it has read the code. One that nobody reads is offered again. */
  read: (code: string) => boolean;
  /** Where a text goes whose first key was pressed outside of all fields. */
  fieldFor?: (key: string) => HTMLInputElement | undefined;
}

/** A code that nobody has read yet. */
interface Scan {
  code: string;
  /** Who was on the page that it was meant for. Not known while the next page is on its way. */
  heardBy?: CodeReader[];
  offers: number;
}

/**
 * Hears the keys of a scanner, which types wherever the focus is: on a button, in a dialog, into a number, on a page that
 * gives way to the next. An ordinary field takes the code as its text. A field gets back what stood in it when it, or a
 * part around it, has `data-codes="read"`: the code then goes to the page's readers. With "kept" the code stays there, but
 * its Enter does not send the form.
 *
 * A page that is being left reads nothing: the code waits for the next one. It is named when those whom it was meant for
 * have gone.
 */
@Injectable({ providedIn: 'root' })
export class Scans {
  readonly #toasts = inject(ToastProvider);
  readonly #router = inject(Router);
  readonly #entries = inject(UnsentEntries);
  readonly #readers = new Set<CodeReader>();
  #keys = '';
  #lastKeyAt = 0;
  #heardAt = 0;
  #field: Element | null = null;
  #undo = undoTyping(null);
  #waiting: Scan[] = [];
  #offering: ReturnType<typeof setInterval> | undefined;

  constructor() {
    fromEvent<KeyboardEvent>(document, 'keydown', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.#hear(event));
    inject(DestroyRef).onDestroy(() => clearInterval(this.#offering));
  }

  /** Offers every code to the caller, a component, until it is gone. */
  offerTo(reader: CodeReader): void {
    this.#readers.add(reader);
    inject(DestroyRef).onDestroy(() => this.#readers.delete(reader));
  }

  get #isLeaving(): boolean {
    return !!this.#router.currentNavigation();
  }

  /** The last on the page first: it stands over or inside the others. */
  get #inReach(): CodeReader[] {
    return Array.from(this.#readers)
      .filter(({ host }) => !isCovered(host))
      .sort((a, b) => (follows(a.host, b.host) ? 1 : -1));
  }

  #hear(event: KeyboardEvent): void {
    const { key, timeStamp } = event;
    if (!this.#keys || timeStamp - this.#lastKeyAt > PAUSE_MS) {
      this.#keys = '';
      this.#typeInto(document.activeElement);
    }
    this.#lastKeyAt = timeStamp;
    this.#heardAt = performance.now();
    if (key.length === 1) this.#keys += key;
    if (isTypedNowhere(event)) this.#lead(key);
    if (this.#keys.length > 1 && QUICK_FIND.includes(key) && !takesText(document.activeElement)) event.preventDefault();
    if (key === 'Enter') this.#end(event);
  }

  /** It must have the focus before the browser enters the character. */
  #lead(key: string): void {
    for (const { fieldFor } of this.#inReach) {
      const field = fieldFor?.(key);
      if (!field) continue;
      field.focus();
      // The page has taken the focus away in the middle of a code.
      if (field === this.#field) return;
      this.#typeInto(field);
      return field.select();
    }
  }

  #typeInto(field: Element | null): void {
    const [undo, restoreEntries] = [undoTyping(field), this.#entries.remember()];
    this.#field = field;
    this.#undo = () => {
      undo();
      restoreEntries();
    };
  }

  #end(event: KeyboardEvent): void {
    const code = this.#keys;
    this.#keys = '';
    if (code.length < SHORTEST_CODE) return;
    const field = document.activeElement;
    const isRead = takesText(field)
      ? field?.closest<HTMLElement>('[data-codes]')?.dataset['codes']
      : this.#readers.size || this.#isLeaving;
    if (!isRead) return;
    // It would press the button that was pressed last, or look up the code together with what stood in the field.
    event.preventDefault();
    event.stopPropagation();
    if (isRead === 'kept') return;
    this.#undo();
    this.#waiting.push({ code, heardBy: this.#isLeaving ? undefined : [...this.#readers], offers: 0 });
    this.#offering ??= setInterval(() => this.#offer(), OFFERED_EVERY_MS);
    this.#offer();
  }

  /** In the order of the scans, but a dialog may take a customer's card before the goods that wait for the sale. */
  #offer(): void {
    if (this.#keys && performance.now() - this.#heardAt < QUIET_MS) return;
    // One at a time: it may begin a search, or lead to another page.
    const read = this.#isLeaving ? undefined : this.#waiting.find((scan) => this.#isRead(scan));
    this.#waiting = this.#waiting.filter((scan) => scan !== read);
    if (!this.#isLeaving) this.#waiting = this.#waiting.filter((scan) => this.#goesOnWaiting(scan));
    if (this.#waiting.some(({ offers }) => offers === OFFERS_UNTOLD)) this.#tellWaiting();
    if (this.#waiting.length) return;
    clearInterval(this.#offering);
    this.#offering = undefined;
  }

  #isRead({ code, heardBy }: Scan): boolean {
    if (heardBy && this.#haveGone(heardBy)) return false;
    // A dialog that was opened later has not been meant.
    return this.#inReach.some(
      (reader) => (heardBy?.includes(reader) || !reader.host.closest(DIALOG)) && reader.read(code),
    );
  }

  #goesOnWaiting(scan: Scan): boolean {
    scan.offers++;
    if (this.#readers.size) scan.heardBy ??= [...this.#readers];
    const isLost = scan.heardBy ? this.#haveGone(scan.heardBy) : scan.offers === OFFERS_UNTOLD;
    if (isLost) this.#toasts.toastError(`${scan.code} was not looked up. Please scan it again.`);
    return !isLost;
  }

  /** All of them: the toast takes the place of the one before. */
  #tellWaiting(): void {
    const codes = this.#waiting.map(({ code }) => code).join(', ');
    const [were, they] = this.#waiting.length > 1 ? ['were', 'They are'] : ['was', 'It is'];
    this.#toasts.toast(`${codes} ${were} scanned. ${they} looked up once you are done here.`);
  }

  #haveGone(readers: CodeReader[]): boolean {
    return !readers.some((reader) => this.#readers.has(reader));
  }
}

function isTypedNowhere({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  const isText = key.length === 1 && key !== ' ' && !ctrlKey && !altKey && !metaKey;
  return isText && !isField(document.activeElement);
}

/** What lies over an element comes after it in the page. The lock's warning is for those who do not type. */
function isCovered(element: Element): boolean {
  const backdrops = Array.from(document.querySelectorAll('.cdk-overlay-backdrop-showing:not(.lets-keys-through)'));
  return backdrops.some((backdrop) => follows(element, backdrop) && !element.contains(backdrop));
}

function follows(first: Element, second: Element): boolean {
  return !!(first.compareDocumentPosition(second) & Node.DOCUMENT_POSITION_FOLLOWING);
}

const isList = (element: Element | null): element is HTMLElement => !!element?.matches('mat-select');
const takesText = (element: Element | null): boolean => isField(element) && !isList(element);

function undoTyping(field: Element | null): () => void {
  if (isList(field)) {
    return () => {
      // Otherwise it goes to a choice that begins with the code, a moment after the last key.
      field.blur();
      field.focus();
    };
  }
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return () => undefined;
  const { value, selectionStart, selectionEnd } = field;
  return () => {
    field.value = value;
    // Whoever listens for typing must hear of this too.
    field.dispatchEvent(new Event('input', { bubbles: true }));
    if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
  };
}
