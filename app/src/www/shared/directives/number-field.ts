import { booleanAttribute, computed, Directive, inject, input, numberAttribute, type OnChanges } from '@angular/core';
import {
  type AbstractControl,
  type ControlValueAccessor,
  NG_VALIDATORS,
  NG_VALUE_ACCESSOR,
  type ValidationErrors,
  type Validator,
  Validators,
} from '@angular/forms';
import { detectDevice, nameOfDevice } from '@core/device/device-detector';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { currencyDecimals } from '@core/utilities/money';
import { roundTo } from '@core/utilities/numbers';
import { readingsOf, writeNumber } from '@core/utilities/typed-numbers';
import { ReplacedOnEntry } from './replaced-on-entry';

const EXPLANATION_MS = 8000;

const decimalsOf = (plain: string) => plain.split('.')[1]?.replace(/0+$/, '').length ?? 0;

/**
 * A field for a number, typed with either decimal mark and in the digits of any script. The store's culture settles what
 * it means, and the field shows that once it is left. The browser's own number field goes by the browser's language.
 */
@Directive({
  selector: 'input[numberField], input[moneyField]',
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: NumberField, multi: true },
    { provide: NG_VALIDATORS, useExisting: NumberField, multi: true },
  ],
  host: {
    role: 'spinbutton',
    autocomplete: 'off',
    '[attr.inputmode]': 'keyboard()',
    'data-codes': 'read',
    '(change)': 'showUnderstood()',
    '(keydown.arrowup)': 'stepBy(1, $event)',
    '(keydown.arrowdown)': 'stepBy(-1, $event)',
  },
})
export class NumberField extends ReplacedOnEntry implements ControlValueAccessor, OnChanges, Validator {
  /** Shows the cents too. */
  readonly moneyField = input(false, { transform: booleanAttribute });
  /** For numbers that are often negative. Other fields take none, unless one stands there already or `min` is below zero. */
  readonly signed = input(false, { transform: booleanAttribute });
  /** Gives the model a text such as "0412.50" in place of the number. */
  readonly asText = input(false, { transform: booleanAttribute });
  readonly min = input(NaN, { transform: numberAttribute });
  readonly max = input(NaN, { transform: numberAttribute });
  readonly step = input(1, { transform: (step: unknown) => numberAttribute(step, 1) });

  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  #changed: (value: number | string | null) => void = () => undefined;
  #validatorChanged: () => void = () => undefined;
  /** Until the next key. */
  #isPasted = false;
  /** A stored amount may be finer than the currency, and so may the one that replaces it. */
  #storedDecimals = 0;
  #isStoredNegative = false;
  protected touched: () => void = () => undefined;

  /** The numeric keyboard of an iPhone has no minus. */
  protected readonly keyboard = computed(() =>
    this.signed() && nameOfDevice(detectDevice()) === 'iPhone' ? 'text' : 'decimal',
  );

  ngOnChanges(): void {
    this.#validatorChanged();
  }

  writeValue(value: number | string | null | undefined): void {
    this.#storedDecimals = decimalsOf(String(value ?? ''));
    this.#isStoredNegative = Number(value) < 0;
    this.#show(value);
    this.offerAgain();
  }

  registerOnChange(changed: (value: number | string | null) => void): void {
    this.#changed = changed;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  registerOnValidatorChange(changed: () => void): void {
    this.#validatorChanged = changed;
  }

  setDisabledState(isDisabled: boolean): void {
    this.field.disabled = isDisabled;
  }

  validate(control: AbstractControl): ValidationErrors | null {
    if (this.field.value.trim() && this.#reading === undefined) return { numberField: true };
    return Validators.min(this.#least)(control) ?? Validators.max(this.max())(control);
  }

  protected override left(): void {
    super.left();
    this.touched();
    this.rewrite();
  }

  protected override typed(event: Event): void {
    super.typed(event);
    this.#isPasted = event instanceof InputEvent && /^insertFrom(Paste|Drop)/.test(event.inputType);
    this.#tellValue();
    this.#changed(this.#value);
  }

  /** Without groups while it is edited: they would soon stand in the wrong places. */
  protected override rewrite(): void {
    if (this.#reading !== undefined) this.#show(this.#value);
  }

  /** Enter shows what is wrong, too. */
  protected showUnderstood(): void {
    this.touched();
    const typed = this.field.value.trim();
    if (!typed || this.#reading !== undefined) return this.rewrite();
    const [choice, other] = this.#readings.map((reading) => this.#write(Number(reading)));
    const problem = other
      ? `Is "${typed}" ${choice} or ${other}? Please enter one of these.`
      : `"${typed}" ${choice ? 'has too many decimals for an amount' : 'is not a number'}.`;
    // Not every field stands in a form that would refuse it.
    this.#toasts.toastError(problem, 'OK', EXPLANATION_MS);
  }

  /** Not for money: an arrow that was meant for something else would change what is paid by a cent. */
  protected stepBy(direction: 1 | -1, event: Event): void {
    if (this.moneyField()) return;
    event.preventDefault();
    const next = roundTo(Number(this.#value) + direction * this.step(), 10);
    if (this.field.readOnly || next < this.#least || next > this.max()) return;
    this.#enter(this.#write(next));
    this.offer();
  }

  get #least(): number {
    const mayBeNegative = this.signed() || this.#isStoredNegative;
    return Number.isNaN(this.min()) && !mayBeNegative ? 0 : this.min();
  }

  /** Whoever listens for typing must hear of this too. */
  #enter(text: string): void {
    this.field.value = text;
    this.field.dispatchEvent(new Event('input', { bubbles: true }));
  }

  get #readings(): string[] {
    const typed = this.field.value;
    // A percentage may bring its sign; an amount of "10%" would be another one.
    const number = this.moneyField() ? typed : typed.replace(/\s*[%٪]\s*$/, '');
    return readingsOf(number, this.#state.Store, { isPasted: this.#isPasted });
  }

  /** The one that the field stands for, if it is clear and no finer than money. */
  get #reading(): string | undefined {
    const [reading, other] = this.#readings;
    if (reading === undefined || other !== undefined) return undefined;
    const mostDecimals = Math.max(currencyDecimals(this.#state.Store ?? {}), this.#storedDecimals);
    return this.moneyField() && decimalsOf(reading) > mostDecimals ? undefined : reading;
  }

  get #value(): number | string | null {
    const reading = this.#reading;
    if (reading === undefined) return this.asText() ? '' : null;
    return this.asText() ? reading : Number(reading);
  }

  #show(value: number | string | null | undefined): void {
    this.field.value = this.#write(value);
    this.#isPasted = false;
    this.#tellValue();
  }

  #write(value: number | string | null | undefined): string {
    const cents = this.moneyField();
    const groups = cents && this.field !== document.activeElement;
    return writeNumber(value, this.#state.Store?.Culture, { cents, groups });
  }

  #tellValue(): void {
    this.field.ariaValueNow = String(this.#value ?? '') || null;
  }
}
