import { untracked } from '@angular/core';
import { getUnique } from '@core/utilities/lists';
import type { ModelServices } from '../../model-services';
import type { Transaction } from '../transaction';
import { goodsOf } from './essence';

/**
 * Whose cart holds the sale, if what was rung up or paid there has never been saved: nobody else has a record of it. A
 * manager who corrects it does not take it away from the cashier.
 */
export function cartOwners(sale: Transaction, { stateProvider: state }: ModelServices): string[] | undefined {
  const holdsGoods = () => !!sale.TransactionDetails.length && (sale.isExisting ? isEdited(sale) : isNew(sale));
  if (!sale.unsavedPayments.length && !holdsGoods()) return undefined;
  // The cart also composes bundles and templates.
  const isInCart = () => state.currentTransaction === sale && !state.currentBundleItem && !state.currentSubscriber;
  if (!untracked(isInCart)) return undefined;
  const owners = withCurrentUser(sale, state);
  return owners.length ? owners : undefined;
}

/** Whoever works on a sale joins those who did before. */
export function withCurrentUser({ cartOf }: Transaction, { currentStoreUser: user }: ModelServices['stateProvider']) {
  // A copy that is as old as the last update names one user.
  return getUnique([cartOf ?? [], user?.UserId ?? []].flat());
}

function isNew(sale: Transaction): boolean {
  return !sale.Id && !sale.TransactionStatuses.length;
}

function isEdited(sale: Transaction): boolean {
  return !sale.knownGoods?.includes(goodsOf(sale));
}
