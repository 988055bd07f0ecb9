/*
 * Holds a form control to a whole number by parsing its value in two ways and comparing the
 * results.
 */
import { Directive, input } from '@angular/core';
import { type AbstractControl, NG_VALIDATORS, type ValidationErrors, type Validator } from '@angular/forms';

/** Accepts whole numbers only. The attribute's value does not matter. */
@Directive({ selector: '[integer]', providers: [{ provide: NG_VALIDATORS, useExisting: Integer, multi: true }] })
export class Integer implements Validator {
  readonly integer = input<unknown>();

  validate({ value }: AbstractControl<string | number | null>): ValidationErrors | null {
    // "12.5" gives 12 against 12.5 and is refused, "5.0" passes, and null or an empty text fails,
    // since NaN equals nothing.
    return parseInt(String(value), 10) === Number(value) ? null : { integer: { name: value } };
  }
}
