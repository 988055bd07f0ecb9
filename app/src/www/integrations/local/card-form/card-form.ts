/*
 * Collects a card's number, expiry and code in a reactive form and checks each against a pattern.
 * The owner hears of validity through edited and of the Enter key through entered, reads the
 * result with card(), and calls showValidation to bring out the errors.
 */
import { Component, output } from '@angular/core';
import { outputFromObservable } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { map } from 'rxjs';

const field = (pattern: RegExp) =>
  new FormControl('', {
    nonNullable: true,
    validators: [(control) => Validators.required(control), Validators.pattern(pattern)],
  });

/** Stands in for a card kit's own form. */
@Component({
  selector: 'card-form',
  imports: [MatFormFieldModule, MatInput, ReactiveFormsModule],
  templateUrl: './card-form.html',
  styleUrl: './card-form.scss',
  host: { '(keydown.enter)': 'entered.emit()' },
})
export class CardForm {
  protected readonly fields = new FormGroup({
    number: field(/^ *(\d *){13,19}$/),
    expiry: field(/^(0[1-9]|1[0-2]) *\/? *\d\d$/),
    code: field(/^\d{3,4}$/),
  });

  /** Whether the card is complete. */
  readonly edited = outputFromObservable(this.fields.valueChanges.pipe(map(() => this.fields.valid)));

  /** For an entry that is no HTML form. */
  readonly entered = output();

  /**
   * Gives nothing until all three fields are valid; the code is checked but not handed out. The
   * expiry "04 / 27" becomes month 4 and year 2027: the pattern ensures two digits at either end,
   * whatever spaces or slash stand between.
   */
  card(): { number: string; month: number; year: number } | undefined {
    if (!this.fields.valid) return undefined;
    const { number, expiry } = this.fields.getRawValue();
    return {
      number: number.replaceAll(' ', ''),
      month: Number(expiry.slice(0, 2)),
      year: 2000 + Number(expiry.slice(-2)),
    };
  }

  showValidation(): void {
    this.fields.markAllAsTouched();
  }
}
