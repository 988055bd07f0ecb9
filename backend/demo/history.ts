import dayjs from 'dayjs';
import type { StoreContext } from '../frame/context';
import type { OrderRequest, OrderState } from '../testing/controls-types';
import { openCounter } from './counter';
import { placeOrder } from './place-order';
import type { Random } from './random';

type Lines = OrderRequest['lines'];

const ORDERS_PER_DAY = 6;
/** Work in steps takes three times the rows, so only the recent orders have it. */
const LABELLED_ORDERS = 300;
const [LEAST_DAYS, MOST_DAYS] = [7, 3 * 365];

/** What people bring in; the everyday ones are listed more often. */
const BASKETS: ((random: Random) => Lines)[] = [
  (random) => [{ item: 'Shirt', quantity: random.between(2, 6) }],
  (random) => [
    { item: 'Shirt', quantity: random.between(1, 5), notes: 'Light starch' },
    { item: 'Trousers', quantity: random.between(1, 2) },
  ],
  () => [{ item: 'Suit 2 piece Dry clean' }, { item: 'Shirt', quantity: 2 }, { item: 'Tie' }],
  () => [{ item: 'Suit 3 piece Dry clean' }],
  (random) => [{ item: random.pick(['Dress Silk', 'Dress Cotton']), addOns: ['Hand finish'] }, { item: 'Blouse' }],
  () => [{ item: 'Jacket', addOns: ['Stain removal'] }, { item: 'Skirt' }],
  () => [{ item: 'Coat', addOns: ['Waterproofing'] }, { item: 'Scarf' }, { item: 'Jumper', quantity: 2 }],
  (random) => [{ item: 'Wash and fold', amount: random.between(6, 19) / 2 }],
  (random) => [{ item: random.pick(['Doona Queen', 'Doona King', 'Blanket']) }, { item: 'Pillow', quantity: 2 }],
  (random) => [{ item: 'Hem trousers', quantity: random.between(1, 2), notes: 'Pinned, 3 cm' }],
  (random) => [
    { item: random.pick(['Take in waist', 'Shorten sleeves', 'Hem dress', 'Mend seam']) },
    { item: 'Trousers' },
  ],
  (random) => [{ item: random.pick(['Evening gown', 'Dinner suit']) }],
];

/** The latest orders are one of each, so that even a short history shows every state. */
const LATEST: OrderState[] = [
  'parked',
  'unpaid',
  'paid',
  'quote',
  'partPaid',
  'inProgress',
  'voided',
  'ready',
  'collected',
];

function stateAfter(days: number, random: Random): OrderState {
  if (days < 2) return random.pick(['unpaid', 'paid', 'paid', 'partPaid', 'inProgress']);
  if (days < 4) return random.pick(['inProgress', 'ready', 'ready', 'collected']);
  if (random.chance(0.02)) return 'voided';
  return days < 14 && random.chance(0.15) ? 'ready' : 'collected';
}

/** Takes `count` orders in the store over the past days, oldest first, so that their numbers rise with time. */
export function addHistory(
  context: StoreContext,
  random: Random,
  history: { count: number; customerIds: string[]; userIds: string[] },
): void {
  const { count, customerIds, userIds } = history;
  const counter = openCounter(context);
  const days = Math.min(Math.max(count / ORDERS_PER_DAY, LEAST_DAYS), MOST_DAYS);

  for (let left = count - 1; left >= 0; left--) {
    const age = (days * (left + random.fraction())) / count;
    const state = LATEST[left] ?? stateAfter(age, random);
    const lines = random.pick(BASKETS)(random);
    // Only recent orders sell goods, or a long history would run the shelves empty.
    if (left < 100 && random.chance(0.15))
      lines.push({ item: random.pick(['Lint roller', 'Garment bag', 'Cedar hanger']) });

    placeOrder({ ...context, userId: random.pick(userIds) }, counter, {
      lines,
      state,
      customerId: random.pick(customerIds),
      at: openingTimeAgo(context.now, age),
      labelsWork: left < LABELLED_ORDERS,
      payOnCollection: random.chance(0.35),
      paidBy: random.pick(['Card', 'Card', 'Card', 'Cash', 'Cash', 'Member card']),
      discount: random.chance(0.1) ? random.pick(['Seniors 10%', 'Express 20%']) : undefined,
    });
  }
}

const [OPENS, HOURS_OPEN] = [8, 10];

/** Counts back `days` on a clock that only runs while the shop is open. */
function openingTimeAgo(now: string, days: number): string {
  const opening = dayjs(now).startOf('day').hour(OPENS);
  const partOfToday = Math.min(Math.max(dayjs(now).diff(opening, 'hours', true) / HOURS_OPEN, 0), 1);
  const moment = partOfToday - days;
  const day = Math.floor(moment);
  return opening
    .add(day, 'days')
    .add(Math.floor((moment - day) * HOURS_OPEN * 60), 'minutes')
    .toISOString();
}
