import { type AfterViewInit, booleanAttribute, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { delay, merge, NEVER, timer } from 'rxjs';
import { focusCue } from './focus-cue';

const FOCUS_DELAY_MS = 300;

/** Focuses a field and selects its text, as soon as its dialog has opened or after a moment. */
@Directive({ selector: '[focusOnInit]' })
export class FocusOnInit implements AfterViewInit {
  readonly focusOnInit = input(true, { transform: booleanAttribute });

  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #dialog = inject(MatDialogRef, { optional: true });
  readonly #destroyRef = inject(DestroyRef);

  ngAfterViewInit(): void {
    if (!this.focusOnInit()) return;
    // Without animations, a dialog is open before its fields have their text.
    const moment = merge(this.#dialog?.afterOpened() ?? NEVER, timer(FOCUS_DELAY_MS)).pipe(delay(0));
    focusCue(moment)
      .pipe(takeUntilDestroyed(this.#destroyRef))
      .subscribe(() => this.#focus());
  }

  #focus(): void {
    const element = this.#element;
    // Selecting now would let the next key wipe out what a quick user has already typed.
    if (element === document.activeElement) return;
    element.focus();
    if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) element.select();
  }
}
