import { untracked } from '@angular/core';
import { getUnique } from '@core/utilities/lists';
import { omit } from '../../json-twins';
import type { ModelServices } from '../../model-services';
import { isBeingPlaced } from '../debts';
import type { Transaction } from '../transaction';
import { goodsOf, readGoods } from './essence';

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

/** Whoever has opened a parked sale, or a pickup to convert it, and nothing more, has nothing to lose. */
export function isOnlyOpened(sale: Transaction): boolean {
  if (!isBeingPlaced(sale) || sale.unsavedPayments.length) return false;
  const goods = apartFromType(goodsOf(sale));
  return !!sale.knownGoods?.some((known) => apartFromType(known) === goods);
}

/** The due date follows from the type, and one that is over goes when a parked sale is opened. */
function apartFromType(goods: string): string {
  const { fields, others } = readGoods(goods);
  return JSON.stringify([omit(fields, ['TransactionType', 'DueDateTime']), others]);
}

function isNew(sale: Transaction): boolean {
  return !sale.Id && !sale.TransactionStatuses.length;
}

function isEdited(sale: Transaction): boolean {
  return !sale.knownGoods?.includes(goodsOf(sale));
}
