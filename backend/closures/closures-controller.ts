/*
 * Lets a till read a register's current period, close it, list past closures and undo one. Reading
 * gives the last closure with the payments still to be counted; the till sends back those it
 * counted, and their ids decide what the new closure takes.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { dayRange, dayRangeParams } from '../lists/day-range';
import { registers } from '../settings/settings-records';
import { dateTime, parseList } from '../storage/fields';
import { loadPayments } from '../transactions/payments';
import { wholeTransaction } from '../transactions/transactions';
import { deletedPayments } from './deleted-payments';
import { deleteClosure, lastClosure, openPayments, saveClosure } from './closures';

/** Coerced on its own, a missing date would pass for 1970. */
const requiredDateTime = z.preprocess((value) => value ?? undefined, dateTime);

/**
 * PaymentGroups and Payments arrive as JSON texts; fields not named here pass through the loose
 * object to saveClosure.
 */
const closure = z.looseObject({
  RegisterId: z.string(),
  OpeningDate: requiredDateTime,
  ClosureDate: requiredDateTime,
  PaymentGroups: z.string(),
  Payments: z.string(),
});

function requireRegister(context: StoreContext, registerId: string): void {
  // An unknown register gives undefined, which differs from the store's id, so it is refused just
  // like a register of another store.
  if (registers.find(context, registerId)?.['StoreId'] !== context.storeId)
    throw new Refusal('The store has no such register.');
}

export const closureRoutes = [
  route('GET RegisterClosures/:registerId', { params: { registerId: z.string() } }, (context, { registerId }) => {
    requireRegister(context, registerId);
    // Deleted payments follow the open ones with negated amounts, so a plain sum over the list
    // already has them taken off.
    return {
      registerClosure: lastClosure(context, registerId) ?? null,
      payments: [
        ...loadPayments(context, openPayments(context, registerId)).map(({ payment, transaction }) => ({
          Payment: payment,
          Transaction: wholeTransaction(context, transaction),
        })),
        ...deletedPayments(context, registerId).map(({ Transaction, ...Payment }) => ({ Payment, Transaction })),
      ],
    };
  }),

  route('POST RegisterClosures', { body: closure }, (context, { body }) => {
    requireRegister(context, body.RegisterId);
    const paymentIds = parseList(body.Payments, z.object({ Id: z.number() })).map(({ Id }) => Id);
    return saveClosure(context, body, paymentIds);
  }),

  route('GET RegisterClosures/GetReport', { params: dayRangeParams }, (context, days) =>
    context.db.bodies(
      'SELECT body FROM closures WHERE company_id = ? AND store_id = ? AND closed_at BETWEEN ? AND ? ORDER BY closed_at DESC',
      context.companyId,
      context.storeId,
      ...dayRange(context, days),
    ),
  ),

  route('DELETE RegisterClosures/:id', { params: { id: z.string() } }, (context, { id }) => {
    // An id that matches no closure of the store changes nothing and still answers true.
    deleteClosure(context, id);
    return true;
  }),
];
