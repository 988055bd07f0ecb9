import { untracked } from '@angular/core';
import type { ModelServices } from '../../model-services';
import type { Transaction } from '../transaction';

/** Whose cart holds the sale, if it was rung up there and has never been saved: nobody else has a record of it. */
export function cartOwner(sale: Transaction, { stateProvider: state }: ModelServices): string | undefined {
  const isNew = !sale.Id && !sale.isExisting && !sale.TransactionStatuses.length;
  if (!isNew || !sale.TransactionDetails.length) return undefined;
  // The cart also composes bundles and templates.
  const isInCart = () => state.currentTransaction === sale && !state.currentBundleItem && !state.currentSubscriber;
  // While the counter is locked, it stays whose it was.
  return untracked(isInCart) ? (state.currentStoreUser?.UserId ?? sale.cartOf) : undefined;
}
