import type { StateProvider } from '@core/state/state-provider';
import type { EditAction } from '@core/state/state-records';
import { claim, release, wasHeldHere } from '@core/storage/window-claims';
import { isActive } from '@model/access/store-user';
import { fillAll } from '@model/entity';
import type { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';

/**
 * A sale that was left, because its window died or its dialog was closed: first any that must be finished, then what the
 * user had in the cart; of these this window's own, then the latest. One that another window is working on stays there,
 * or it could be paid twice.
 */
export async function takeUnfinishedSale(
  factory: ModelFactory,
  state: StateProvider,
): Promise<Transaction | undefined> {
  for (const { TransactionId } of await unfinishedSales(factory, state)) {
    if (!(await claim(TransactionId))) continue;
    // The other window may have saved it in the meantime.
    const sale = (await unfinishedSales(factory, state)).find((left) => left.TransactionId === TransactionId);
    if (sale) return sale;
    release(TransactionId);
  }
  return undefined;
}

const REASONS: Partial<Record<TransactionStatusCode, EditAction>> = {
  [TransactionStatusCode.CONVERTED]: 'Convert',
  [TransactionStatusCode.EDITED]: 'Edit',
};

/** Why a saved order came into the cart, as the last status that was added says: those before may wait to be sent. */
export function openedFor({ TransactionStatuses: statuses }: Transaction): EditAction {
  const reasons = statuses.flatMap(({ Id, Status }) => (!Id && Status !== undefined && REASONS[Status]) || []);
  return reasons.at(-1) ?? 'Continue';
}

async function unfinishedSales(factory: ModelFactory, state: StateProvider): Promise<Transaction[]> {
  const userId = state.currentStoreUser?.UserId ?? '';
  const staff = (state.Store?.StoreUsers ?? []).filter(isActive);
  const isOwn = ({ cartOf }: Transaction) => {
    // A copy that is as old as the last update names one user.
    const owners = [cartOf ?? []].flat();
    // What somebody has left who cannot come back falls to whoever is next: money may have been taken for it.
    const isOrphan = owners.length > 0 && !staff.some(({ UserId }) => owners.includes(UserId));
    return isOrphan || owners.includes(userId);
  };
  const urgency = (sale: Transaction) => 2 * Number(sale.mustBeFinished) + Number(wasHeldHere(sale.TransactionId));
  return fillAll(factory.createTransaction, await factory.createTransaction().load())
    .filter((sale) => sale.mustBeFinished || isOwn(sale))
    .sort((a, b) => urgency(b) - urgency(a) || b.LastPersisted.diff(a.LastPersisted));
}
