/*
 * Edits the break-ups of a payment method and the values inside each. Adding or deleting a
 * break-up builds a new array and stores it in both the method and the signal. Values are changed
 * in place within their break-up, which both sides share.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { NameValue } from '@core/utilities/name-value';
import { ModelFactory } from '@model/model-factory';
import type { Breakup } from '@model/payment-method/breakup';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { firstValueFrom } from 'rxjs';

/** The notes and coins that are counted when the register is closed. */
@Component({
  selector: 'breakups-tab',
  imports: [KIT],
  templateUrl: './breakups-tab.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
  styles: `
    .values {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(8rem, 1fr));
      gap: var(--space-3);
    }
    mat-form-field {
      min-inline-size: 0;
    }
  `,
  host: { class: 'stack' },
})
export class BreakupsTab {
  readonly method = input.required<PaymentMethod>();

  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  /**
   * Starts over from the method's own array whenever the input changes to another method.
   */
  protected readonly breakups = linkedSignal(() => this.method().BreakupArray);

  protected async addBreakup(): Promise<void> {
    const Name = await firstValueFrom(this.#entryForm.showDialog('New break-up', 'Name'));
    // A dialog that is dismissed or left without a name adds nothing.
    if (Name) this.#setBreakups([...this.breakups(), Object.assign(this.#factory.createBreakup(), { Name })]);
  }

  protected deleteBreakup(position: number): void {
    // Deleting position 1 of three break-ups gives a new array of the first and third. Splicing
    // the old array would keep its identity, and the signal would not see a change.
    this.#setBreakups(this.breakups().toSpliced(position, 1));
  }

  protected addBreakupValue(breakup: Breakup): void {
    breakup.Values.push(new NameValue({ NumberValue2: 0 }));
  }

  protected deleteBreakupValue(breakup: Breakup, position: number): void {
    breakup.Values.splice(position, 1);
  }

  /**
   * Both writes are needed: the method carries the array to the next save, and the signal carries
   * it to the view.
   */
  #setBreakups(breakups: Breakup[]): void {
    this.method().BreakupArray = breakups;
    this.breakups.set(breakups);
  }
}
