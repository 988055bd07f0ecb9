import { Entity } from '../entity';
import { DiscountRules } from './discount-rules';

/** A named surcharge or discount. */
export class SurchargeDiscountLabel extends Entity {
  override Controller = 'SurchargeDiscountLabels';
  declare SurchargeDiscountLabelId: string;
  declare Name: string;
  /** Set while it is available in every store of the company. */
  CompanyId?: string | null;
  Percentage = 0;
  Amount = 0;
  /** It may be applied to the whole sale. */
  EntireTransaction = false;
  /** It may be applied to single lines. */
  SingleItem = false;
  surchargeDiscountType: 'Percentage' | 'Amount' = 'Percentage';
  Rules?: string | null;
  RulesObj = new DiscountRules();

  /** Writes the edited rules into the text that is saved. */
  applyRules(): void {
    this.Rules = DiscountRules.stringify(this.RulesObj);
  }

  override get inseparable() {
    return [['Percentage', 'Amount']];
  }

  override writeTexts(): void {
    this.applyRules();
  }

  protected override rebuild(source: Partial<SurchargeDiscountLabel>): void {
    if (source.SurchargeDiscountLabelId) this.Id = 1;
    this.copyFrom(source);
    this.surchargeDiscountType = this.Amount ? 'Amount' : 'Percentage';
    this.RulesObj = DiscountRules.parse(this.Rules);
  }
}
