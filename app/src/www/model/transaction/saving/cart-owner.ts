import { untracked } from '@angular/core';
import type { ModelServices } from '../../model-services';
import type { Transaction } from '../transaction';
import { goodsOf } from './essence';

/** Whose cart holds the sale, if what was rung up or paid there has never been saved: nobody else has a record of it. */
export function cartOwner(sale: Transaction, { stateProvider: state }: ModelServices): string | undefined {
  const isUnsaved = sale.unsavedPayments.length || (sale.isExisting ? isEdited(sale) : isNew(sale));
  if (!sale.TransactionDetails.length || !isUnsaved) return undefined;
  // The cart also composes bundles and templates.
  const isInCart = () => state.currentTransaction === sale && !state.currentBundleItem && !state.currentSubscriber;
  // While the counter is locked, it stays whose it was.
  return untracked(isInCart) ? (state.currentStoreUser?.UserId ?? sale.cartOf) : undefined;
}

function isNew(sale: Transaction): boolean {
  return !sale.Id && !sale.TransactionStatuses.length;
}

function isEdited(sale: Transaction): boolean {
  return !sale.knownGoods?.includes(goodsOf(sale));
}
