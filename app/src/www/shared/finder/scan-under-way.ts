import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { concatMap, first, fromEvent, interval, type Observable, tap } from 'rxjs';
import { isTypedNowhere } from './finder';

/** The keys of one scan follow each other more quickly. */
const PAUSE_MS = 100;
/** Nobody presses this many keys so fast, and then Enter. */
const SHORTEST_CODE = 3;
const OFFERED_EVERY_MS = 100;
/** A page that is just coming up has taken the code by then. */
const OFFERS_UNTOLD = 5;

/**
 * A scanner types on wherever the focus is: on a button, in a dialog, on a page that gives way to the next. Its code is
 * therefore all the keys that came without a pause, and waits until the page can look it up.
 */
@Injectable()
export class ScanUnderWay {
  readonly #toasts = inject(ToastProvider);
  #keys = '';
  #lastKeyAt = 0;
  #waiting = 0;

  constructor() {
    fromEvent<KeyboardEvent>(document, 'keydown', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.#note(event));
    fromEvent<CustomEvent<string>>(document, 'scan')
      .pipe(
        tap(({ detail }) => this.#waiting++ && this.#tell(detail)),
        concatMap(({ detail }) => this.#offer(detail)),
        tap(() => this.#waiting--),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  #note(event: KeyboardEvent): void {
    const { key, target, timeStamp } = event;
    if (timeStamp - this.#lastKeyAt > PAUSE_MS) this.#keys = '';
    const box = target instanceof HTMLInputElement && target.closest('finder') ? target.value : undefined;
    if (key.length === 1) {
      this.#keys = isTypedNowhere(event) || box !== undefined ? this.#keys + key : '';
      this.#lastKeyAt = timeStamp;
    } else if (key === 'Enter') {
      const code = this.#keys;
      this.#keys = '';
      if (code.length < SHORTEST_CODE || box === code || (box && !code.endsWith(box))) return;
      // It would look up the rest of the code, or press the button that was pressed last.
      event.preventDefault();
      event.stopPropagation();
      document.dispatchEvent(new CustomEvent('scan', { detail: code }));
    }
  }

  #offer(code: string): Observable<unknown> {
    return interval(OFFERED_EVERY_MS).pipe(
      tap((offers) => offers === OFFERS_UNTOLD && this.#tell(code)),
      first(() => !document.dispatchEvent(new CustomEvent('lookup', { detail: code, cancelable: true }))),
    );
  }

  #tell(code: string): void {
    this.#toasts.toast(`${code} was scanned. It is looked up once you are done here.`);
  }
}
