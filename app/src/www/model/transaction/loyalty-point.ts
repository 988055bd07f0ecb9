import { ModelBase } from '@core/storage/model-base';

/** A row of a contact's points ledger: positive points are collected, negative ones spent. */
export class LoyaltyPoint extends ModelBase {
  override Controller = 'LoyaltyPoints';
  LoyaltyPointId?: string;
  ContactId?: string;
  CompanyId?: string;
  TransactionId?: string;
  Points = 0;
  Notes?: string;
  DateTimeAdded?: string;
  Applied = false;

  updateFrom(source: object): void {
    this.copyFrom(source);
  }
}
