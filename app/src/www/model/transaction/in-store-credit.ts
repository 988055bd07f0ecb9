import { Entity } from '../entity';

/** A row of a contact's credit ledger: a positive amount adds credit, a negative one uses it. */
export class InStoreCredit extends Entity {
  override Controller = 'InStoreCredits';
  InStoreCreditId?: string;
  ContactId?: string;
  TransactionId?: string;
  Amount = 0;
  Notes?: string;
  AddedByUserId?: string;
  DateTimeAdded?: string;
  Applied = false;
  /** The back-end refused this queued row and the user has been told. */
  RejectionReported?: boolean;
}
