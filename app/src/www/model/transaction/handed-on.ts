import type { CustomerDiscountUsage } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { plainDate } from '@core/utilities/stored-days';
import { isActive } from '../access/store-user';
import { isPerCustomer } from '../discounts/discount-refusals';
import { DiscountRules } from '../discounts/discount-rules';
import type { SurchargeDiscountLabel } from '../discounts/surcharge-discount-label';
import type { Store } from '../store/store';
import { keepAgreedPrices } from './agreed-prices';
import { startOver } from './copies';
import { customerGroupOf, leaveOwnGroup } from './linked-group';
import { carries, type Offer, setOffer, takeBack } from './offers';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';
import type { TransactionDetailTax } from './transaction-detail-tax';

/** What is known on the day on which an order goes on, or another one like it begins. */
export interface Today {
  store: Store | undefined;
  /** How often the customer has used what is limited. None when that could not be learnt. */
  usage?: CustomerDiscountUsage;
  /** What the customer always gets off. An offer that is over may have covered it. */
  usualOffer?: Omit<Offer, 'by'>;
}

type Rule = (order: Transaction, today: Today) => void;

const stays: Rule = () => undefined;

const SAME_ORDER = {
  taxes: stays,
  tracking: stays,
  history: stays,
  group: stays,
  offers: keepAgreedPrices,
  times: stays,
  staff: stays,
};
const NEW_ORDER = {
  /** Before the new history, which knows nothing of the customer's own taxes. */
  taxes: taxAsToday,
  tracking: trackAsToday,
  history: startNewHistory,
  group: takeGroupOfToday,
  offers: dropSpentOffers,
  times: dropPastTimes,
  staff: dropWhoHasLeft,
};

/** What an order takes along from an earlier one. Whatever has no rule here stays on every way. */
export const HANDED_ON = {
  Edit: SAME_ORDER,
  Pay: SAME_ORDER,
  Convert: SAME_ORDER,
  Continue: { ...SAME_ORDER, times: dropPastDueDate },
  Duplicate: NEW_ORDER,
  /** The day of its first order is chosen later, and its times move along then. */
  Schedule: { ...NEW_ORDER, offers: dropLimitedOffers, times: stays },
} satisfies Record<string, Record<keyof typeof NEW_ORDER, Rule>>;

export function handOn(order: Transaction, way: keyof typeof HANDED_ON, today: Today): Transaction {
  for (const rule of Object.values<Rule>(HANDED_ON[way])) rule(order, today);
  return order;
}

function startNewHistory(order: Transaction): void {
  Object.assign(startOver(order), {
    OutsourcedStoreId: null,
    Subscriber: null,
    SubscriberId: null,
    customerTerms: undefined,
  } satisfies Partial<Transaction>);
}

/** The customer may have joined another one since. */
export function takeGroupOfToday(order: Transaction): void {
  leaveOwnGroup(order);
  order.CustomerGroupContactId = customerGroupOf(order);
}

/** None that has expired stays, and one that depends on the customer's past only when that is known and allows it. */
function dropSpentOffers(order: Transaction, today: Today): void {
  const { usage } = today;
  const refuses = (label: SurchargeDiscountLabel, transactionDetail?: TransactionDetail) =>
    !!DiscountRules.evaluate(label, { transaction: order, transactionDetail, online: true, usage });
  dropOffers(
    order,
    today,
    (label, line) => hasExpired(label) || (dependsOnPast(label) && (!usage || refuses(label, line))),
  );
}

/** What a customer gets once, or until some day, they do not get every week. */
function dropLimitedOffers(order: Transaction, today: Today): void {
  dropOffers(
    order,
    today,
    ({ RulesObj: { Enabled, ExpiryDate, MaxUsesPerCustomer, NewCustomersOnly } }) =>
      Enabled && (!!ExpiryDate || (MaxUsesPerCustomer ?? 0) > 0 || NewCustomersOnly),
  );
}

function dropOffers(
  order: Transaction,
  { store, usualOffer }: Today,
  isOver: (label: SurchargeDiscountLabel, line?: TransactionDetail) => boolean,
): void {
  for (const holder of [order, ...order.TransactionDetails]) {
    const line = holder === order ? undefined : (holder as TransactionDetail);
    const over = labelsOn(holder, store).filter((label) => isOver(label, line));
    for (const { SurchargeDiscountLabelId } of over) takeBack(SurchargeDiscountLabelId, holder);
    if (over.length && usualOffer && !!usualOffer.isShare === (holder === order))
      setOffer(holder, 'customer', usualOffer);
  }
}

/** Whether somebody must ask how often the customer has used what is on the order. */
export function offersDependOnPast(order: Transaction, store: Store | undefined): boolean {
  return [order, ...order.TransactionDetails].some((holder) => labelsOn(holder, store).some(dependsOnPast));
}

/** Also one that a better offer has covered. */
function labelsOn(holder: Transaction | TransactionDetail, store: Store | undefined): SurchargeDiscountLabel[] {
  return store?.SurchargeDiscountLabels.filter((label) => carries(label.SurchargeDiscountLabelId, holder)) ?? [];
}

function hasExpired({ RulesObj: { Enabled, ExpiryDate } }: SurchargeDiscountLabel): boolean {
  return Enabled && !!ExpiryDate && ExpiryDate < plainDate(dayjs());
}

function dependsOnPast({ RulesObj: rules }: SurchargeDiscountLabel): boolean {
  return rules.Enabled && isPerCustomer(rules);
}

/** What is sold today is taxed as today, even at the price of the original. A tax that somebody took off stays off. */
function taxAsToday(order: Transaction, { store }: Today): void {
  for (const line of order.TransactionDetails) {
    const usual = line.usualTaxes ?? line.TransactionDetailTaxes;
    const hadAll = line.Item.ItemTaxes.every((id) => usual.some(({ TaxId }) => TaxId === id));
    const item = hadAll && store?.getItem(line.ItemId);
    if (item) item.taxAnew(line, order);
    else for (const tax of [...line.TransactionDetailTaxes, ...usual]) renewRate(tax, store);
  }
}

function renewRate(tax: Pick<TransactionDetailTax, 'TaxId' | 'Rate' | 'IsInclusive'>, store: Store | undefined): void {
  const { Rate, IsInclusive } = store?.Taxes.find(({ TaxId }) => TaxId === tax.TaxId) ?? tax;
  Object.assign(tax, { Rate, IsInclusive });
}

/** Since the earlier order, "Stock tracking" may have been ticked, or that of the work. */
function trackAsToday(order: Transaction, { store }: Today): void {
  for (const line of order.TransactionDetails) {
    const item = store?.getItem(line.ItemId) ?? line.Item;
    const { StockTracking, DueDateTimeTracking, ProgressTracking, CollectionTracking, TurnaroundTimeMinutes } = item;
    Object.assign(line, { ProgressTracking, CollectionTracking });
    Object.assign(line.Item, { StockTracking, DueDateTimeTracking, ProgressTracking, CollectionTracking });
    if (line.TurnaroundTimeMinutes) continue;
    Object.assign(line.Item, { TurnaroundTimeMinutes });
    line.followPrice();
  }
}

/** Nobody comes for what is booked for last week. The cart and the pay page ask for what is missing. */
function dropPastTimes(order: Transaction): void {
  order.DueDateTime = null;
  for (const booked of [order, ...order.TransactionDetails]) {
    if (isOver(booked.BookingDateTime)) booked.BookingDateTime = booked.BookingWith = null;
  }
  for (const field of ['PickupDateTime', 'DeliveryDateTime', 'ExpirationDateTime'] as const) {
    if (isOver(order[field])) order[field] = null;
  }
}

/** It was for the day on which the order was parked. What is only delivered is due then, and else the pay page offers a day. */
function dropPastDueDate(order: Transaction): void {
  if (!isOver(order.DueDateTime)) return;
  const { DeliveryDateTime: delivery, TransactionType: type } = order;
  order.DueDateTime = type === TransactionType.DropDelivery && delivery && !isOver(delivery) ? delivery : null;
}

function isOver(time: Dayjs | null | undefined): boolean {
  return !!time?.isBefore(dayjs());
}

/** Nobody comes for a shop that they have left. */
function dropWhoHasLeft(order: Transaction, { store }: Today): void {
  const hasLeft = (userId: string | null | undefined) =>
    !!userId && !store?.StoreUsers.some((user) => user.UserId === userId && isActive(user));
  for (const field of ['PickupBy', 'DeliveryBy'] as const) if (hasLeft(order[field])) order[field] = null;
  for (const booked of [order, ...order.TransactionDetails]) if (hasLeft(booked.BookingWith)) booked.BookingWith = null;
}
