/*
 * Tests the limits on the chosen days, the mean in the period totals, and the whole page as a
 * reseller sees it. The page test replaces the HTTP service's send with canned answers for two
 * companies and three stores, then moves from employees to receivables and back out. Its figures
 * are small enough to be worked out by hand.
 */
import { TestBed } from '@angular/core/testing';
import { MatDialogRef } from '@angular/material/dialog';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { BackendCall } from '@core/http/backend-call';
import { dayjs } from '@core/utilities/dates';
import type { Store } from '@model/store/store';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { render, setUpWidgets } from '@www/testing/render';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CLIENT_COMPANIES } from '../frame/client-companies';
import { ReportInterval } from '../periods/periods';
import { MultiStoreReport } from './multi-store-report';
import { MULTI_STORE_REPORT_PROVIDERS } from './multi-store-report-routes';
import { calctotals, type FigureRow, spanRefusal } from './periods/store-series';

const { Daily, Weekly, Monthly } = ReportInterval;

// Each pair holds the last day allowed and the first one refused. From 1 January, 11 April is 100
// whole days on and 12 April 101. 8 July is still within 26 whole weeks, 9 July begins after 27,
// and 1 February 2028 is 25 whole months away.
it.each([
  [Daily, '2026-04-11', undefined],
  [Daily, '2026-04-12', '100 days'],
  [Weekly, '2026-07-08', undefined],
  [Weekly, '2026-07-09', '26 weeks'],
  [Monthly, '2028-01-31', undefined],
  [Monthly, '2028-02-01', '24 months'],
])('limits interval %s from New Year to %s: %s', (interval, to, limit) => {
  // The end of the day is used so that the last day counts in full.
  const refusal = spanRefusal({ from: dayjs('2026-01-01'), to: dayjs(to).endOf('day') }, interval);
  expect(refusal).toBe(limit && `"To date" must be within ${limit} of "From date"`);
});

it('takes the plain mean of the share processed', () => {
  const rows = [
    { qty: 1, averageProcessed: 20 },
    { qty: 99, averageProcessed: 40 },
  ] as FigureRow[];
  // (20 + 40) / 2 is 30. Weighted by quantity it would be 39.8, so the test tells the two apart.
  expect(calctotals(rows)).toMatchObject({ qty: 100, averageProcessed: 30 });
});

/**
 * Id and name are the same, and store ids begin with them, which lets the answers below find the
 * company from a store id.
 */
const COMPANIES = ['North', 'South'].map((Name) => ({ CompanyId: Name, Name, EmployeePayStructures: [] }));
/**
 * Commission is the wage here: 10% of 100 is 10 and 20% of 300 is 60.
 */
const SOLD: Record<string, [total: number, rate: number]> = { North: [100, 10], South: [300, 20] };

function answer({ path, body }: BackendCall): unknown {
  // Calls that name stores in their body are matched by the first one. The receivables call has no
  // body, so its store is read from the query.
  const storeId = (body as string[] | undefined)?.[0] ?? /storeId=([^&]+)/.exec(path)?.[1] ?? '';
  const Company = COMPANIES.find(({ Name }) => storeId.startsWith(Name)) ?? COMPANIES[0];
  const [Total, TransactionsCommissionRate] = SOLD[Company.Name];
  if (path.includes('Productivity')) {
    const Users = [{ UserId: 'u', DisplayName: `Ann of ${Company.Name}`, TransactionsCommissionRate }];
    // String joins the store ids with commas, which gives the 'North1,North2' expected on the
    // card.
    return { Company, StoreNames: String(body), Users, Transactions: [{ UserId: 'u', Total }] };
  }
  if (path.includes('Receivable'))
    return [{ CompanyId: Company.CompanyId, Customer: { DisplayName: 'Bo' }, Total, TotalPaid: 0, Outstanding: Total }];
  // Answers the remaining calls with no figures. It carries both list fields, so replies of
  // different shapes can be read from it.
  return { Company, Data: [], list: [] };
}

it('reports on a reseller’s companies side by side, and leaves the session alone', async () => {
  const close = vi.fn();
  const state = setUpWidgets(
    SHARED_PROVIDERS,
    MULTI_STORE_REPORT_PROVIDERS,
    { provide: CLIENT_COMPANIES, useValue: () => COMPANIES },
    { provide: MatDialogRef, useValue: { close } },
  );
  vi.spyOn(TestBed.inject(HttpServiceProvider), 'send').mockImplementation((call) =>
    of({ kind: 'answered', reply: answer(call) }),
  );
  // The companies are interleaved on purpose, so that the order of the cards proves the grouping.
  // Cutting off the last character turns 'North1' into the company id 'North'.
  state.userStoreList = ['North1', 'South1', 'North2'].map(
    (Name) => ({ StoreId: Name, Name, CompanyId: Name.slice(0, -1) }) as Store,
  );
  await render(MultiStoreReport);
  const texts = (selector: string) =>
    Array.from(document.querySelectorAll(selector), (cell) => cell.textContent.trim());
  // Reads a summary column from top to bottom, footer included, hence the 'Total' at the end of
  // the names.
  const summary = (column: string) => texts(`[aria-label=Summary] [data-column=${column}]`);

  await page.getByRole('radio', { name: 'Employees' }).click();
  // Polled because the figures appear only after the click has led to a load. The checks that
  // follow can then read the page directly.
  await expect.poll(() => summary('DisplayName')).toEqual(['North', 'South', 'Total']);
  // 70 of 400, not the mean of the two.
  expect(summary('WageTransactionRatio')).toEqual(['10%', '20%', '17.5%']);
  expect(texts('report-card p')).toContain('Including stores: North1,North2');
  // The page works across companies without making one of them the session's company.
  expect(state.Company).toBeUndefined();

  await page.getByRole('radio', { name: 'Customers' }).click();
  await page.getByRole('tab', { name: 'Accounts receivable' }).click();
  // North2 was listed after South1 but moves up beside North1, as cards are grouped by company.
  await expect.poll(() => texts('report-card h2')).toEqual(['Summary', 'North1', 'North2', 'South1']);
  // The first paragraph is the summary's own subtitle and is skipped.
  expect(texts('report-card p').slice(1)).toEqual(['Company: North', 'Company: North', 'Company: South']);
  // The footer adds 100 for each North store and 300 for South1.
  expect(summary('Outstanding').at(-1)).toContain('500.00');

  await page.getByRole('button', { name: 'Back' }).click();
  // Opened in a dialog, the page leaves by closing it.
  expect(close).toHaveBeenCalled();
});
