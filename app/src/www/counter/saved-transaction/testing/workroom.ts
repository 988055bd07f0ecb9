/*
 * Prepares a signed-in session for tests of saved transactions and records what the user would
 * notice. A test opens the workroom first, makes a sale with `order`, acts on it through
 * `service`, and reads the saved result with `stored`. The small helpers beside it pick units and
 * turn statuses and streams into values that are easy to compare.
 */
import type { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { OrderRequest } from '@backend/testing/controls-types';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Capabilities } from '@model/access/capabilities';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { firstValueFrom, type Observable, of } from 'rxjs';
import { vi } from 'vitest';
import { SavedTransactions } from '../actions/saved-transactions';
import { type UnitSelection, unitSelection } from '../actions/work-recorder';
import { TransactionsListService } from '../transactions-list-service';

/**
 * Goes through the enum's reverse mapping, so that expectations show names instead of codes. A
 * status without a code is looked up as 0.
 */
export const statusesOf = ({ TransactionStatuses }: Transaction) =>
  TransactionStatuses.map(({ Status = 0 }) => TransactionStatusCode[Status as TransactionStatusCode]);

/**
 * Some actions complete without emitting, on which a bare `firstValueFrom` would reject. The text
 * keeps that case apart from null, which means a failure.
 */
export const outcome = <T>(stream: Observable<T>) => firstValueFrom(stream, { defaultValue: 'nothing' as const });

/** Units of the first line. */
export function units({ TransactionDetails: [line] }: Transaction, ...numbers: number[]): UnitSelection[] {
  return numbers.map((unit) => unitSelection(line, unit));
}

/** The owner at a counter of a two-store company. Toasts and fired triggers are recorded; questions are answered yes. */
export async function openWorkroom(...providers: Provider[]) {
  const toasts: string[] = [];
  const triggers: string[] = [];
  // Serves for plain and error toasts alike, so a test sees the text and the order but not the
  // kind.
  const toast = (text: string) => toasts.push(text);
  const actions = {
    // Calls `onDone` at once, since an action that waits for its triggers would otherwise never
    // finish.
    processAllRegisterTransactionActionsByTrigger(trigger: TriggerAction, _sale: unknown, onDone?: () => void) {
      triggers.push(TriggerAction[trigger]);
      onDone?.();
    },
  };
  // Has to precede the first `TestBed.inject`, because no providers can be added once something
  // has been created. The caller's providers stand last, so they win over the ones above for the
  // same token.
  const { backend, alert } = await signInTestSession({ stores: 2 }, [
    WIDGET_PROVIDERS,
    { provide: ToastProvider, useValue: { toast, toastError: toast } },
    { provide: ActionsProvider, useValue: actions },
    ...providers,
  ]);
  const state = TestBed.inject(StateProvider);
  const saved = TestBed.inject(SavedTransactions);
  state.currentViewSize = ViewSize.LG;

  return {
    backend,
    alert,
    state,
    toasts,
    triggers,
    service: TestBed.inject(TransactionsListService),
    questions: vi.spyOn(TestBed.inject(DialogProvider), 'showYesNo').mockReturnValue(of(true)),
    // Changes the current user's role in place: rights that are not given keep their value. With
    // no role at hand the call has no effect.
    setRole: (rights: Capabilities) => Object.assign(state.currentStoreUser?.Role ?? {}, rights),

    /** By default three shirts, unpaid. `changes` are written over the stored row. */
    order: async (request: Partial<OrderRequest> = {}, changes?: Record<string, unknown>) => {
      // Lines in `request` replace the three shirts altogether; they are not added to them.
      const row = await backend.addOrder({ lines: [{ item: 'Shirt', quantity: 3 }], ...request });
      // Must be finished before the record is read below, or the returned copy would lack the
      // changes.
      if (changes) await backend.patch('Transactions', String(row['TransactionId']), changes);
      return saved.copyOf(await backend.record('Transactions', String(row['TransactionId'])));
    },
    // Reads the backend again, so a test can tell what was saved from what an action changed only
    // in memory.
    stored: async ({ TransactionId }: Transaction) => saved.copyOf(await backend.record('Transactions', TransactionId)),
  };
}
