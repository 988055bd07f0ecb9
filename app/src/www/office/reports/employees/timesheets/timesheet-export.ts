/*
 * Makes the two timesheet files: a summary with one row per employee, and a detailed one with a
 * row for each employee's day. Most spans of time appear twice, as readable text and as a number
 * of minutes for calculation.
 */
import { roundTo } from '@core/utilities/numbers';
import { getTimeFromMins } from '@core/utilities/times';
import type { PayStructureRule } from '@model/company/employee-pay-structure';
import type { User } from '@model/company/user';
import { type ExportColumn, exportTable } from '../../table/export-table';
import type { Timesheet } from './wages';

type RuleType = PayStructureRule['RuleType'];

/** Minutes have a fraction, since the clock counts seconds, and so have the wages for them. */
const inFile = (figure: number) => roundTo(figure, 2);

/**
 * Each entry is both the value matched against a rule's type and the start of two headers, so
 * changing the text changes both. The order sets the order of the columns.
 */
const RULE_TYPES: RuleType[] = ['Day of week', 'Specific date', 'Daily overtime', 'Weekly overtime'];

/** Without a type, the time at the base rate. */
function getPaymentType({ Payments }: User, type?: RuleType) {
  // A payment without a rule has an undefined type, so leaving out `type` finds it. If nothing
  // matches, the cells get zeros instead of staying empty.
  return Payments.find(({ PaymentRule }) => PaymentRule?.RuleType === type) ?? { Minutes: 0, Amount: 0 };
}

const HOURS: ExportColumn<Timesheet>[] = [
  ['Employee Ref', ({ user }) => user.EmployeeRef],
  ['Display name', ({ user }) => user.DisplayName],
  ['Job title', ({ user }) => user.JobTitle],
  ['Days worked', ({ group }) => group.DailyTimeLogs.length],
  ['Break hours', ({ group }) => getTimeFromMins(group.TotalBreakMinutes)],
  ['Break minutes', ({ group }) => inFile(group.TotalBreakMinutes)],
  ['Total work hours', ({ group }) => getTimeFromMins(group.TotalWorkMinutes)],
  ['Total work minutes', ({ group }) => inFile(group.TotalWorkMinutes)],
];

/**
 * The rate comes first, then minutes and amount for the base rate and for each of the four rule
 * types: 11 columns, from 'Base rate minutes' to 'Weekly overtime amount'.
 */
const WAGES: ExportColumn<Timesheet>[] = [
  ['Base rate', ({ user }) => user.HourlyRate],
  ...[undefined, ...RULE_TYPES].flatMap((type): ExportColumn<Timesheet>[] => [
    [`${type ?? 'Base rate'} minutes`, ({ user }) => inFile(getPaymentType(user, type).Minutes)],
    [`${type ?? 'Base rate'} amount`, ({ user }) => inFile(getPaymentType(user, type).Amount)],
  ]),
];

export function prepareSummaryExport(timesheets: readonly Timesheet[], { canViewWages = false }): string[][] {
  // Without the right, the wage columns are left out with their headers, so the file has 8 columns
  // instead of 19.
  return exportTable(timesheets, canViewWages ? [...HOURS, ...WAGES] : HOURS);
}

export function prepareDetailedExport(timesheets: readonly Timesheet[], nameOfStore: (id?: string) => string) {
  // Pairs each day with its employee, so that a row can name both. Employees with 3 and 2 days
  // give 5 rows; one without days gives none.
  const days = timesheets.flatMap(({ user, group }) => group.DailyTimeLogs.map((day) => ({ user, day })));
  // A day without a clock-in or clock-out passes undefined as that time.
  const columns: ExportColumn<(typeof days)[number]>[] = [
    ['Employee', ({ user }) => user.DisplayName],
    ['Date', ({ day }) => day.Date],
    ['Clock in', ({ day }) => day.ClockedIn?.format('HH:mm:ss')],
    ['Clock in store', ({ day }) => nameOfStore(day.ClockedInStoreId)],
    ['Clock out', ({ day }) => day.ClockedOut?.format('HH:mm:ss')],
    ['Clock out store', ({ day }) => nameOfStore(day.ClockedOutStoreId)],
    ['Total break', ({ day }) => getTimeFromMins(day.TotalBreakMinutes)],
    ['Total break minutes', ({ day }) => inFile(day.TotalBreakMinutes)],
    ['Total work', ({ day }) => getTimeFromMins(day.TotalWorkMinutes)],
    ['Total work minutes', ({ day }) => inFile(day.TotalWorkMinutes)],
    // The worked minutes leave the break out already.
    ['Total', ({ day }) => getTimeFromMins(day.TotalWorkMinutes)],
    ['Total minutes', ({ day }) => inFile(day.TotalWorkMinutes)],
  ];
  return exportTable(days, columns);
}
