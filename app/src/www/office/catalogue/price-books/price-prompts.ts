/*
 * Asks for a single price or duration in the entry form dialog and returns it as a number. The
 * kind of prompt selects the texts and the pattern, and also how the offered value is rounded.
 */
import { inject, Injectable } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { firstValueFrom } from 'rxjs';

const AMOUNT = { pattern: Utilities.currencyOnlyRegX, error: 'Enter valid amount' };
/**
 * The pattern also accepts an empty text, which `ask` treats as no answer.
 */
const MINUTES = { pattern: '^[0-9]*$', error: 'Enter whole minutes' };
/**
 * The keys are the prompts that `ask` accepts, so adding one here widens its parameter type too.
 */
const PROMPTS = {
  add: { title: 'Add to price book', label: 'Price', ok: 'Add', ...AMOUNT },
  price: { title: 'Edit price ', label: 'new price', ok: 'Save', ...AMOUNT },
  duration: { title: 'Edit duration', label: 'Duration (minutes)', ok: 'Save', ...MINUTES },
};

/** Asks for the numbers of a price book's entry. */
@Injectable({ providedIn: 'root' })
export class PricePrompts {
  readonly #entryForm = inject(EntryFormDialogProvider);

  async ask(prompt: keyof typeof PROMPTS, value: number): Promise<number | undefined> {
    const { title, label, pattern, error, ok } = PROMPTS[prompt];
    // A price raised by a percentage can have more decimals than the pattern accepts.
    const offered = prompt === 'duration' ? String(Utilities.roundTo(value, 2)) : Utilities.roundCurrency(value);
    const text = await firstValueFrom(
      this.#entryForm.showDialog(title, label, 'number', pattern, error, offered, ok, 'Cancel'),
    );
    // The text `0` is not empty and gives the number 0. Callers therefore have to compare with
    // undefined.
    return text ? Number(text) : undefined;
  }
}
