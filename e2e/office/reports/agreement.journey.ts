/*
 * Checks that the reports tell the same story about one set of sales. Orders are stored around the
 * start of last month, a sale and its refund are added at the till, and sums are worked out from
 * the stored sales. Each report, shown or exported, is then held against those sums. The sums are
 * taken only once all seven sales have reached the backend, and no step changes a sale after that.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import dayjs from 'dayjs';
import { ringUp } from '../../counter/checkout/sales';
import { expect, test } from '../../fixtures';
import { dollars, plain, ReportPage } from '../../pages/reports';

interface Sale {
  TransactionType: number;
  CustomerId: string | null;
  Calc_TotalCalculatedIncludingTax: number;
  Calc_TotalDue: number;
  Calc_TransactionSurchargeDiscount: number;
  TransactionDetails: { Price: number; OriginalPrice: number; Quantity: number }[];
  TransactionStatuses: { Status: number }[];
}

const [PARKED, VOIDED] = [10, 100];
/**
 * Dates hang on the start of last month, so the orders lie in the past and on both sides of a
 * month's end whenever the test runs.
 */
const MONTH_START = dayjs().subtract(1, 'month').startOf('month');
const FIRST_DAY = MONTH_START.subtract(3, 'days');
/**
 * Counts from the start of last month, and a negative number goes back before it. hoursIn(-1 / 60)
 * is one minute earlier, 23:59 on the last day of the month before.
 */
const hoursIn = (hours: number) => MONTH_START.add(hours * 60, 'minutes').toISOString();

/**
 * Five of these count as sales. The last three, voided, quoted and parked, are there to be left
 * out; if a report took one in, its totals would no longer match.
 */
const ORDERS: OrderRequest[] = [
  {
    customer: 'Alice Morgan',
    state: 'paid',
    at: FIRST_DAY.toISOString(),
    lines: [{ item: 'Wedding dress', quantity: 9 }],
  },
  {
    customer: 'Ben Carter',
    state: 'partPaid',
    at: hoursIn(-1 / 60),
    discount: 'Seniors 10%',
    lines: [{ item: 'Wash and fold', amount: 3.33 }, { item: 'Hem trousers' }, { item: 'Lint roller' }],
  },
  { customer: 'Priya Patel', at: hoursIn(0), lines: [{ item: 'Shirt', quantity: 3, discount: 'Staff 25%' }] },
  { customer: 'Daniel Okafor', at: hoursIn(200), discount: 'Express 20%', lines: [{ item: 'Tie' }, { item: 'Shirt' }] },
  { state: 'paid', at: hoursIn(30), lines: [{ item: 'Garment bag' }] },
  ...(['voided', 'quote', 'parked'] as const).map((state) => ({
    customer: 'Alice Morgan',
    state,
    at: hoursIn(40),
    discount: 'Seniors 10%',
    lines: [{ item: 'Coat' }],
  })),
];

/**
 * Adds in whole cents, so that fractions do not pile up: 0.1 and 0.2 become 10 and 20, and the
 * result is exactly 0.3.
 */
const sum = <Row>(rows: Row[], amount: (row: Row) => number) =>
  rows.reduce((cents, row) => cents + Math.round(amount(row) * 100), 0) / 100;

/**
 * Works out from the stored sales what the reports should show. It takes transactions of type 0
 * and drops those that have been parked or voided at any point in their list of statuses.
 */
async function storedSums(backend: TestCompany) {
  const sales = (await backend.sales<Sale>()).filter(
    (sale) =>
      sale.TransactionType === 0 && !sale.TransactionStatuses.some(({ Status }) => [PARKED, VOIDED].includes(Status)),
  );
  const total = (sale: Sale) => sale.Calc_TotalCalculatedIncludingTax;
  // Sales without a customer count towards sold but not towards toCustomers. A discount on a line
  // is the price change times the quantity: from 20 to 15 on three pieces gives -15.
  return {
    count: sales.length,
    sold: sum(sales, total),
    toCustomers: sum(sales, (sale) => (sale.CustomerId ? total(sale) : 0)),
    outstanding: sum(sales, (sale) => sale.Calc_TotalDue),
    onSales: sum(sales, (sale) => sale.Calc_TransactionSurchargeDiscount),
    onLines: sum(
      sales.flatMap((sale) => sale.TransactionDetails),
      (line) => (line.Price - line.OriginalPrice) * line.Quantity,
    ),
  };
}

test('all reports agree with each other and with the stored sales', async ({ page, backend, signIn, shell, till }) => {
  // Triples the time allowed, as one test goes through every report in turn.
  test.slow();
  // An item without a category gives the transactions report its "No category" column.
  await backend.patch('Items', 'Lint roller', { CategoryId: null });
  for (const order of ORDERS) await backend.addOrder(order);
  await signIn();
  await ringUp(till, 'Shop', ['Cedar hanger'], 'Ben Carter');
  await till.pay.cash();
  await till.summary.choose('Refund/Return');
  // The refund takes back the $12.00 just sold. The two cancel out in the totals but still count
  // as two transactions.
  await expect(till.cart.total).toContainText('-$12.00');
  await till.cart.pay();
  await till.pay.cash();
  // Five stored orders, the sale and its refund make 7. Reading the sums before the refund has
  // arrived would give every later step the wrong figures.
  await expect.poll(async () => (await storedSums(backend)).count).toBe(7);
  await expect(till.summary.title).toBeVisible();
  const { sold, toCustomers, outstanding, onSales, onLines } = await storedSums(backend);

  const report = new ReportPage(page);
  // Each report has to be started on the first day again, or the oldest orders could fall outside
  // its range.
  const open = async (route: string) => {
    await shell.visit(`reports/${route}`);
    await report.startOn(FIRST_DAY);
  };
  /** The shown rows under these headers, and the exported ones under theirs. */
  const expectSame = async (file: string[][], columns: [shown: string, exported: string][]) => {
    // Finds the columns by header and not by position, as the page and the file may order or name
    // them differently. Side 0 is the name shown, side 1 the one exported.
    const pick = ([header, ...rows]: string[][], side: 0 | 1) =>
      plain(rows.map((row) => columns.map((names) => row[header.indexOf(names[side])])));
    expect(pick(file, 1)).toEqual(pick(await report.cells(), 0));
  };

  await test.step('transactions', async () => {
    await open('transactions');
    // The interval only groups the same sales differently, so the total must be the same for all
    // three.
    for (const [interval, title] of [
      ['Daily', 'Date'],
      ['Weekly', 'Last day of the week'],
      ['Monthly', 'Month / Year'],
    ] as const) {
      await report.show(interval);
      await expect(page.getByRole('columnheader').first()).toHaveText(title);
      await expect(report.footer('total')).toHaveText(dollars(sold));
      const [header, ...rows] = plain(await report.cells());
      expect(header).toContain('No category');
      expect(sum(rows, (row) => Number(row.at(-1)))).toBe(sold);
      // What lies between the first three and the last three cells is the split by category, which
      // has to add up to the row's total.
      for (const row of rows) expect(sum(row.slice(3, -3), Number)).toBe(row.at(-1));
      expect(plain(await report.exported('transactions_report'))).toEqual([header, ...rows]);
    }
    // The loop ends on months: two orders before last month began, three within it, and the sale
    // and refund of today.
    await expect(report.column('quantity')).toHaveText(['2', '3', '2']);
  });

  await test.step('items', async () => {
    await open('items');
    await expect(report.footer('total')).toHaveText(dollars(sold));
    await expectSame(await report.exported('items_report'), [
      ['Item / Variant', 'Item'],
      ['Quantity', 'Quantity'],
      ['Total', 'Total'],
      ['Total before surc/disc', 'Total before surcharge/discount'],
    ]);
  });

  await test.step('discounts and payments', async () => {
    await open('surchargediscount');
    // Discounts on whole sales and on single lines have a footer each, in this order.
    await expect(report.footer('surcDisc')).toHaveText([dollars(onSales), dollars(onLines)]);
    await open('payments');
    // Money received is what was sold less what is still owed.
    await expect(report.footer('total')).toHaveText(dollars(sold - outstanding));
  });

  await test.step('new and returning customers', async () => {
    await open('customers/newvsreturningcustomers');
    await expect(report.footer('total')).toHaveText(dollars(toCustomers));
    await expectSame(await report.exported('new_vs_returning_export'), [
      ['Date', 'Date'],
      ['Total', 'Total transactions'],
    ]);
  });

  await test.step('accounts receivable', async () => {
    await open('customers/ar');
    await expect(report.footer('Outstanding')).toHaveText(dollars(outstanding));
    // With paid accounts included, the total covers every sale that has a customer, not just those
    // with a balance.
    await page.getByRole('checkbox', { name: 'Exclude paid' }).uncheck();
    await expect(report.footer('Total')).toHaveText(dollars(toCustomers));
    // The workbook inside the file is named differently from the file, so both names are given.
    const file = await report.exported('customer_accounts_export', { workbookName: 'customers_accounts_export' });
    await expectSame(
      file,
      ['Total transactions', 'Total paid', 'Outstanding'].map((name) => [name, name]),
    );
  });

  await test.step('customers list', async () => {
    // Opened without a start date, because the search for all customers is the one compared here.
    await shell.visit('reports/customers/list');
    await report.select('Search by', 'All Customers');
    await expect(report.footer('TotalIncludingTax')).toHaveText(dollars(toCustomers));
    await expectSame(await report.exported('customers_export'), [
      ['Display name', 'Display name'],
      ['Phone', 'Mobile'],
      ['Total', 'Total including tax'],
      ['Total due', 'Total due'],
    ]);
  });
});
