/*
 * Replays past evenings at the first register, so that the store has a history of closures. For
 * each day it gathers the payments still open at closing time, totals them per payment method,
 * makes up a drawer count and saves the result with the ids it covers. One evening's closing time
 * becomes the next closure's opening time, so the days must run from oldest to newest.
 */
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import dayjs from 'dayjs';
import { z } from 'zod';
import { openPayments, saveClosure } from '../closures/closures';
import type { StoreContext } from '../frame/context';
import { paymentMethods, registers } from '../settings/settings-records';
import { parseList } from '../storage/fields';
import { loadPayments, type PaymentWithTransaction } from '../transactions/payments';
import { wholeTransaction } from '../transactions/transactions';
import type { Random } from './random';

const DAYS_CLOSED = 42;
const CLOSING_HOUR = 18;
const SMALLEST_COIN = 0.05;
/**
 * `by` is in dollars and is added to the counted cash: negative means too little in the drawer. An
 * undefined note leaves the closure without an explanation.
 */
const MISCOUNTS = [
  { by: -5, note: 'Short $5. Counted twice; probably wrong change.' },
  { by: -4.5, note: 'Milk for the tea room, receipt in the drawer.' },
  { by: -0.2, note: undefined },
  { by: 2, note: 'A customer left their change.' },
];

const registerMethod = z.object({ PaymentMethodId: z.string(), CashFloat: z.number() });
const denominations = z.object({ Name: z.string(), Values: z.array(z.string()) });

/** Closes the first register on each evening of the last weeks on which it took money. Today stays open. */
export function addClosures(context: StoreContext, random: Random, userIds: string[]): void {
  // The store needs at least one register by now, because its payment methods are read straight
  // away.
  const register = registers.list(context)[0];
  const today = dayjs(context.now).startOf('day');
  const methods = parseList(register['PaymentMethods'], registerMethod);
  let OpeningDate: string | undefined;

  for (let day = today.subtract(DAYS_CLOSED, 'day'); day.isBefore(today); day = day.add(1, 'day')) {
    const morning = day.toISOString();
    // Closing falls some minutes after 18:00. The comparisons with `paid_at` below are between
    // strings, which works because ISO times in UTC sort in order of time.
    const ClosureDate = day.hour(CLOSING_HOUR).minute(random.between(3, 25)).toISOString();
    // The first closure also takes the older history, without listing it.
    const taken = openPayments(context, register.RegisterId).filter(({ paid_at }) => paid_at <= ClosureDate);
    const payments = loadPayments(
      context,
      taken.filter(({ paid_at }) => paid_at >= morning),
    );
    // A day without takings keeps the old `OpeningDate`. After closures on Monday and Wednesday
    // only, Wednesday's opens at Monday's closing time.
    if (taken.length === 0) continue;

    const miscount = random.chance(0.25) ? random.pick(MISCOUNTS) : undefined;
    const closure = {
      RegisterId: register.RegisterId,
      OpeningDate: OpeningDate ?? morning,
      ClosureDate,
      ClosedByUserId: random.pick(userIds),
      ClosureNotes: miscount?.note,
      PaymentGroups: JSON.stringify(methods.map((method) => countedRow(context, method, payments, miscount?.by))),
      Payments: JSON.stringify(payments.map((entry) => listedPayment(context, entry))),
    };
    saveClosure(
      context,
      closure,
      taken.map(({ id }) => id),
    );
    OpeningDate = ClosureDate;
  }
}

function countedRow(
  context: StoreContext,
  { PaymentMethodId, CashFloat }: z.infer<typeof registerMethod>,
  payments: PaymentWithTransaction[],
  miscount = 0,
) {
  const recorded = roundToCents(
    sumOf(payments, ({ payment }) => (payment.PaymentMethodId === PaymentMethodId ? payment.Amount : 0)),
  );
  const row = { paymentMethodId: PaymentMethodId, recorded, cashFloat: CashFloat, actual: recorded };
  const breakup = paymentMethods.find(context, PaymentMethodId)?.['Breakup'];
  // A method without a `Breakup` is not counted by hand: its actual amount equals the recorded one
  // and the miscount is ignored.
  if (!breakup) return row;

  // Rounds to what coins can make up. A float of 200, takings of 63.37 and a miscount of -5 give
  // 258.37, which becomes 258.35.
  const inDrawer = Math.round((CashFloat + recorded + miscount) / SMALLEST_COIN) * SMALLEST_COIN;
  const breakups = JSON.stringify(countOut(inDrawer, parseList(breakup, denominations)));
  return { ...row, actual: inDrawer.toFixed(2), breakup, breakups };
}

/** Half of what is left goes into each denomination down to the dollar, so that the drawer holds change. */
function countOut(amount: number, groups: z.infer<typeof denominations>[]) {
  // Whole cents avoid fractions of floating point. `left` is shared by all groups, so groups and
  // values must come in descending order.
  let left = Math.round(amount * 100);
  return groups.map(({ Name, Values }) => ({
    Name,
    Values: Values.map((denomination) => {
      const cents = Math.round(Number(denomination) * 100);
      // With 7.35 left, the dollar takes floor(3.675) = 3 coins and leaves 4.35. Below a dollar
      // nothing is halved, so 50 cents then takes 8 and leaves 0.35.
      const count = Math.floor((cents >= 100 ? left / 2 : left) / cents);
      left -= count * cents;
      return { Name: denomination, NumberValue: count, NumberValue2: Number(denomination) };
    }),
  }));
}

function listedPayment(context: StoreContext, { payment, transaction }: PaymentWithTransaction) {
  const whole = wholeTransaction(context, transaction);
  // Works on copies of the lines, so the transaction that was read keeps its `Item` and
  // `Category`.
  const TransactionDetails = whole.TransactionDetails.map((line) => ({ ...line, Item: null, Category: null }));
  return { ...payment, Transaction: { ...whole, TransactionDetails } };
}
