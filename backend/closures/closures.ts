/*
 * Keeps a register's closures and the payments they have taken. A row in closed_payments ties a
 * payment id to its closure: a stored payment without one is open, and a negative id marks one
 * deleted after it was counted. saveClosure writes these rows, openPayments and deletedPayments
 * find what is still to be counted, and deleteClosure removes the rows or passes them on to the
 * closure that follows.
 */
import { randomUUID } from 'node:crypto';
import type { CompanyContext, StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { lastNumber, nextNumber } from '../storage/counters';
import { type Fields, withoutClientFields } from '../storage/fields';
import type { PaymentKey } from '../transactions/payments';
import { deletedPayments } from './deleted-payments';

interface Closure extends Fields {
  RegisterId: string;
  ClosureDate: string;
}

const TWINS = ['PaymentGroupsList', 'PaymentList', 'TotalRecorded', 'TotalActual', 'TotalDifference'];
const LAST_OF_REGISTER = 'FROM closures WHERE company_id = ? AND register_id = ? ORDER BY closed_at DESC LIMIT 1';

export function lastClosure({ db, companyId }: CompanyContext, registerId: string): Closure | undefined {
  return db.bodies<Closure>(`SELECT body ${LAST_OF_REGISTER}`, companyId, registerId)[0];
}

/** The register's payments that no closure has taken, oldest first. */
export function openPayments({ db, companyId }: CompanyContext, registerId: string) {
  // The last closure's open_from is a lower bound that spares the scan older ids. NOT EXISTS still
  // has to decide, since ids above the bound may be closed too.
  return db.all<PaymentKey & { paid_at: string }>(
    `SELECT id, transaction_id, paid_at FROM payments INDEXED BY payments_by_register
     WHERE company_id = ? AND register_id = ? AND id >= ? AND NOT EXISTS (
       SELECT 1 FROM closed_payments WHERE company_id = payments.company_id AND payment_id = payments.id
     ) ORDER BY paid_at, id`,
    companyId,
    registerId,
    db.number(`SELECT open_from ${LAST_OF_REGISTER}`, companyId, registerId),
  );
}

/** Stores a closure that takes the given payments. One with the same register and date is a repeat. */
export function saveClosure(context: StoreContext, sent: Closure, paymentIds: number[]): Closure {
  const { db, companyId, storeId } = context;
  const sameClosure = 'SELECT body FROM closures WHERE company_id = ? AND register_id = ? AND closed_at = ?';
  // This comes before the check for closed payments: a resent closure would otherwise be refused
  // because its first sending had closed them.
  const stored = db.bodies<Closure>(sameClosure, companyId, sent.RegisterId, sent.ClosureDate).at(0);
  if (stored) return stored;
  const isClosed = (id: number) =>
    db.exists('SELECT 1 FROM closed_payments WHERE company_id = ? AND payment_id = ?', companyId, id);
  if (paymentIds.some(isClosed)) throw new Refusal('This register has been closed on another device.');

  const RegisterClosureId = randomUUID();
  const open = new Set([
    ...openPayments(context, sent.RegisterId).map(({ id }) => id),
    ...deletedPayments(context, sent.RegisterId).map(({ Id }) => Id),
  ]);
  // Without the Set, a repeated id would be gone from `open` the second time and be noted as
  // deleted as well.
  for (const id of new Set(paymentIds)) {
    // What was deleted while the till was counted comes off the next closure.
    const payment_id = open.delete(id) ? id : -id;
    db.put('closed_payments', { company_id: companyId, payment_id, closure_id: RegisterClosureId });
  }
  // The lowest id left open, or one past the last payment number. With 7 and 9 open and 7 taken it
  // is 9; with both taken and 12 as the last number it is 13.
  const openFrom = [...open].reduce((least, id) => Math.min(least, id), lastNumber(context, 'Payments') + 1);

  const Id = nextNumber(context, 'RegisterClosures');
  // The service's own fields follow the sent ones, so values for them in the body are overridden.
  const closure = { ...withoutClientFields(sent, TWINS), RegisterClosureId, Id, StoreId: storeId, Revision: 1 };
  db.put('closures', {
    company_id: companyId,
    closure_id: RegisterClosureId,
    store_id: storeId,
    register_id: sent.RegisterId,
    closed_at: sent.ClosureDate,
    open_from: openFrom,
    body: JSON.stringify(closure),
  });
  return closure;
}

/** The last closure's payments are open again. An earlier one's stay closed, now with the closure that followed it. */
export function deleteClosure({ db, companyId, storeId }: StoreContext, closureId: string): void {
  const ofClosure = 'company_id = ? AND closure_id = ?';
  // With the store in the condition, another store's closure yields no row, and its payments stay
  // as they are.
  const closure = db.first<{ register_id: string; closed_at: string }>(
    `DELETE FROM closures WHERE ${ofClosure} AND store_id = ? RETURNING register_id, closed_at`,
    companyId,
    closureId,
    storeId,
  );
  if (!closure) return;

  const next = db.first<{ closure_id: string }>(
    'SELECT closure_id FROM closures WHERE company_id = ? AND register_id = ? AND closed_at > ? ORDER BY closed_at',
    companyId,
    closure.register_id,
    closure.closed_at,
  );
  // With closures A, B and C in a row, undoing B gives its rows to C, while undoing C deletes C's
  // rows.
  if (next)
    db.run(`UPDATE closed_payments SET closure_id = ? WHERE ${ofClosure}`, next.closure_id, companyId, closureId);
  else db.run(`DELETE FROM closed_payments WHERE ${ofClosure}`, companyId, closureId);
}
