import { afterEveryRender, Directive, ElementRef, inject } from '@angular/core';

/** Shows an amount with its cents whenever it is not being typed in. The model keeps its plain number. */
@Directive({ selector: 'input[moneyField]', host: { '(blur)': 'showCents()' } })
export class MoneyField {
  readonly #field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  constructor() {
    afterEveryRender({ write: () => this.showCents() });
  }

  protected showCents(): void {
    const field = this.#field;
    const text = withCents(field.value);
    if (text !== field.value && field !== document.activeElement) field.value = text;
  }
}

/** Only adds zeros: a price of 0.125 must not look like another. */
export function withCents(amount: string): string {
  return /^-?\d*(\.\d)?$/.test(amount) && /\d/.test(amount) ? Number(amount).toFixed(2) : amount;
}
