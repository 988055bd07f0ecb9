/*
 * Describes each kind of discount rule by how to recognize it in the stored rules and which fields
 * to change when its row is added or removed. syncAddedRules() turns stored rules into rows, and
 * availableRules() tells which kinds may still be added beside them.
 */
import { dayjs } from '@core/utilities/dates';
import { plainDate } from '@core/utilities/stored-days';
import type { DiscountRules } from '@model/discounts/discount-rules';

type KindName = 'autoApply' | 'expires' | 'minTotal' | 'categories' | 'newCustomers' | 'maxUses' | 'firstVisit';

export interface RuleKind {
  name: KindName;
  label: string;
  /**
   * Stated on both kinds of a pair, because availableRules() looks only at the candidate's side.
   */
  conflictsWith?: KindName;
  ruleHasValue(rules: DiscountRules): boolean;
  /**
   * Returns just the fields to change, leaving it to the caller to apply them.
   */
  onAdding(rules: DiscountRules): Partial<DiscountRules>;
  onRemoving(): Partial<DiscountRules>;
}

/** In the order of the menu and of the editor's rows. */
export const DiscountRuleKinds: readonly RuleKind[] = [
  {
    name: 'autoApply',
    label: 'Auto apply at Pay',
    ruleHasValue: (rules) => rules.AutoApply,
    onAdding: () => ({ AutoApply: true }),
    onRemoving: () => ({ AutoApply: false }),
  },
  {
    name: 'expires',
    label: 'Expiry date',
    ruleHasValue: (rules) => !!rules.ExpiryDate,
    onAdding: () => ({ ExpiryDate: plainDate(dayjs()) }),
    onRemoving: () => ({ ExpiryDate: null }),
  },
  {
    name: 'minTotal',
    label: 'Minimum transaction total',
    // Null and 0 both mean that there is no minimum.
    ruleHasValue: (rules) => (rules.MinTransactionTotal ?? 0) > 0,
    onAdding: () => ({ MinTransactionTotal: 100 }),
    onRemoving: () => ({ MinTransactionTotal: null }),
  },
  {
    name: 'categories',
    label: 'Restrict to categories',
    ruleHasValue: (rules) => rules.CategoryIds.length > 0,
    // An empty list does not count as a value, so syncAddedRules() shows this row only once a
    // category is chosen.
    onAdding: () => ({ CategoryIds: [] }),
    onRemoving: () => ({ CategoryIds: [] }),
  },
  {
    name: 'newCustomers',
    label: 'New customers only',
    conflictsWith: 'firstVisit',
    ruleHasValue: (rules) => rules.NewCustomersOnly,
    onAdding: () => ({ NewCustomersOnly: true }),
    onRemoving: () => ({ NewCustomersOnly: false }),
  },
  {
    name: 'maxUses',
    label: 'Limit uses per customer',
    ruleHasValue: (rules) => (rules.MaxUsesPerCustomer ?? 0) > 0,
    onAdding: () => ({ MaxUsesPerCustomer: 1 }),
    onRemoving: () => ({ MaxUsesPerCustomer: null }),
  },
  {
    name: 'firstVisit',
    label: 'Available after the first visit',
    conflictsWith: 'newCustomers',
    ruleHasValue: (rules) => (rules.MinDaysSinceFirstVisit ?? 0) > 0,
    // A reference chosen earlier is kept, as removing the rule clears only the days.
    onAdding: (rules) => ({
      MinDaysSinceFirstVisit: 30,
      FirstVisitReference: rules.FirstVisitReference || 'CustomerAdded',
    }),
    onRemoving: () => ({ MinDaysSinceFirstVisit: null }),
  },
];

/** The kinds that stored rules show as rows. */
export function syncAddedRules(rules: DiscountRules): RuleKind[] {
  // Disabled rules show no rows, even where values are stored.
  return rules.Enabled ? DiscountRuleKinds.filter((kind) => kind.ruleHasValue(rules)) : [];
}

export function availableRules(added: readonly RuleKind[]): RuleKind[] {
  // With 'newCustomers' added, both it and 'firstVisit' drop out, which leaves five of the seven
  // kinds.
  return DiscountRuleKinds.filter(
    (kind) => !added.some(({ name }) => name === kind.name || name === kind.conflictsWith),
  );
}
