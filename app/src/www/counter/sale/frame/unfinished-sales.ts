import { claim, release } from '@core/storage/window-claims';
import { fillAll } from '@model/entity';
import type { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';

/**
 * The latest sale that must be finished and was left: its window died, or its dialog was closed. One that another
 * window is working on stays there, or the rest of it could be paid twice.
 */
export async function takeUnfinishedSale(factory: ModelFactory): Promise<Transaction | undefined> {
  for (const { TransactionId } of await unfinishedSales(factory)) {
    if (!(await claim(TransactionId))) continue;
    // The other window may have saved it in the meantime.
    const sale = (await unfinishedSales(factory)).find((left) => left.TransactionId === TransactionId);
    if (sale) return sale;
    release(TransactionId);
  }
  return undefined;
}

async function unfinishedSales(factory: ModelFactory): Promise<Transaction[]> {
  return fillAll(factory.createTransaction, await factory.createTransaction().load())
    .filter((sale) => sale.mustBeFinished)
    .sort((a, b) => b.LastPersisted.diff(a.LastPersisted));
}
