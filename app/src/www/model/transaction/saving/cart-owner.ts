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
  const isUnsaved = sale.unsavedPayments.length || (sale.isExisting ? isEdited(sale) : isNew(sale));
  if (!sale.TransactionDetails.length || !isUnsaved) return undefined;
  // The cart also composes bundles and templates.
  const isInCart = () => state.currentTransaction === sale && !state.currentBundleItem && !state.currentSubscriber;
  if (!untracked(isInCart)) return undefined;
  // A copy that is as old as the last update names one user.
  const owners = getUnique([sale.cartOf ?? [], state.currentStoreUser?.UserId ?? []].flat());
  return owners.length ? owners : undefined;
}

function isNew(sale: Transaction): boolean {
  return !sale.Id && !sale.TransactionStatuses.length;
}

function isEdited(sale: Transaction): boolean {
  return !sale.knownGoods?.includes(goodsOf(sale));
}
