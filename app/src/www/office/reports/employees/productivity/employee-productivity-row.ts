import { sumOf } from '@model/transaction/line-amounts';

const AMOUNTS = [
  'TransactionsAmount',
  'TransactionsBeforeSurchargeDiscount',
  'ProcessAmount',
  'ProcessBeforeSurchargeDiscount',
  'ProcessDuration',
  'TotalWorkMinutes',
  'HourlyWage',
  'TrCommission',
  'PrCommission',
] as const;

const ratio = (part: number, whole: number) => (whole ? part / whole : 0);

/** What an employee brought in, against what they cost. Ratios are fractions. */
export class EmployeeProductivityRow {
  UserId = '';
  DisplayName = '';
  JobTitle?: string;
  EmployeeReference?: string;
  TransactionsAmount = 0;
  TransactionsBeforeSurchargeDiscount = 0;
  ProcessAmount = 0;
  ProcessBeforeSurchargeDiscount = 0;
  ProcessDuration = 0;
  TotalWorkMinutes = 0;
  /** The wage for the logged time: an amount, not a rate. */
  HourlyWage = 0;
  TrCommission = 0;
  PrCommission = 0;

  /** The totals are a row too, so that they follow the rows' formulas. */
  static total(rows: readonly EmployeeProductivityRow[]): EmployeeProductivityRow {
    const total = new EmployeeProductivityRow();
    for (const amount of AMOUNTS) total[amount] = sumOf(rows, (row) => row[amount]);
    return total;
  }

  get DurationLogRatio(): number {
    return ratio(this.ProcessDuration, this.TotalWorkMinutes);
  }

  get TotalCommission(): number {
    return this.PrCommission + this.TrCommission;
  }

  get TotalWage(): number {
    return this.HourlyWage + this.TotalCommission;
  }

  get NetProcesses(): number {
    return this.ProcessAmount - (this.HourlyWage + this.PrCommission);
  }

  get WageProcessesRatio(): number {
    return ratio(this.HourlyWage + this.PrCommission, this.ProcessAmount);
  }

  get NetTransactions(): number {
    return this.TransactionsAmount - (this.HourlyWage + this.TrCommission);
  }

  /** Unlike `NetTransactions`, it counts both commissions. */
  get WageTransactionRatio(): number {
    return ratio(this.TotalWage, this.TransactionsAmount);
  }
}

export type ProductivityFigure = Exclude<
  keyof EmployeeProductivityRow,
  'UserId' | 'DisplayName' | 'JobTitle' | 'EmployeeReference'
>;

/** The figures from which a wage can be read or worked out. */
export const WAGE_FIGURES: readonly ProductivityFigure[] = [
  'HourlyWage',
  'TotalWage',
  'NetProcesses',
  'WageProcessesRatio',
  'NetTransactions',
  'WageTransactionRatio',
];
