import { type DiscountRuleContext, refusalOf } from './discount-refusals';

interface RuledLabel {
  SurchargeDiscountLabelId?: string;
  Rules?: string | null;
  RulesObj?: DiscountRules | null;
}

/** When a label may be used. A missing or empty value restricts nothing. */
export class DiscountRules {
  Enabled = false;
  /** The sale screen applies the label by itself where the rules allow it. */
  AutoApply = false;
  MinTransactionTotal: number | null = null;
  MaxUsesPerCustomer: number | null = null;
  /** The last valid day, as YYYY-MM-DD. */
  ExpiryDate: string | null = null;
  MinDaysSinceFirstVisit: number | null = null;
  FirstVisitReference: 'CustomerAdded' | 'FirstTransaction' = 'CustomerAdded';
  NewCustomersOnly = false;
  CategoryIds: string[] = [];

  /** Empty or unreadable text gives the defaults. */
  static parse(text: string | null | undefined): DiscountRules {
    try {
      // `OneTimeUse` is the older form of a maximum of one.
      const { OneTimeUse, ...stored } = JSON.parse(text || '{}') as Partial<DiscountRules> & { OneTimeUse?: boolean };
      const rules: DiscountRules = Object.assign(new DiscountRules(), stored);
      rules.CategoryIds ??= [];
      if (OneTimeUse) rules.MaxUsesPerCustomer ||= 1;
      return rules;
    } catch {
      return new DiscountRules();
    }
  }

  static stringify(rules: DiscountRules | null | undefined): string | null {
    return rules ? JSON.stringify(rules) : null;
  }

  /** Why the label may not be used, as a sentence for the cashier; null when it may. */
  static evaluate(label: RuledLabel, context: DiscountRuleContext = {}): string | null {
    const rules = label.RulesObj ?? DiscountRules.parse(label.Rules);
    return rules.Enabled ? refusalOf(rules, context, label.SurchargeDiscountLabelId) : null;
  }
}
