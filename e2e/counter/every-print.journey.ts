/*
 * Asks for eight prints in turn and checks the text of each one that comes out. The test first
 * stores a closure, two templates and one order through the backend, then calls
 * `refuseLateWindows` before signing in, and runs all the print actions in one page. `printed`
 * gives the printouts gathered so far, so each action is judged by its own position in that list.
 */
import dayjs from 'dayjs';
import { expect, test } from '../fixtures';
import { refuseLateWindows } from '../late-windows';
import { Calendar } from '../pages/calendar';
import { ContactPage } from '../pages/contact-page';
import { RecordSettings } from '../pages/record-settings';
import { ClosureReportPage } from '../pages/reports';

test('each print that is asked for comes in a browser that opens windows at a press alone', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  test.slow();
  const { RegisterId } = await backend.record('Registers', 'Front counter');
  const ClosureDate = new Date().toISOString();
  const counted = { PaymentGroups: '[]', Payments: '[]' };
  await backend.call('POST', 'RegisterClosures', { RegisterId, OpeningDate: ClosureDate, ClosureDate, ...counted });
  // What a customer owes is asked for first.
  const owes = JSON.stringify([{ Text: '{DisplayName} owes {OutstandingBalance}' }]);
  for (const name of ['Receipt', 'Customer card']) await backend.patch('PrintTemplates', name, { Template: owes });
  const lines = [{ item: 'Shirt', quantity: 2 }];
  // Noon today puts the order under today's weekday in the calendar, where the sixth action looks
  // for it.
  await backend.addOrder({ customer: 'Alice Morgan', lines, dueAt: dayjs().hour(12).toISOString() });

  const contact = new ContactPage(page);
  const calendar = new Calendar(page);
  const settings = new RecordSettings(page);
  const closures = new ClosureReportPage(page);
  const { printed } = await refuseLateWindows(page);
  await signIn({ at: 'transactionhistory' });
  const { list } = history;
  // Nothing prints until the loop calls these functions. The first four use the history list that
  // signing in has opened, so they have to stay ahead of those that go elsewhere.
  const ways: [string, () => Promise<unknown>][] = [
    ['Alice Morgan owes $13.00', () => list.act('1', 'Print using...', 'Receipt')],
    ['1-2/0', () => list.act('1', 'Print using...', 'Garment labels')],
    ['Owing 13.00', () => list.choose('Print list', 'Order list')],
    ['Owing 13.00', () => list.tick('1').then(() => list.choose('Print using template', 'Order list'))],
    [
      'Alice Morgan owes $13.00',
      () => contact.open('Alice Morgan').then(() => contact.choose('Print using...', 'Customer card')),
    ],
    [
      'Owing 13.00',
      async () => {
        await shell.goTo('transact');
        await calendar.open('Transactions due');
        await calendar.menu(dayjs().format('ddd'), 'Print', 'Order list');
      },
    ],
    [
      'Alice Morgan owes $13.00',
      async () => {
        await shell.goTo('settings/printtemplates');
        await settings.expectOpen('Receipt');
        await settings.testPrint('1');
      },
    ],
    [
      'Recorded',
      async () => {
        await shell.goTo('reports/registerclosure');
        await closures.choose(closures.button('Closure menu'), 'Print using...', 'Closure report');
      },
    ],
  ];
  for (const [count, [text, print]] of ways.entries()) {
    await print();
    // The third action has `count` 2 and waits for three printouts, then reads the one at index 2.
    // A second printout from one action would upset the lengths that follow.
    await expect.poll(printed).toHaveLength(count + 1);
    expect((await printed())[count]).toContain(text);
  }
  // Only the till's own page may be left open at the end.
  await expect.poll(() => page.context().pages()).toHaveLength(1);
});
