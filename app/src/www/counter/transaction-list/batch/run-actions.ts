import type { Transaction } from '@model/transaction/transaction';
import type { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { filter, firstValueFrom } from 'rxjs';

/** Starts a run of actions and waits for its end. Answers what `start` did: whether the transaction needs saving. */
export async function runToEnd(actions: ActionsProvider, sale: Transaction, start: () => boolean): Promise<boolean> {
  const ended = firstValueFrom(
    actions.allActionsProcessed.pipe(filter(({ TransactionId }) => TransactionId === sale.TransactionId)),
  );
  const hasChanged = start();
  await ended;
  return hasChanged;
}
