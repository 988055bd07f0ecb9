import { claim, release } from '@core/storage/window-claims';
import { fillAll } from '@model/entity';
import type { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';

/**
 * The latest sale that was left, because its window died or its dialog was closed: first any that must be finished, then
 * what the user had in the cart. One that another window is working on stays there, or it could be paid twice.
 */
export async function takeUnfinishedSale(factory: ModelFactory, userId = ''): Promise<Transaction | undefined> {
  for (const { TransactionId } of await unfinishedSales(factory, userId)) {
    if (!(await claim(TransactionId))) continue;
    // The other window may have saved it in the meantime.
    const sale = (await unfinishedSales(factory, userId)).find((left) => left.TransactionId === TransactionId);
    if (sale) return sale;
    release(TransactionId);
  }
  return undefined;
}

async function unfinishedSales(factory: ModelFactory, userId: string): Promise<Transaction[]> {
  return fillAll(factory.createTransaction, await factory.createTransaction().load())
    .filter((sale) => sale.mustBeFinished || sale.cartOf === userId)
    .sort((a, b) => Number(b.mustBeFinished) - Number(a.mustBeFinished) || b.LastPersisted.diff(a.LastPersisted));
}
