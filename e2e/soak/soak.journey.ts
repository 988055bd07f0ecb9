/*
 * Plays each planned day as a test of its own: it prepares the shop, lets ShopDay trade and cash
 * up, and then audits what is stored. The books are read once, after the registers are closed, so
 * the checks judge the same state. Most of them are soft, which lets one run show the findings of
 * several checks.
 */
import { Random } from '@backend/demo/random';
import { expect, test } from '@playwright/test';
import { METHODS } from '../customer/pay-links/fixtures';
import {
  checkBalances,
  checkCards,
  checkClosures,
  checkCopies,
  checkCustomers,
  checkDebtors,
  checkDrawers,
  checkReports,
  checkSales,
  checkSlots,
  checkUnits,
} from './audit';
import { BackOffice, REGISTERS } from './back-office';
import { readBooks } from './books';
import { CustomerWindow } from './customer-window';
import { Daybook } from './daybook';
import { Device } from './device';
import { Register } from './register';
import { describeDay } from './report';
import { type DayPlan, ShopDay } from './shop-day';

const SHORT_DAY: DayPlan = { seed: 1, sales: 15, isFull: false };
/** `npm run soak` names its days here. */
const plans = process.env.SOAK_DAYS ? (JSON.parse(process.env.SOAK_DAYS) as DayPlan[]) : [SHORT_DAY];

for (const plan of plans) {
  test(`nothing is lost and nothing happens twice in ${plan.sales} disturbed sales, seed ${plan.seed}`, async () => {
    // In milliseconds: 15 sales get 900,000 + 300,000, which is 20 minutes.
    test.setTimeout(900_000 + plan.sales * 20_000);
    const folder = test.info().outputDir;
    const book = new Daybook(test.info().outputPath('daybook.txt'));
    const office = await BackOffice.open(folder);
    const registers = REGISTERS.map((name, index) => new Register(name, index ? 1 : 2, office, book, folder));
    // ShopDay pairs its two logins with these windows by position, so the order matters and a
    // third name would get no login.
    const customers = ['Phone', 'Laptop'].map((name, index) => {
      const window = new CustomerWindow(name, book, index > 0);
      // Only the first device is given the narrow screen of a phone.
      return new Device(name, [window], office, book, folder, index ? undefined : { width: 375, height: 740 });
    });
    try {
      // The seed also picks the payment method, so days with consecutive seeds take the methods in
      // turn. Seed 1 takes index 2, wrapped to the length of the list.
      await office.prepare(new Random(plan.seed), plan.sales, METHODS[(plan.seed + 1) % METHODS.length]);
      await Promise.all([
        ...registers.map((register) => register.install()),
        ...customers.map((device) => device.launch()),
      ]);
      const day = new ShopDay(plan, { office, registers, customers }, book);
      await day.trade();
      // Waits until no register has queued sales and then closes each one. Reading the books
      // earlier would miss those sales and closures.
      await day.cashUp();

      await office.company.releaseLedgers();
      const books = await readBooks(office.company);
      console.log(`Seed ${plan.seed}: ${describeDay(books, book)}`);
      // A check yields its findings, so an empty list means that it passed.
      expect.soft([...checkSales(books, book)], 'every sale is stored once, with its number').toEqual([]);
      expect.soft([...checkCards(books, book)], "the processors' ledger equals the card payments").toEqual([]);
      expect
        .soft([...checkCustomers(books, book)], 'the customers have paid and booked what they were told')
        .toEqual([]);
      expect.soft([...checkDebtors(books)], 'each debt has its customer').toEqual([]);
      expect.soft([...checkSlots(books)], 'no time is given twice').toEqual([]);
      expect.soft([...checkUnits(books)], 'no unit is done or collected twice').toEqual([]);
      expect.soft([...checkBalances(books, book)], 'credit and points equal their ledgers').toEqual([]);
      expect.soft([...checkClosures(books, book)], 'each closure equals its payments').toEqual([]);
      expect.soft([...checkDrawers(books, book)], 'each drawer holds what its cashiers have in hand').toEqual([]);
      expect.soft([...checkReports(books)], 'the reports add up the books').toEqual([]);
      for (const register of registers) {
        // Read anew at each poll, because the register's copy may still be catching up while the
        // books stay as they were read.
        const copies = () => register.rows(office.company.companyId, 'Contacts');
        // Whoever has lost the stream of changes hears of them within half a minute.
        await expect.soft
          .poll(async () => [...checkCopies(books, register.name, await copies())], { timeout: 60_000 })
          .toEqual([]);
      }
      expect(book.pageErrors, 'errors in the pages').toEqual([]);
    } finally {
      // Runs after a failure too. Settling them all keeps one device that fails to close from
      // hiding the test's own error.
      await Promise.allSettled([...[...registers, ...customers].map((device) => device.close()), office.kill()]);
    }
  });
}
