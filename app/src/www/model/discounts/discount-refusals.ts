import type { CustomerDiscountUsage } from '@core/state/state-records';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { plainDate } from '@core/utilities/stored-days';
import { Utilities } from '@core/utilities/utilities';
import type { DiscountRules } from './discount-rules';

interface RuledLine {
  PriceXQuantityXAmount?: number;
  Item?: { CategoryId?: string | null } | null;
}

interface RuledSale {
  Id?: number;
  TransactionDetails?: readonly RuledLine[];
  CustomerId?: string | null;
  TransactionDateTime?: Dayjs;
  wasMadeAt?: string;
}

export interface DiscountRuleContext {
  transaction?: RuledSale | null;
  /** The line that the label is meant for; none when it is meant for the whole sale. */
  transactionDetail?: RuledLine | null;
  /** The label is on it already, so what cannot be looked up now, or counts this very sale, does not speak against it. */
  isGiven?: boolean;
  /** Whether the order in hand has used that label for this customer before. It counts as their use, and allows no second one. */
  isOwnUse?: (labelId: string) => boolean;
  online?: boolean;
  usage?: CustomerDiscountUsage | null;
  categoryName?: (categoryId: string) => string | undefined;
  formatAmount?: (amount: number) => string;
}

/** The reason of the first rule that refuses. */
export function refusalOf(rules: DiscountRules, context: DiscountRuleContext, labelId = ''): string | null {
  return (
    expired(rules, context) ??
    belowMinimum(rules, context) ??
    outsideCategories(rules, context) ??
    beyondCustomerLimits(rules, context, labelId)
  );
}

function expired({ ExpiryDate }: DiscountRules, { transaction, isGiven }: DiscountRuleContext): string | null {
  // It was valid on the day of the sale, which may be edited on a later one.
  if (isGiven && transaction?.Id) return null;
  if (!ExpiryDate || plainDate(dayjs()) <= ExpiryDate) return null;
  return `Expired on ${dayjs(ExpiryDate).format('L')}.`;
}

function belowMinimum({ MinTransactionTotal: minimum }: DiscountRules, context: DiscountRuleContext): string | null {
  const { transaction, formatAmount = String } = context;
  const sum = (transaction?.TransactionDetails ?? []).reduce((sum, line) => sum + (line.PriceXQuantityXAmount ?? 0), 0);
  // In cents, or a sale of exactly the minimum could fall short by a rounding error.
  const total = Utilities.roundTo(sum, 2);
  if (!minimum || total >= minimum) return null;
  return `Requires a minimum transaction total of ${formatAmount(minimum)} (currently ${formatAmount(total)}).`;
}

function outsideCategories({ CategoryIds }: DiscountRules, context: DiscountRuleContext): string | null {
  if (!CategoryIds?.length) return null;
  const isListed = (line: RuledLine) => CategoryIds.includes(line.Item?.CategoryId ?? '');
  const names = CategoryIds.map((id) => context.categoryName?.(id))
    .filter(Boolean)
    .join(', ');

  if (context.transactionDetail) return isListed(context.transactionDetail) ? null : `Only for items in: ${names}.`;
  const lines = context.transaction?.TransactionDetails ?? [];
  return lines.length > 0 && lines.every(isListed) ? null : `Every item in the transaction must be in: ${names}.`;
}

/** Who may have it, or how often, depends on the customer's past. */
export function isPerCustomer(rules: DiscountRules): boolean {
  return rules.NewCustomersOnly || (rules.MaxUsesPerCustomer ?? 0) > 0 || (rules.MinDaysSinceFirstVisit ?? 0) > 0;
}

function beyondCustomerLimits(rules: DiscountRules, context: DiscountRuleContext, labelId: string): string | null {
  if (!isPerCustomer(rules)) return null;

  const { transaction, isGiven, isOwnUse, online, usage } = context;
  if (!transaction?.CustomerId) return 'This discount is limited per customer - select a customer first.';
  if (isOwnUse?.(labelId)) return null;
  if (isGiven && (transaction.Id || !online || usage?.contactId !== transaction.CustomerId)) return null;
  if (!online) return 'This discount is limited per customer - an internet connection is needed to verify usage.';
  if (usage?.contactId !== transaction.CustomerId) return 'Limited discount - verifying usage, try again in a moment.';
  const uses = usage.counts?.[labelId] ?? 0;
  // Who has had it elsewhere meanwhile is no longer new, though this order is the older one.
  const past = !uses && isFirstSale(transaction, usage) ? { ...usage, firstTransactionDate: null } : usage;
  if (rules.NewCustomersOnly && past.firstTransactionDate) {
    return 'Only for new customers - this customer has previous transactions.';
  }
  return usedUp(uses, rules.MaxUsesPerCustomer ?? 0) ?? tooEarly(past, rules);
}

/** No order is earlier than itself, although it is stored already. */
function isFirstSale(sale: RuledSale, { firstTransactionDate }: CustomerDiscountUsage): boolean {
  const madeAt = sale.wasMadeAt ?? sale.TransactionDateTime;
  return !!sale.Id && !!firstTransactionDate && dayjs(firstTransactionDate).isSame(madeAt, 'second');
}

function usedUp(uses: number, maximum: number): string | null {
  if (maximum <= 0 || uses < maximum) return null;
  return maximum === 1
    ? 'Already used by this customer (one-time discount).'
    : `Already used ${uses} of ${maximum} allowed times by this customer.`;
}

function tooEarly(usage: CustomerDiscountUsage, rules: DiscountRules): string | null {
  const days = rules.MinDaysSinceFirstVisit ?? 0;
  if (days <= 0) return null;
  const [since, event] =
    rules.FirstVisitReference === 'FirstTransaction'
      ? [usage.firstTransactionDate, 'first served']
      : [usage.customerSince, 'added'];
  if (!since) return `Available ${days} days after the first transaction - this customer has none yet.`;
  if (dayjs().diff(since, 'day') >= days) return null;
  return `Available from ${dayjs(since).add(days, 'day').format('L')} (${days} days after the customer was ${event}).`;
}
