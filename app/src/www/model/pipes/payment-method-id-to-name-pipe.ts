import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'paymentmethodidtoname' })
export class PaymentMethodIdToNamePipe implements PipeTransform {
  readonly #stateProvider = inject(StateProvider);

  transform(paymentMethodId: string | null | undefined): string {
    const methods = this.#stateProvider.Store?.PaymentMethods;
    return methods?.find((method) => method.PaymentMethodId === paymentMethodId)?.Name ?? '';
  }
}
