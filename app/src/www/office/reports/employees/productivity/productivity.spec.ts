/*
 * Checks the path from a service reply to rows, totals and exported text, with two employees: Zoe,
 * who clocked, sold and processed, and Ann, who only processed.
 */
import { describe, expect, it } from 'vitest';
import { employee, workedDays } from '../testing/worked-days';
import { updateTimeLogs } from '../timesheets/wages';
import { productivityOf } from './productivity';
import { prepareExport } from './productivity-export';

/**
 * The amount before surcharge is one higher, so that a mix-up of the two would show.
 */
const figures = (UserId: string, Total: number, Duration = 0) => ({
  UserId,
  Total,
  TotalBeforeSurchargeDiscount: Total + 1,
  Duration,
});

/**
 * Zoe's 300 minutes at 20 an hour make 100; 1% of 1000 adds 10 and 2.5% of 200 adds 5, which gives
 * 115. 'Gone' is not among the staff.
 */
function report() {
  const rates = { HourlyRate: 20, TransactionsCommissionRate: 1, ProcessesCommissionRate: 2.5 };
  const staff = { Users: [employee('Ann'), employee('Zoe', rates)], EmployeePayStructures: [], firstDayOfWeek: 0 };
  const reply = {
    Transactions: [figures('Gone', 7), figures('Zoe', 1000)],
    Processes: [figures('Ann', 40.004, 30), figures('Zoe', 200, 15.9)],
  };
  return productivityOf(reply, updateTimeLogs(workedDays('Zoe', [3], 300), staff, true), staff);
}

describe('productivity', () => {
  it('has a row for each of the staff, and totals by the rows’ formulas', () => {
    const { rows, totals } = report();
    expect(rows).toMatchObject([
      { DisplayName: 'Zoe', TotalWage: 115, NetTransactions: 890, WageTransactionRatio: 0.115 },
      { DisplayName: 'Ann', ProcessAmount: 40, TotalWage: 0, DurationLogRatio: 0 },
    ]);
    // The 7 sold by 'Gone' is missing from the 1000, since totals add up only the rows.
    expect(totals).toMatchObject({ TransactionsAmount: 1000, ProcessAmount: 240, WageTransactionRatio: 0.115 });
  });

  it.each([
    [true, '100.00,10.00,5.00,15.00,115.00,95.00,53%,890.00,12%'],
    [false, ',10.00,5.00,15.00,,,,,'],
  ])('exports 17 columns (wages: %s)', (canViewWages, pay) => {
    const [headers, zoe] = prepareExport(report().rows, { canViewWages });
    expect(headers).toHaveLength(17);
    // 15.9 minutes are cut to 15, which is 5% of 300. For processes, 105 of 200 is 52.5%, written
    // as '53%'.
    expect(zoe.join()).toBe(`Zoe,1001.00,1000.00,201.00,200.00,15min,5h,5%,${pay}`);
  });
});
