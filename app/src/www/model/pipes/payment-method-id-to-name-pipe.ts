import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';

/** Money whose method the store does not know, such as one of another store, is still money. */
export const UNKNOWN_METHOD = 'Unknown';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'paymentmethodidtoname' })
export class PaymentMethodIdToNamePipe implements PipeTransform {
  readonly #stateProvider = inject(StateProvider);

  transform(paymentMethodId: string | null | undefined): string {
    if (!paymentMethodId) return '';
    const methods = this.#stateProvider.Store?.PaymentMethods;
    return methods?.find((method) => method.PaymentMethodId === paymentMethodId)?.Name ?? UNKNOWN_METHOD;
  }
}
