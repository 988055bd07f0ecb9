/*
 * Lists the dates by which saved transactions can be searched, each tied to a date of the
 * transaction itself or to the code of a status. The history service leaves out the entries whose
 * `needs` switch is off.
 */
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';

export interface DateKind {
  label: string;
  /** The date that counts: one of the transaction's own, or that of a status. */
  by: 'create' | 'booking' | 'pickup' | 'delivery' | Status;
  /** The brand's switch that offers it. */
  needs?: 'enableProgressTracking' | 'enableCollectionTracking';
}

/**
 * Order matters, as the user's choice is an index into the filtered list. With both switches off,
 * index 2 is "By edit date"; with both on, it is "By booking date".
 */
export const DATE_KINDS: readonly DateKind[] = [
  { label: 'By create date', by: 'create' },
  { label: 'By payment date', by: Status.PAID },
  { label: 'By booking date', by: 'booking', needs: 'enableProgressTracking' },
  { label: 'By process date', by: Status.DONE, needs: 'enableProgressTracking' },
  { label: 'By pickup date', by: 'pickup', needs: 'enableCollectionTracking' },
  { label: 'By delivery date', by: 'delivery', needs: 'enableCollectionTracking' },
  { label: 'By edit date', by: Status.EDITED },
  { label: 'By void date', by: Status.VOIDED },
  { label: 'By park date', by: Status.PARKED },
  { label: 'By collect date', by: Status.COLLECTEDBYCUSTOMER, needs: 'enableCollectionTracking' },
  { label: 'By complete date', by: Status.COMPLETED },
];
