/** What was taken off a sale or put onto it or, on a line, the price that this has led to. */
export interface DiscountTerms {
  Price?: number;
  SurchargeDiscountAmount?: number;
  SurchargeDiscountPercentage?: number;
  SurchargeDiscountLabelId?: string | null;
}

/** A surcharge or discount that nobody chose for this sale, and how things stood before. */
export interface DiscountOffer {
  /** The customer or their group, or the rules of its label. */
  by: 'customer' | 'rule';
  given: DiscountTerms;
  before: DiscountTerms;
  /** On a line, of a label for whole sales. */
  isShare?: boolean;
  /** The one that it took the place of. */
  beneath?: DiscountOffer;
}
