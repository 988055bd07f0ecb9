import { Component, inject } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';

@Component({ selector: 'currency-symbol', template: '{{ symbol }}' })
export class CurrencySymbol {
  protected readonly symbol = inject(UtilitiesProvider).getCurrencySymbol();
}
