/*
 * Takes one new shop from sign-up to its first reports in a single test. Owner and cashier share
 * the page called counter and swap by PIN, while the customers and the kiosk get browsers of their
 * own. Each step builds on records that earlier ones left, and mails hand on the activation code,
 * the password and the payment link, so the order of the steps is fixed.
 */
import { BEA, CAL, DOT, OWNER, SAM } from './facts';
import { expect, test } from './fixtures';
import * as opening from './opening';
import { readReports } from './reports';
import * as trading from './trading';

const PHONE = { viewport: { width: 375, height: 740 } };
const TABLET = { viewport: { width: 1024, height: 768 } };

test('a new shop opens, trades and reads its figures', async ({ browserOf, outbox }) => {
  test.setTimeout(600_000);
  const { step } = test;
  const counter = await browserOf();

  await step('the owner signs up and sets the shop up', async () => {
    // Passed as a function because the code can be looked for only after signUp has registered the
    // address.
    await opening.signUp(counter, () => outbox.find(OWNER.email, /\d{6}/));
    await opening.setUpStore(counter);
    await opening.importFiles(counter);
    await opening.addCashier(counter);
    await opening.planRoster(counter);
    await opening.addStore(counter);
  });
  const bookingPage = await step('and opens it to customers', async () => {
    await opening.takeOnlinePayments(counter);
    await opening.openKiosk(counter);
    return opening.openBookings(counter);
  });

  await step('the cashier clocks in', async () => {
    await trading.switchTo(counter, SAM);
    await trading.clock(counter, 'in');
  });
  await step('a customer books online and pays in advance', async () => {
    await trading.bookAndPay(await browserOf(PHONE), bookingPage);
    // The two booked items, 22 + 30.
    expect(await outbox.find(BEA.email, /Paid .*/)).toBe('Paid $52.00');
  });
  await step('another checks in, leaves an order on account and pays by the mailed link', async () => {
    // The lookbehind requires the word before the password but leaves it out of the match.
    const password = (await outbox.find(OWNER.email, /(?<=password )\w+/)).trim();
    await trading.checkIn(await trading.standKiosk(await browserOf(TABLET), password));
    await trading.serveFromQueue(counter);
    await trading.payFromMail(await browserOf(PHONE), await outbox.find(CAL.email, /http\S+/));
  });
  await step('a third leaves two orders on account', () => trading.takeOrders(counter));

  await step('the work is done, handed back and cashed up', async () => {
    await trading.doTheWork(counter);
    await trading.handBack(counter);
    await trading.closeRegister(counter);
    await trading.clock(counter, 'out');
  });
  await step('the owner bills the account and reads the reports', async () => {
    await trading.switchTo(counter, OWNER);
    await trading.billAccount(counter);
    // Both of Dot's orders, 50 + 59. The comma belongs to the mail: \S+ runs on to the next space.
    expect(await outbox.find(DOT.email, /comes to \S+/)).toBe('comes to $109.00,');
    await readReports(counter);
  });
});
