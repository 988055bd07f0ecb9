import { Directive, ElementRef, inject } from '@angular/core';

/** Has what is typed next take the place of what the field holds, until its user has typed or clicks again to correct it. */
@Directive({
  selector: 'input[replacedOnEntry]',
  host: {
    '(focus)': 'entered()',
    '(mouseup)': 'clicked($event)',
    '(input)': 'typed($event)',
    '(blur)': 'left()',
  },
})
export class ReplacedOnEntry {
  protected readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  /** The first click only goes into the field. A second one finds the place for a correction, as typing has. */
  #visit: 'away' | 'arrived' | 'clicked' | 'editing' = 'away';

  protected entered(): void {
    // Otherwise the window has the focus again, and its user goes on typing.
    if (this.#visit !== 'away') return;
    this.rewrite();
    this.offer();
  }

  protected clicked(event: Event): void {
    const { selectionStart, selectionEnd, value } = this.field;
    const chosen = (selectionEnd ?? 0) - (selectionStart ?? 0);
    const hasChosenPart = chosen > 0 && chosen < value.length;
    if (this.#visit !== 'arrived' || hasChosenPart) return void (this.#visit = 'editing');
    // The browser would now put the caret where the pointer is.
    event.preventDefault();
    this.offer('clicked');
  }

  protected typed(_event: Event): void {
    this.#visit = 'editing';
  }

  protected left(): void {
    if (this.field !== document.activeElement) this.#visit = 'away';
  }

  /** For another way to write the value while it is edited. */
  protected rewrite(): void {
    return;
  }

  /** Also for a value that has arrived after the user. */
  protected offerAgain(): void {
    if (this.#visit === 'arrived' || this.#visit === 'clicked') this.field.select();
  }

  protected offer(visit: 'arrived' | 'clicked' = 'arrived'): void {
    this.#visit = visit;
    this.field.select();
  }
}
