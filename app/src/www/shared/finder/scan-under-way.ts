import { Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { isForFinder } from '@shared/finder/finder';
import { fromEvent, merge } from 'rxjs';

/** The keys of one scan follow each other more quickly. */
const PAUSE_MS = 100;

/**
 * A scanner types on while a button is pressed and the page gives way to the next. Its code is therefore all the keys that
 * came without a pause, wherever they went.
 */
@Injectable()
export class ScanUnderWay {
  #keys = '';
  #lastKeyAt = 0;
  #missed = '';

  constructor() {
    const first = { capture: true };
    merge(fromEvent<MouseEvent>(document, 'click', first), fromEvent<KeyboardEvent>(document, 'keydown', first))
      .pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (event.timeStamp - this.#lastKeyAt > PAUSE_MS) this.#keys = this.#missed = '';
        if (event instanceof KeyboardEvent) this.#note(event);
      });
  }

  /** A code that was complete before there was a finder to look it up. */
  takeMissed(): string {
    const code = this.#missed;
    this.#missed = '';
    return code;
  }

  #note(event: KeyboardEvent): void {
    const { key, target, timeStamp } = event;
    const box = target instanceof HTMLInputElement && target.closest('finder') ? target.value : undefined;
    if (key.length === 1) {
      this.#keys = isForFinder(event) || box !== undefined ? this.#keys + key : '';
      this.#lastKeyAt = timeStamp;
    } else if (key === 'Enter' && this.#keys) {
      const code = this.#keys;
      this.#keys = '';
      if (box === code || (box && !code.endsWith(box))) return;
      // It would look up the rest of the code, or press the button that was pressed last.
      event.preventDefault();
      event.stopPropagation();
      const scan = new CustomEvent('scan', { detail: code, cancelable: true });
      if (document.dispatchEvent(scan)) this.#missed = code;
    }
  }
}
