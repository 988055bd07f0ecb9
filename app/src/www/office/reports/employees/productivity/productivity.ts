/*
 * Joins sales, processes and timesheets into one row per employee. Three passes, one for each
 * source, find or create the user's row in a shared map and fill in their own fields, and the
 * totals are then taken from the finished rows.
 */
import type { User } from '@model/company/user';
import { numeric, roundToCents } from '@model/transaction/line-amounts';
import type { TimeLogRecord } from '@www/office/staff/timesheet/timesheet-service';
import type { Staff, Timesheet } from '../timesheets/wages';
import { EmployeeProductivityRow } from './employee-productivity-row';

export interface Figures {
  Total: number;
  TotalBeforeSurchargeDiscount: number;
  /** Minutes. */
  Duration?: number;
}

export interface UserFigures extends Figures {
  UserId: string;
}

/**
 * A list may be missing or null, and then counts as empty.
 */
export interface ProductivityReply {
  Transactions?: UserFigures[] | null;
  Processes?: UserFigures[] | null;
  TimeLogs?: TimeLogRecord[] | null;
}

export interface Productivity {
  /** Those who clocked, by name; then those who only sold; then those who only processed. */
  rows: EmployeeProductivityRow[];
  totals: EmployeeProductivityRow;
}

/**
 * The rate is a percentage: 2.5 on 200 gives 5.
 */
const commission = (total: number, rate?: number) => roundToCents((total * numeric(rate)) / 100);

/** `timesheets` are those of the reply's time logs. */
export function productivityOf(
  { Transactions, Processes }: ProductivityReply,
  timesheets: readonly Timesheet[],
  staff: Staff,
): Productivity {
  // A map keeps the order in which keys were first added, so the order of the three passes below
  // decides the order of the rows.
  const byUser = new Map<string, EmployeeProductivityRow>();
  const assign = (userId: string, figures: (user: User) => Partial<EmployeeProductivityRow>) => {
    const user = staff.Users.find(({ UserId }) => UserId === userId);
    // Figures of a user who isn't in `staff` are dropped, and so stay out of the totals too.
    if (!user) return;
    const { UserId, DisplayName, JobTitle, EmployeeRef: EmployeeReference } = user;
    // Reusing the row keeps what earlier passes wrote. Values are set, not added, so each list
    // should have one entry per user: a second would replace the first.
    const row = byUser.get(UserId) ?? new EmployeeProductivityRow();
    byUser.set(UserId, Object.assign(row, { UserId, DisplayName, JobTitle, EmployeeReference }, figures(user)));
  };

  for (const { group } of timesheets) {
    assign(group.UserId, () => ({ TotalWorkMinutes: group.TotalWorkMinutes, HourlyWage: group.TotalWage }));
  }
  for (const { UserId, Total, TotalBeforeSurchargeDiscount } of Transactions ?? []) {
    assign(UserId, (user) => ({
      TransactionsAmount: roundToCents(Total),
      TransactionsBeforeSurchargeDiscount: roundToCents(TotalBeforeSurchargeDiscount),
      TrCommission: commission(Total, user.TransactionsCommissionRate),
    }));
  }
  // Commission is worked out from the unrounded total and only then rounded.
  for (const { UserId, Total, TotalBeforeSurchargeDiscount, Duration } of Processes ?? []) {
    assign(UserId, (user) => ({
      ProcessAmount: roundToCents(Total),
      ProcessBeforeSurchargeDiscount: roundToCents(TotalBeforeSurchargeDiscount),
      ProcessDuration: Math.floor(numeric(Duration)),
      PrCommission: commission(Total, user.ProcessesCommissionRate),
    }));
  }
  const rows = [...byUser.values()];
  return { rows, totals: EmployeeProductivityRow.total(rows) };
}
