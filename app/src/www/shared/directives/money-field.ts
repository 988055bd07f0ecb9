import { afterEveryRender, Directive, ElementRef, inject } from '@angular/core';

/** Shows an amount with its cents whenever it is not being typed in. The model keeps its plain number. */
@Directive({ selector: 'input[moneyField]', host: { '(blur)': 'showCents()' } })
export class MoneyField {
  readonly #field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  constructor() {
    afterEveryRender({ write: () => this.showCents() });
  }

  /** Only adds zeros: a price of 0.125 must not look like another. */
  protected showCents(): void {
    const field = this.#field;
    const lacksCents = /^-?\d*(\.\d)?$/.test(field.value) && /\d/.test(field.value);
    if (lacksCents && field !== document.activeElement) field.value = Number(field.value).toFixed(2);
  }
}
