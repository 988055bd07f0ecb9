import { Directive, ElementRef, inject } from '@angular/core';
import { NG_VALIDATORS, type ValidationErrors, type Validator } from '@angular/forms';

/** For a number field that may stay empty. The browser reports "5-" as empty too, and it would pass for 0. */
@Directive({
  selector: 'input[readableNumber]',
  providers: [{ provide: NG_VALIDATORS, useExisting: ReadableNumber, multi: true }],
})
export class ReadableNumber implements Validator {
  readonly #field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  validate(): ValidationErrors | null {
    return this.#field.validity.badInput ? { readableNumber: true } : null;
  }
}
