import { effect, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { defer, retry, timer } from 'rxjs';

const AT_THE_LATEST_MS = 3000;
const TRY_AGAIN_MS = 2000;

export const loadPayPage = async () => (await import('./pay-page/transaction-step-two')).TransactionStepTwoComponent;
export const loadSummaryPage = async () => (await import('./summary/transact-review')).TransactReview;

const loadQueue = () => import('@www/payments/gate/late-sales');
/** What the cart loads when it is first needed. */
const loadLateParts = () =>
  Promise.all([
    import('@www/counter/sale/credit/credit-top-up'),
    import('@www/counter/saved-transaction/actions/event-actions'),
    import('@www/messaging/actions/actions-provider'),
  ]);

/**
 * Fetches the pay and summary pages, the late parts of the cart, and what sends queued sales, once the first line is painted,
 * or after a moment without one. A sale that was begun must be finished whatever happens to the line, so a fetch that fails is
 * repeated until it succeeds.
 */
export function fetchCheckoutAhead(): void {
  const state = inject(StateProvider);
  let isAsked = false;
  const fetchCode = () => {
    if (isAsked) return;
    isAsked = true;
    defer(() => Promise.all([loadPayPage(), loadSummaryPage(), loadQueue(), loadLateParts()]))
      .pipe(retry({ delay: () => timer(TRY_AGAIN_MS) }))
      .subscribe();
  };
  effect(() => {
    if (state.currentTransaction?.TransactionDetails.length) requestAnimationFrame(() => setTimeout(fetchCode));
  });
  setTimeout(fetchCode, AT_THE_LATEST_MS);
}
