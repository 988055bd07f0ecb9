import type { DialogProvider } from '@core/dialogs/dialog-provider';
import { roundToCents } from '@model/transaction/line-amounts';
import { exceedsCap } from '@www/payments/gate/payment-verdict';
import type { PaymentChoice } from '@www/payments/method-selector/payment-method-selector';
import { firstValueFrom } from 'rxjs';

/** Nothing when no method was chosen. */
export async function askPayment(dialogs: DialogProvider, totalDue: number): Promise<PaymentChoice | undefined> {
  const { PaymentMethodSelector } = await import('@www/payments/method-selector/payment-method-selector');
  const dialog = dialogs.openFullScreenNarrowVarHeight<InstanceType<typeof PaymentMethodSelector>, PaymentChoice>(
    PaymentMethodSelector,
  );
  dialog.componentInstance.totalDue.set(totalDue);
  const choice = await firstValueFrom(dialog.afterClosed());
  return choice?.paymentMethod ? choice : undefined;
}

/** What to hand back. A card is charged only what is due, whatever was typed as received. */
export function changeOf({ paymentMethod, amountReceived }: PaymentChoice, totalDue: number): number {
  return exceedsCap(paymentMethod, amountReceived, totalDue) ? 0 : roundToCents(amountReceived - totalDue);
}
