import { inject, Injector } from '@angular/core';
import { TableSync } from '@core/storage/table-sync';
import { filter } from 'rxjs';
import type { LateSales } from './late-sales';

const TRANSACTIONS = 'Transactions';

/**
 * Gives queued sales to `LateSales`, for as long as the application runs. Its code is fetched with the pay page, or for a
 * sale that is still queued at the start: the PIN pad must not wait for it.
 */
export function watchLateSales(): void {
  const injector = inject(Injector);
  const { rebasers, pushes } = inject(TableSync);
  let sales: LateSales | undefined;
  rebasers.set(TRANSACTIONS, async (queued) => {
    sales ??= injector.get((await import('./late-sales')).LateSales);
    return sales.rebase(queued);
  });
  // What is pushed has been rebased.
  pushes.pipe(filter(({ controller }) => controller === TRANSACTIONS)).subscribe((push) => sales?.tell(push));
}
