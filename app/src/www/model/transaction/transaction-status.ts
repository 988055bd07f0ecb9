import { type Dayjs, dayjs } from '@core/utilities/dates';
import { Entity } from '../entity';

export enum TransactionStatusCode {
  PARKED = 10,
  QUOTE = 20,
  DROPPED = 25,
  BOOKED = 30,
  CONFIRMED = 35,
  CONVERTED = 37,
  COLLECTEDBYSTORE = 40,
  ONACCOUNT = 50,
  LAYBY = 60,
  PAID = 70,
  PROGRESSED = 80,
  DONE = 90,
  VOIDED = 100,
  DELETED = 110,
  EDITED = 120,
  COLLECTEDBYCUSTOMER = 130,
  COMPLETED = 140,
  RETURNED = 200,

  // List filters; never recorded as a status.
  ALL = -1,
  ALLOPEN = -2,
  Grouped = 500,
  Referred = 600,
  TransactionTypes = 800,
  Categories = 900,
}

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
    this.StatusDateTime = dayjs(this.StatusDateTime);
  }
}
