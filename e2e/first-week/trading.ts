/*
 * Plays the trading days: customers book, check in and pay, and the shop serves them, does the
 * work, hands it back and cashes up. The functions take the page of whoever acts, so the caller
 * decides which browser is whose and which user is at the counter. Totals are checked against
 * FIGURES on the way, so a wrong price shows up at the sale and not first in the reports. Later
 * functions count on the exact orders made by earlier ones, in number as well as in amount.
 */
import { expect, type Page } from '@playwright/test';
import dayjs from 'dayjs';
import { buttonIn } from '../office/imports/fixtures';
import { Calendar } from '../pages/calendar';
import { CloseRegisterPage } from '../pages/close-register';
import { CustomerApp } from '../pages/customer-app';
import { History } from '../pages/history';
import { KioskPage } from '../pages/kiosk';
import { PayLink } from '../pages/pay-link';
import { PinPad } from '../pages/pin-pad';
import { dollars, ReportPage } from '../pages/reports';
import { Shell } from '../pages/shell';
import { Timesheet } from '../pages/staff';
import { StartPage } from '../pages/start-page';
import { Till } from '../pages/till';
import { BEA, CAL, DOT, FIGURES, OWNER, SHOP } from './facts';

/** What the customers do, and what the shop does for them. */

export async function switchTo(page: Page, { pin }: { pin: string }): Promise<void> {
  await new Shell(page).switchUser();
  await new PinPad(page).enter(pin);
  // Until the shell is open again, the next step could still meet the PIN pad.
  await new Shell(page).waitUntilOpen();
}

export async function clock(page: Page, way: 'in' | 'out'): Promise<void> {
  const timesheet = new Timesheet(page);
  await new Shell(page).open('Tools');
  await page.getByRole('link', { name: 'Timesheet' }).click();
  await timesheet.button(`Clock-${way}`).click();
  await expect(timesheet.status).toContainText(`Clocked-${way}`);
}

export async function bookAndPay(page: Page, address: string): Promise<void> {
  const app = new CustomerApp(page);
  await page.goto(address);
  await app.addItems('Hem trousers', 'Take in waist');
  await app.bookChosen();
  // Ten o'clock lies within the cashier's shift of 09:00 AM to 05:00 PM.
  await app.chooseTime('Scheduling', '10:00 AM');
  await app.signUp(BEA.email, BEA.name);
  await app.press('Continue to payment');
  await app.card.payWith();
  await app.expectBooked();
}

/** The owner signs in on a tablet, and leaves it to the customers. */
export async function standKiosk(page: Page, password: string): Promise<KioskPage> {
  const [start, shell, kiosk] = [new StartPage(page), new Shell(page), new KioskPage(page)];
  await page.goto('/');
  await start.logIn({ userName: OWNER.email, password });
  await start.selectStore(SHOP);
  await shell.answer('Yes');
  await shell.answer('OK');
  // The sign-in with the password is followed by the PIN that addCashier set for the owner, so the
  // kiosk cannot be started before that step has run.
  await new PinPad(page).enter(OWNER.pin);
  await shell.waitUntilOpen();
  await shell.open('Tools');
  await page.getByRole('link', { name: /^Kiosk/ }).click();
  await kiosk.start();
  return kiosk;
}

export async function checkIn(kiosk: KioskPage): Promise<void> {
  // The number comes from the imported customers file, which is how the shop already knows him.
  await kiosk.findCustomer(CAL.phone);
  await kiosk.acceptAndCheckIn();
  await expect(kiosk.page.getByText('You are checked in.')).toBeVisible();
}

export async function serveFromQueue(page: Page): Promise<void> {
  const [shell, till] = [new Shell(page), new Till(page)];
  await shell.open('Service Queue');
  await buttonIn(page, 'New transaction').click();
  await shell.answer('No, do not update');
  await expect(till.cart.customer).toContainText(CAL.name);
  // Two scans of the same code make a quantity of two, 2 * 18.50 = 37, and the dress brings the
  // total to 72.
  for (const sku of ['LINING', 'LINING']) await till.cart.scan(sku);
  await till.grid.pick('Hem dress');
  await leaveOnAccount(till, FIGURES.cal);
  // He was the only one waiting, and the menu entry goes once the queue is empty.
  await expect(shell.menuEntry('Service Queue')).toBeHidden();
}

export async function takeOrders(page: Page): Promise<void> {
  const till = new Till(page);
  await till.cart.chooseCustomer(DOT.name);
  await till.cart.scan('MEND');
  // Dot's orders are split in two, 50 and then 50 + 9 = 59, so that one bulk invoice has several
  // orders to gather.
  await leaveOnAccount(till, 50);

  await till.cart.chooseCustomer(DOT.name);
  await till.cart.scan('MEND');
  await till.grid.showLayout('Shop');
  await till.grid.pick('Garment bag');
  await leaveOnAccount(till, 59);

  // No customer is chosen this time: this is the passer-by, who pays the 12 in cash and owes
  // nothing.
  await till.grid.showLayout('Shop');
  await till.grid.pick('Cedar hanger');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
}

async function leaveOnAccount(till: Till, total: number): Promise<void> {
  // Checked before paying, because the cart is gone once the sale is finished.
  await expect(till.cart.total).toHaveText(dollars(total));
  await till.cart.pay();
  await till.pay.onAccount();
  await till.summary.finish();
}

export async function payFromMail(page: Page, address: string): Promise<void> {
  const link = new PayLink(page);
  await page.goto(address);
  await expect(link.sheet).toContainText(`to pay ${dollars(FIGURES.cal)}`);
  await page.getByRole('link', { name: 'Pay online' }).click();
  await link.card.payWith();
  // The s flag lets the dot cross line breaks, as the two phrases may stand on different lines of
  // the sheet.
  await expect(link.sheet).toContainText(/is paid.*Still to pay\s*\$0\.00/s);
}

export async function billAccount(page: Page): Promise<void> {
  const report = new ReportPage(page);
  await new Shell(page).open('Reports');
  await page.getByRole('button', { name: /^Customers/ }).click();
  await page.getByRole('button', { name: /^Customers accounts/ }).click();
  await page.getByRole('checkbox', { name: `Select ${DOT.name}` }).check();
  await report.button('Create bulk invoice').click();
  await new Shell(page).answer('View invoices');
  // One row is expected, with both orders in it: 50 + 59 = 109.
  await expect(report.column('TotalDue')).toHaveText(dollars(FIGURES.dot));
  await report.choose(report.row(DOT.name).getByRole('button', { name: 'Email using template' }), 'Bulk invoice');
}

/** The booking becomes an order, and all the work that is due is marked as done. */
export async function doTheWork(page: Page): Promise<void> {
  const [calendar, shell, till] = [new Calendar(page), new Shell(page), new Till(page)];
  await calendar.open('Bookings');
  await calendar.choose('Week');
  await calendar.button('Next week').click();
  // The booking made online is the only one, so the first card is the right one. It is opened
  // twice, once to confirm it and once to turn it into an order.
  await calendar.cards.first().click();
  await shell.answer('Confirm booking');
  await shell.answer('Yes, confirm');
  await calendar.cards.first().click();
  await shell.answer('Convert to invoice');
  await till.cart.pay();
  // The due date is read while the payment view still shows it, since it decides how far the
  // calendar has to be moved below.
  const due = await page.getByRole('heading', { name: /^Due: / }).innerText();
  // Saved without taking money, as the customer paid the whole 52 when she booked.
  await till.pay.save();
  await till.summary.finish();

  await calendar.open('Transactions due');
  for (let week = weeksUntil(due); week > 0; week--) await calendar.button('Next week').click();
  // One order each from Bea and Cal and two from Dot. The cash sale of a hanger involves no work
  // and has no card.
  await expect(calendar.cards).toHaveCount(4);
  // Each order marked done drops out, so the first card is a different one every time. Waiting for
  // the count to fall from 4 to 3, 2, 1 and 0 keeps a click from landing on a card that is about
  // to vanish.
  for (let left = 3; left >= 0; left--) {
    await calendar.cards.first().click();
    await shell.answer('Mark all done');
    await shell.answer('Mark done');
    await shell.answer('No', { isUnasked: true });
    await expect(calendar.cards).toHaveCount(left);
  }
  await calendar.close();
}

/** By the store's weeks, which begin on Monday. */
function weeksUntil(due: string): number {
  // The heading gives day/month/year. Date counts months from 0, hence the month - 1 below.
  const [day, month, year] = due.replace('Due: ', '').split('/').map(Number);
  // Adding 6 modulo 7 turns dayjs's Sunday-based day into days since Monday: Wednesday is 3 and
  // goes back 2, Sunday is 0 and goes back 6. Work due eight days after a Wednesday is 10 days
  // from that Monday, and 10 / 7 rounded down means one week ahead.
  const monday = dayjs()
    .startOf('day')
    .subtract((dayjs().day() + 6) % 7, 'days');
  return Math.floor(dayjs(new Date(year, month - 1, day)).diff(monday, 'days') / 7);
}

export async function handBack(page: Page): Promise<void> {
  const [history, shell] = [new History(page), new Shell(page)];
  await shell.open('Transaction History');
  // After the row's number come the answers to give in turn. Two orders are paid and need one
  // answer; the two still on account are handed over with payment left for later, which takes a
  // further Finish.
  for (const [number, ...answers] of [
    ['A1', 'Mark collected'],
    ['A2', 'Mark collected'],
    ['A3', 'Mark collected only - pay later', 'Finish'],
    ['A4, 1', 'Mark collected only - pay later', 'Finish'],
  ]) {
    await buttonIn(history.list.row(number), 'Mark all collected!').click();
    for (const answer of answers) await shell.answer(answer);
    // An open dialog would cover the next row's button.
    await expect(page.getByRole('dialog')).toBeHidden();
  }
}

export async function closeRegister(page: Page): Promise<void> {
  const closing = new CloseRegisterPage(page);
  await new Shell(page).open('Tools');
  await page.getByRole('link', { name: 'Close register' }).click();
  // The cash counted is the takings plus the 200 in the drawer, 12 + 200 = 212, while online
  // payments have no drawer, 52 + 72 + 0 = 124. Counted this way, both rows must show no
  // difference.
  for (const [method, taken, inDrawer] of [
    ['Cash', FIGURES.paidInCash, 200],
    ['Pay online', FIGURES.paidOnline, 0],
  ] as const) {
    await expect(closing.row(method)).toContainText(dollars(taken));
    await closing.actual(method).fill(String(taken + inDrawer));
    await expect(closing.row(method)).toContainText('Diff: $0.00');
  }
  await closing.closeButton.click();
  await expect(new Shell(page).toast('Register closed successfully.')).toBeVisible();
}
