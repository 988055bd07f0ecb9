import { EmptyGuid } from '@core/utilities/guid';

/** The notes of the ledger rows that the system writes itself. */
export const LedgerNotes = {
  STORE_CREDIT_PAYMENT: 'Store-credit payment',
  REFUND_TO_STORE_CREDIT: 'Refund to store credit',
  RETURNED_PAYMENT: 'Returned payment',
  VOID_COMPENSATION: 'Void compensation',
  POINTS_COLLECTED: 'Points collected',
  POINTS_CLAIMED: 'Points claimed as payment',
  OPENING_BALANCE_IMPORT: 'Opening balance (import)',
  CARRIED_FORWARD: 'Balance carried forward (pre-ledger)',
  DELETED_SALE: 'Deleted sale',
} as const;

/** More credit, or more points, than this is a slip, such as a scanned barcode. */
export const LARGEST_BALANCE = 99_999_999;

/** The reasons offered when store credit is added by hand. */
export const ManualCreditReasons = [
  'Goodwill',
  'Compensation (damaged or lost item)',
  LedgerNotes.REFUND_TO_STORE_CREDIT,
  'Promotion or gift',
  'Correction',
  'Other',
] as const;

export function formatCreditReason(reason: string, notes?: string | null): string {
  const details = notes?.trim();
  return details ? `${reason}: ${details}` : reason;
}

export function isCreditReasonValid(reason: string | null | undefined, notes?: string | null): boolean {
  return !!reason && (reason !== 'Other' || !!notes?.trim());
}

/** The back-end gives a ledger row its key when it stores the row. */
export function isUnsavedRow(row: { LoyaltyPointId?: string; InStoreCreditId?: string }): boolean {
  const key = row.LoyaltyPointId ?? row.InStoreCreditId;
  return !key || key === EmptyGuid;
}
