import type { MenuDefinition } from '@core/configuration/configuration';
import { dayjs } from '@core/utilities/dates';
import { fromUtcDayAnchor, type StoredDay } from '@core/utilities/stored-days';

export class BooleanPermission {
  constructor(
    /** The `KEY` of the permission type. */
    public type: number,
    public value: boolean,
    /** How many days back a report may reach; -1 for no limit. */
    public days?: number,
    /** The earliest date that a report may show; empty for none. */
    public date?: StoredDay | '',
  ) {}
}

const FIRST_NOTIFICATION = 400;
const WITHHELD_BY_DEFAULT = [29, 309, 311, 346, 356, 368, 378];
const PROGRESS_TRACKING_ONLY = [341, 342, 360];
/** Roles stored before these two types existed had them as part of the older one. */
const SPLIT_TYPE = { older: 215, newer: [218, 219] };

/** The rows of a new role. */
export function defaultPermissions(types: readonly MenuDefinition[], progressTracking: boolean): BooleanPermission[] {
  return types
    .filter(({ KEY }) => progressTracking || !PROGRESS_TRACKING_ONLY.includes(KEY))
    .map(({ KEY, days, date }) => {
      const granted = KEY < FIRST_NOTIFICATION && !WITHHELD_BY_DEFAULT.includes(KEY);
      return new BooleanPermission(KEY, granted, days, date);
    });
}

/** The rows with the stored values laid over them. Stored rows of other types are ignored. */
export function withStoredPermissions(
  rows: readonly BooleanPermission[],
  storedRows: readonly BooleanPermission[],
): BooleanPermission[] {
  const storedByType = new Map(storedRows.map((row) => [row.type, row]));
  return rows.map((row) => {
    const stored = storedByType.get(row.type);
    if (stored) return new BooleanPermission(row.type, stored.value, stored.days ?? -1, stored.date ?? '');

    const older = SPLIT_TYPE.newer.includes(row.type) ? storedByType.get(SPLIT_TYPE.older) : undefined;
    return new BooleanPermission(row.type, (older ?? row).value, row.days, row.date);
  });
}

/** The days that a report may reach back, today included; -1 for no limit, and none before the row's date has come. */
export function daysAllowed(row: BooleanPermission | undefined): number {
  if (!row?.date) return row?.days || -1;
  const days = dayjs().startOf('day').diff(fromUtcDayAnchor(row.date), 'day') + 1;
  return Number.isNaN(days) ? -1 : Math.max(days, 0);
}
