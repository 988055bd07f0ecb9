import { roundTo } from '@core/utilities/numbers';
import { ContactType } from '../../contact/contact-type';
import { LedgerNotes } from '../ledger';

export interface LoyaltyTerms {
  /** Points collected for each unit of money paid. */
  LoyaltyPointCollectionRatio?: number | null;
  /** Points charged for each unit of money paid. */
  LoyaltyPointClaimRatio?: number | null;
  LoyaltyContactTypesList?: readonly ContactType[];
}

export interface LoyaltyParties {
  ReferrerContactId?: string | null;
  Customer?: { ContactId: string; ContactType?: ContactType } | null;
}

const COLLECTORS = [ContactType.Customer, ContactType.Group, ContactType.Lead, ContactType.Supplier];
const CLAIMERS = [...COLLECTORS, ContactType.Referrer];

/** The referrer, where the method lets referrers take part; else a customer of a type that does. */
function holderOf(sale: LoyaltyParties, terms: LoyaltyTerms, eligible: readonly ContactType[]) {
  const listed = terms.LoyaltyContactTypesList ?? [];
  if (sale.ReferrerContactId && listed.includes(ContactType.Referrer)) return sale.ReferrerContactId;
  const type = sale.Customer?.ContactType ?? ContactType.Customer;
  return eligible.includes(type) && listed.includes(type) ? sale.Customer?.ContactId : undefined;
}

/** A refund moves as many as its payment did. Six decimals clean up the product first: 100 × 1.15 is 114.99999999999999. */
function wholePoints(ratio: number, amount: number): number {
  return Math.trunc(roundTo(ratio * amount, 6));
}

/** The points that a payment through a loyalty method earns and costs. */
export function loyaltyEntries(sale: LoyaltyParties, terms: LoyaltyTerms, amount: number) {
  const rules = [
    { ratio: terms.LoyaltyPointCollectionRatio, sign: 1, eligible: COLLECTORS, Notes: LedgerNotes.POINTS_COLLECTED },
    { ratio: terms.LoyaltyPointClaimRatio, sign: -1, eligible: CLAIMERS, Notes: LedgerNotes.POINTS_CLAIMED },
  ];
  return rules.flatMap(({ ratio, sign, eligible, Notes }) => {
    const ContactId = holderOf(sale, terms, eligible);
    return ratio && ContactId ? [{ ContactId, Points: sign * wholePoints(ratio, amount) || 0, Notes }] : [];
  });
}
