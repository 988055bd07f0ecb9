import { booleanAttribute, Directive, input } from '@angular/core';
import { type AbstractControl, NG_VALIDATORS, type ValidationErrors, type Validator } from '@angular/forms';

/** Blanks alone are no name, and no text that is asked for. A password may be what it likes. */
@Directive({
  selector: 'input[required][ngModel]:not([type=password]), textarea[required][ngModel]',
  providers: [{ provide: NG_VALIDATORS, useExisting: FilledIn, multi: true }],
})
export class FilledIn implements Validator {
  readonly required = input(false, { transform: booleanAttribute });

  validate({ value }: AbstractControl<unknown>): ValidationErrors | null {
    const isBlank = typeof value === 'string' && !!value && !value.trim();
    return this.required() && isBlank ? { required: true } : null;
  }
}
