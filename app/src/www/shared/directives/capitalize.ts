import { booleanAttribute, Directive, ElementRef, inject, input } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';

/** Shows each word of an `ngModel` field with a capital; the bound value follows with the next edit. */
@Directive({ selector: '[capitalize]', host: { '(ngModelChange)': 'rewrite()' } })
export class Capitalize {
  readonly capitalize = input(true, { transform: booleanAttribute });

  readonly #field = inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;

  protected rewrite(): void {
    if (!this.capitalize()) return;
    const field = this.#field;
    const caret = field.selectionStart;
    field.value = Utilities.capitalize(field.value);
    field.focus();
    if (caret !== null) field.setSelectionRange(caret, caret);
  }
}
