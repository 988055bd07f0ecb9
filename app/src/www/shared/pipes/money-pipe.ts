import { inject, Pipe, type PipeTransform } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';

/** An amount in the store's currency. */
@Pipe({ name: 'money' })
export class MoneyPipe implements PipeTransform {
  readonly #utilities = inject(UtilitiesProvider);

  transform(amount: number | null | undefined): string {
    return this.#utilities.formatCurrency(amount, true);
  }
}
