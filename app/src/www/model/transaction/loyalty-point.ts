import { Entity } from '../entity';

/** A row of a contact's points ledger: positive points are collected, negative ones spent. */
export class LoyaltyPoint extends Entity {
  override Controller = 'LoyaltyPoints';
  LoyaltyPointId?: string;
  ContactId?: string;
  CompanyId?: string;
  TransactionId?: string;
  Points = 0;
  Notes?: string;
  DateTimeAdded?: string;
  Applied = false;
}
