/*
 * Models one status entry, dated with the moment of creation until stored data replaces it.
 */
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { Entity } from '../entity';
import type { TransactionStatusCode } from './status-code';

export { TransactionStatusCode } from './status-code';

/** One row of a transaction's history. */
export class TransactionStatus extends Entity {
  TransactionStatusId?: string;
  TransactionId?: string;
  Status?: TransactionStatusCode;
  StatusDateTime: Dayjs = dayjs();
  StatusBy?: string;
  Notes = '';

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // Runs after copyFrom because it rewraps the copied value, which may be plain text.
    this.StatusDateTime = dayjs(this.StatusDateTime);
  }
}
