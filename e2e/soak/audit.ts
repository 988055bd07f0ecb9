/*
 * Compares the books, which hold what is stored, with the daybook, which holds what tills and
 * customers were told, and also the books with themselves. Each exported check is a generator that
 * yields one sentence for each difference, so a run without output has found none; cardDifferences
 * returns a list instead, which checkCards filters. The checks change nothing they are given and
 * need no order among themselves. Differences the daybook accounts for, such as overpaid or
 * contested sales, are passed over.
 */
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { METHODS } from '../customer/pay-links/fixtures';
import { STATUS } from '../counter/saved-transaction/fixtures';
import type { Balances, Books, Sale, Slot } from './books';
import type { Daybook } from './daybook';
import { chargeKey } from './till-window';

// Each check yields what is wrong, in words.

const POINTS_PER_DOLLAR: Partial<Record<string, number>> = { 'Loyalty points': -20, 'Member card': 1 };

/**
 * Rounds once, after adding up, so that 0.1 + 0.2 equals 0.3 in the strict comparisons below.
 */
const amountOf = (payments: { Amount: number }[]) => roundToCents(sumOf(payments, ({ Amount }) => Amount));

export function* checkSales(
  { sales }: Books,
  { shown, unfinishedVoids, overpaid, takenBack, contested }: Daybook,
): Generator<string> {
  // Counter transactions are left out because they bear the ticket of the sale they void. With
  // them, a properly voided sale would be reported as stored twice.
  const byTicket = Map.groupBy(
    // A sale gets its ticket on the pay page, so a parked one has none.
    sales.filter(({ isCounter, ticket }) => !isCounter && ticket),
    ({ ticket }) => ticket,
  );
  // Takes each sale as a till last showed it. A total of 20 with 5 due means that at least 15 must
  // be stored as paid. The amounts are compared without their sign, so the same rule serves for
  // returns.
  for (const { ticket, number, total, due } of shown) {
    // A parked sale that two cashiers have paid offline keeps the ticket of one. One that came back as saved showed none.
    const isMeant = (sale: Sale) =>
      sale.number === number && (ticket ? overpaid.has(number) : !sale.isCounter && sale.total * total >= 0);
    // The ticket decides, and the number is the fallback. Without a ticket the totals must not
    // differ in sign: a return shown at -12 does not match a sale of 12 with the same number, as
    // the product is -144.
    const sale = byTicket.get(ticket)?.at(0) ?? sales.find(isMeant);
    // What was given in exchange while offline has a number of its own.
    const isExchanged = [number, ...(sale?.number.split(', ') ?? [])].some((own) => takenBack.has(own));
    // The first case that fits decides, so one showing yields at most one sentence. A stored
    // number can be a list: with "7, 8", taking back 8 is enough to excuse a number other than the
    // one shown.
    if (!sale) yield `${ticket} was shown as ${number}, and is not stored`;
    else if (sale.number !== number && !isExchanged)
      yield `${ticket} was shown as ${number}, and is stored as ${sale.number}`;
    else if (isExchanged) {
      // An exchange may change the total, so only the debt is compared. Shown with 5 due, a stored
      // 15 of 20 passes and 10 of 20 is reported, unless the sale is contested.
      if (roundToCents(sale.total - sale.paid) > due && !contested.has(number))
        yield `${ticket} was shown with ${due} due, and ${sale.paid} of ${sale.total} are stored`;
    }
    // Any other edit only adds to a sale.
    else if (sale.statuses.includes(STATUS.EDITED) ? sale.total < total : sale.total !== total)
      yield `${ticket} was shown with a total of ${total}, and is stored with ${sale.total}`;
    else if (Math.abs(sale.paid) < Math.abs(roundToCents(total - due))) yield `${ticket} has lost a payment`;
  }
  for (const [ticket, { length }] of byTicket) {
    if (length > 1) yield `"${ticket}" is stored ${length} times`;
  }
  // Only sales above zero need a number of their own; a return may repeat that of another sale.
  const originals = sales.filter(({ total }) => total > 0);
  for (const [number, { length }] of Map.groupBy(originals, (sale) => sale.number)) {
    if (length > 1) yield `${length} sales have the number ${number}`;
  }
  for (const { ticket, number, total, paid, statuses } of sales) {
    const isContested = number.split(', ').some((own) => contested.has(own));
    // A later edit can leave a paid sale open again, so the last payment status must come after
    // the last edit. A missing status gives -1: paid and never edited is 0 > -1, while paid and
    // then edited is 0 > 1 and is not held to the exact sum.
    const isPaid = !isContested && statuses.lastIndexOf(STATUS.PAID) > statuses.lastIndexOf(STATUS.EDITED);
    // Payments of 25 on 20 are excused only when the daybook knows of the excess. Payments of 15
    // on 20 are wrong only if the sale counts as paid.
    if (Math.abs(paid) > Math.abs(total) ? !overpaid.has(number) : isPaid && paid !== total)
      yield `${ticket} has payments of ${paid} on a total of ${total}`;
  }
  for (const { ticket, number } of originals.filter(({ statuses }) => statuses.includes(STATUS.VOIDED))) {
    const { length } = sales.filter((sale) => sale.isCounter && sale.ticket === ticket);
    // A void that no till saw finished may have left no counter transaction. Two of them are wrong
    // in either case.
    const isAsTold = length === 0 && unfinishedVoids.has(number);
    if (length !== 1 && !isAsTold) yield `${ticket} is voided, with ${length} counter transactions`;
  }
}

export function* checkUnits({ sales }: Books): Generator<string> {
  for (const { number, lines } of sales) {
    for (const { Processes, Collections } of lines) {
      // Steps are added up per unit, as several may share the work: 60 and 40 percent are fine, 60
      // and 60 make 120 and are reported.
      for (const [unit, steps] of Map.groupBy(Processes, ({ Id }) => Id)) {
        const percent = sumOf(steps, (step) => step.PercentageProcessed);
        if (percent > 100) yield `unit ${unit} of ${number} is ${percent} percent done`;
      }
      // A set drops repeated ids, so it is smaller than the list as soon as one unit occurs twice.
      if (new Set(Collections.map(({ Id }) => Id)).size < Collections.length)
        yield `a unit of ${number} was collected twice`;
    }
  }
}

/** Stripe's payments carry no reference. A customer pays for an order or a booking in full, so there is one of each. */
const stripeReference = (transactionId: string) => `T-O: ${transactionId}`;

/** The charges without a payment, and the payments without a charge. One refund can undo several payments. */
export function cardDifferences(books: Books): { transactionId: string; number?: string; text: string }[] {
  // Charges and payments meet by processorRef. Stripe's charges are put under their own reference,
  // the counterpart of the one made up for payments that have none.
  const charges = books.charges.map((charge) =>
    charge.channel === 'stripe' ? { ...charge, processorRef: charge.reference } : charge,
  );
  // Keeps the payments that went through a card service, told by the method's name. The sale goes
  // along, because its id and number are needed for the result.
  const payments = books.sales.flatMap((sale) =>
    sale.payments
      .filter(({ method }) => method.endsWith(' terminal') || METHODS.includes(method))
      .map((payment) => ({ ...payment, ProcessorRef: payment.ProcessorRef ?? stripeReference(sale.id), sale })),
  );
  const byReference = Map.groupBy(payments, ({ ProcessorRef }) => ProcessorRef);
  // A reference is settled when its payments add up to the charge: a refund of -30 matches
  // payments of -10 and -20. A charge of 50 against payments of 20 and 20 is not, and puts the
  // charge and both payments on the list.
  const isSaved = new Set(
    charges
      .filter(({ processorRef, amount }) => amountOf(byReference.get(processorRef) ?? []) === amount)
      .map(({ processorRef }) => processorRef),
  );
  // The transactionId is of two kinds: a key built from reference and amount for a charge, the
  // sale's id for a payment. Whoever looks it up has to allow for both.
  return [
    ...charges
      .filter(({ processorRef }) => !isSaved.has(processorRef))
      .map(({ reference, amount }) => ({
        transactionId: chargeKey(reference, amount),
        text: `${amount} was charged, and is not saved`,
      })),
    ...payments
      .filter(({ ProcessorRef = '' }) => !isSaved.has(ProcessorRef))
      .map(({ sale, Amount }) => ({
        transactionId: sale.id,
        number: sale.number,
        text: `${Amount} is saved, and was not charged`,
      })),
  ];
}

export function* checkCards(books: Books, { unverified }: Daybook): Generator<string> {
  for (const { transactionId, number = '', text } of cardDifferences(books)) {
    // A till may have noted an unverified payment under either key or under the sale's number, so
    // any match excuses the difference.
    if (!unverified.has(transactionId) && !unverified.has(number)) yield `${transactionId}: ${text}`;
  }
}

/** The customers have what their own screens told them. */
export function* checkCustomers({ sales }: Books, { paidByLink, booked }: Daybook): Generator<string> {
  // These are ids of orders. One that is not stored at all is reported by its id, for want of a
  // number.
  for (const id of paidByLink) {
    const order = sales.find((sale) => sale.id === id);
    if (!order || order.paid < order.total) yield `${order?.number ?? id} was shown as paid, and is not`;
  }
  const bookings = sales.filter(({ mark, isCounter }) => mark && !isCounter);
  const byMark = Map.groupBy(bookings, ({ mark }) => mark);
  // Looks from the customers' side for bookings that were lost; the next line looks from the books
  // for those stored more than once.
  for (const mark of booked) if (!byMark.has(mark)) yield `${mark} was shown as booked, and is not stored`;
  for (const [mark, { length }] of byMark) if (length > 1) yield `${mark} is stored ${length} times`;
  for (const { mark, total, payments } of bookings) {
    // Counts only the methods a customer can pay with online. With 40 paid that way on a total of
    // 40, a payment by another method changes nothing here.
    const inAdvance = amountOf(payments.filter(({ method }) => METHODS.includes(method)));
    if (inAdvance !== total) yield `${mark} was booked with ${inAdvance} of ${total} paid in advance`;
  }
}

/** The staff see each other's calendar and may double up; a customer is only ever given what is free. */
export function* checkSlots({ sales }: Books): Generator<string> {
  // A voided sale gives its time back, so a later booking may use it.
  const holding = sales.filter(({ statuses }) => !statuses.includes(STATUS.VOIDED));
  // Each sale is compared with those before it in the list, so a pair is looked at once and the
  // later one gets the blame. This relies on the sales being in the order in which they were made.
  for (const [index, { mark, slots }] of holding.entries()) {
    // Sales without a mark are skipped here but still stand among the earlier ones: a customer may
    // not be given a time the staff had already taken.
    if (!mark) continue;
    for (const earlier of holding.slice(0, index)) {
      const isTwice = slots.some((slot) => earlier.slots.some((other) => isShared(slot, other)));
      if (isTwice) yield `${mark} was given a time that ${earlier.mark || earlier.ticket} had`;
    }
  }
}

function isShared(a: Slot, b: Slot): boolean {
  // The end does not belong to the slot: 9 to 10 and 10 to 11 can follow each other, while 9 to 10
  // and 9:30 to 10:30 collide.
  return a.kind === b.kind && a.staff === b.staff && a.from < b.to && b.from < a.to;
}

/** Who owes, or has paid from a balance, is known. */
export function* checkDebtors({ sales }: Books): Generator<string> {
  // An anonymous sale is fine as long as it is settled and touches no balance, for otherwise
  // nobody could be asked for the money or be given the points.
  for (const sale of sales.filter(({ customerId }) => !customerId)) {
    const { credit, points } = balancesMovedBy(sale);
    const isOwed = sale.statuses.includes(STATUS.ONACCOUNT) && sale.paid < sale.total;
    if (isOwed || credit || points) yield `${sale.ticket} has lost its customer`;
  }
}

/** A balance equals its ledger, and each sale's ledger rows equal its payments. None is below zero without a word. */
export function* checkBalances({ customers, sales }: Books, { overspent }: Daybook): Generator<string> {
  for (const { name, ContactId, InStoreCredits, TotalPoints, credit, points } of customers) {
    const creditOf = (rows: typeof credit) => roundToCents(sumOf(rows, ({ Amount }) => Amount));
    const pointsOf = (rows: typeof points) => sumOf(rows, ({ Points }) => Points);
    if (creditOf(credit) !== InStoreCredits) yield `${name} has ${InStoreCredits} in credit, not ${creditOf(credit)}`;
    // The lower of the two balances is enough to tell whether either is below zero.
    if (Math.min(InStoreCredits, TotalPoints) < 0 && !overspent.has(name))
      yield `${name} has spent more than there was, and no till has told of it`;
    if (pointsOf(points) !== TotalPoints) yield `${name} has ${TotalPoints} points, not ${pointsOf(points)}`;

    // The sums above can hide errors that cancel out, such as 5 too much on one sale and 5 too
    // little on another, so every sale is compared with its own ledger rows as well.
    for (const sale of sales.filter(({ customerId }) => customerId === ContactId)) {
      const isOwn = ({ TransactionId }: { TransactionId: string | null }) => TransactionId === sale.id;
      const moved = { credit: creditOf(credit.filter(isOwn)), points: pointsOf(points.filter(isOwn)) };
      const paid = balancesMovedBy(sale);
      if (moved.credit !== paid.credit || moved.points !== paid.points) {
        yield `${sale.ticket} moved ${JSON.stringify(moved)}, and its payments say ${JSON.stringify(paid)}`;
      }
    }
  }
}

/**
 * Paying 15 from store credit gives -15, and a refund of 12 to it gives +12. Loyalty points of
 * 2.50 cost 50 points; 12.75 by member card earns 12. Rounding comes before truncating, so that a
 * floating-point 22.999999 counts as 23. Each payment is truncated by itself: two of 0.60 earn
 * nothing, not 1.
 */
function balancesMovedBy({ payments }: Sale): { credit: number; points: number } {
  return {
    credit: -amountOf(payments.filter(({ method }) => method === 'Store credit')),
    points: sumOf(payments, ({ method, Amount }) =>
      Math.trunc(roundToCents((POINTS_PER_DOLLAR[method] ?? 0) * Amount)),
    ),
  };
}

/** What a register would show of each customer. */
export function* checkCopies({ customers }: Books, register: string, copies: Partial<Balances>[]): Generator<string> {
  for (const { name, ContactId, InStoreCredits, TotalPoints } of customers) {
    // A customer the register does not hold leaves the copy undefined, which equals no balance and
    // is therefore reported too.
    const copy = copies.find((contact) => contact.ContactId === ContactId);
    if (copy?.InStoreCredits === InStoreCredits && copy.TotalPoints === TotalPoints) continue;
    yield `${register} has ${name} at ${copy?.InStoreCredits} and ${copy?.TotalPoints} points, not ${InStoreCredits} and ${TotalPoints}`;
  }
}

/** Each closure equals its payments, and each payment is in one closure of its register. */
export function* checkClosures({ closures, sales }: Books, { corrected }: Daybook): Generator<string> {
  const payments = sales.flatMap((sale) => sale.payments);
  // Lets a listed payment that is gone from the books still count if its sale was corrected.
  const correctedIds = sales.filter(({ ticket }) => corrected.has(ticket)).map(({ id }) => id);
  for (const { name, recorded, listed } of closures) {
    // A payment can be counted before its cashier deletes it.
    const own = listed.flatMap(
      (row) => payments.find(({ Id }) => Id === row.Id) ?? (correctedIds.includes(row.TransactionId) ? row : []),
    );
    // A row that is neither stored nor excused was dropped above, so the lengths differ.
    if (own.length !== listed.length) yield `${name} lists payments that are not stored`;
    // Takes the methods from both sides. A sum recorded without payments is then noticed, and so
    // are payments for which nothing was recorded, which count as 0.
    const methodIds = [...own.map((row) => row.PaymentMethodId), ...recorded.map((row) => row.paymentMethodId)];
    for (const methodId of new Set(methodIds)) {
      const paid = amountOf(own.filter(({ PaymentMethodId }) => PaymentMethodId === methodId));
      const counted = Number(recorded.find(({ paymentMethodId }) => paymentMethodId === methodId)?.recorded ?? 0);
      if (counted !== paid) yield `${name} records ${counted} for payments of ${paid}`;
    }
  }
  for (const { Id, RegisterId } of payments) {
    const holders = closures.filter(({ listed }) => listed.some((row) => row.Id === Id));
    // None means a payment was never closed, and two that it was counted twice. Only with exactly
    // one is there a register to compare.
    if (holders.length !== 1) yield `payment ${Id} is in ${holders.length} closures`;
    else if (holders[0].registerId !== RegisterId) yield `payment ${Id} is in another register's closure`;
  }
}

/** What the cashiers have in hand is what the books say, give or take the payments of which no till has told the end. */
export function* checkDrawers({ drawers }: Books, { cash }: Daybook): Generator<string> {
  for (const { name, cash: booked } of drawers) {
    const own = cash.filter(({ register }) => register === name);
    const sure = amountOf(own.filter(({ isSure }) => isSure).map(({ amount }) => ({ Amount: amount })));
    const open = own.filter(({ isSure }) => !isSure).map(({ amount }) => amount);
    // Payments of unknown outcome widen the range instead of moving it. With 100 certain and +20
    // and -5 open, the drawer may hold between 95 and 120.
    const least = roundToCents(sure + sumOf(open, (amount) => Math.min(0, amount)));
    const most = roundToCents(sure + sumOf(open, (amount) => Math.max(0, amount)));
    if (booked < least || booked > most)
      yield `${name} has ${booked} in cash, and its cashiers have between ${least} and ${most} in hand`;
  }
}

/** The reports add up what is stored, each in its own way. */
export function* checkReports({ reports, sales }: Books): Generator<string> {
  const payments = sales.flatMap((sale) => sale.payments);
  // The amounts are added up here from the payments themselves, so that the report is measured
  // against the rows and not against another total.
  for (const [methodId, own] of Map.groupBy(payments, ({ PaymentMethodId }) => PaymentMethodId)) {
    const reported = sumOf(
      reports.payments.filter(({ PaymentMethodId }) => PaymentMethodId === methodId),
      ({ Total }) => Total,
    );
    if (roundToCents(reported) !== amountOf(own))
      yield `${own[0].method} has ${amountOf(own)}, and is reported with ${reported}`;
  }
  // A sale that has only been parked does not count yet; parked and then paid, it does. Edited
  // says nothing by itself, and a void takes the sale out whatever came before.
  const isCounted = ({ statuses }: Sale) =>
    !statuses.includes(STATUS.VOIDED) && statuses.some((code) => code !== STATUS.PARKED && code !== STATUS.EDITED);
  // Returns have negative totals and lower the sum: 32 sold and 16 taken back leave 16.
  const sold = roundToCents(sumOf(sales.filter(isCounted), ({ total }) => total));
  // Both reports must arrive at the same figure, though one goes by sale and the other by item.
  for (const name of ['sales', 'items'] as const) {
    const reported = roundToCents(sumOf(reports[name], ({ Total }) => Total));
    if (reported !== sold) yield `${sold} was sold, and the report of the ${name} says ${reported}`;
  }
}
