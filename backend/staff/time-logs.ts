/*
 * Defines a clock-in or clock-out record and its collection, owned by a store and grouped by user.
 */
import { Collection, type StoredRecord } from '../storage/records';

export interface TimeLog extends StoredRecord {
  UserId: string;
  StoreId: string;
  /** True for a clock-in. */
  LogType: boolean;
  LogDateTime: string;
}

export const timeLogs = new Collection<TimeLog>({
  controller: 'TimeLogs',
  key: 'TimeLogId',
  owner: 'store',
  parent: 'UserId',
});
