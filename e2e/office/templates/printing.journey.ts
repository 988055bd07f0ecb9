/*
 * Takes printing from the settings pages to the printer: templates and actions are set up, jobs
 * are sent, and the tests read them back as hex or text. Records are mostly prepared through
 * `backend` before signing in, so that the pages load with them. `printer` collects its jobs in
 * order, which is why whole arrays are compared: an extra, lost or misplaced job fails the test.
 * Jobs arrive some time after the click, so they are polled for.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { books } from '../../counter/checkout/sales';
import { History } from '../../pages/history';
import { expectAccessible } from '../../screen-checks';
import { expect, desktopTest as test, test as webTest } from './fixtures';

const PULSE = '1B 70 30 0A 0A';
/**
 * The `$` ties the match to the end of the job, so a job that stops halfway does not pass.
 */
const CUT_AT_THE_END = /1D 56 00$/;

/**
 * Returns the id as text, ready for the test print field and for building patterns. The quantity
 * of 2 matters to the label test, which scans the second unit.
 */
async function addOrder(backend: TestCompany): Promise<string> {
  const order = await backend.addOrder<{ TransactionDetails: { Id: number }[] }>({
    customer: 'Alice Morgan',
    lines: [{ item: 'Shirt', quantity: 2 }],
  });
  return String(order.TransactionDetails[0].Id);
}

test('a new template prints its lines in the order they were dragged into', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  settings,
}) => {
  test.slow();
  const number = await addOrder(backend);
  await signIn({ at: 'settings/printtemplates' });
  await settings.addTemplate('Slip');
  // Only the name is filled in so far, so this save has to be refused; the required fields follow.
  await settings.saveButton.click();
  await expect(shell.toast('Error saving. Please enter all required data')).toBeVisible();
  await settings.choose('Print type', 'Transaction');
  await settings.choose('Printer interface', 'Ethernet');
  await settings.field('IP Address').fill(printer.address);
  await expectAccessible(page, 'print-template-general');
  await settings.save();

  await settings.tab('Template');
  for (const tag of ['Logo', 'DisplayName', 'Barcode']) await settings.addPrintLine(tag);
  // The tags were added as Logo, DisplayName, Barcode. Dragging the last one up gives an order
  // that differs from the order of adding.
  await settings.dragPrintLine(2, 1);
  const lines = [/\{Logo\}/, /\{Barcode\}/, /\{DisplayName\}/];
  await expect(settings.printLines).toHaveText(lines);
  for (const [key, from, to] of [
    ['ArrowUp', 2, 1],
    ['ArrowDown', 1, 2],
  ] as const) {
    await expect(settings.printLines.first().getByRole('button', { name: 'Edit line' })).toBeEnabled();
    await settings.printLines.getByRole('button', { name: `Move line ${from}` }).press(key);
    await expect(settings.printLines.nth(to - 1)).toContainText('{Barcode}');
    // Focus has to follow the line to its new number, so that another key press would move the
    // same line.
    await expect(settings.printLines.getByRole('button', { name: `Move line ${to}` })).toBeFocused();
  }
  await settings.testPrint(number);
  // Passes only with exactly one job, so the next line can read index 0 without waiting.
  await expect.poll(printer.hexJobs).toEqual([expect.stringMatching(CUT_AT_THE_END)]);
  expect(printer.hexJobs()[0]).toMatch(/1D 6B .* 41 6C 69 63 65/);

  // Opens the template afresh, so that the order is not merely what the editor still had on
  // screen.
  await signIn({ at: 'settings/printtemplates' });
  await settings.open('Slip');
  await settings.tab('Template');
  await expect(settings.printLines).toHaveText(lines);

  // One request is answered with status 200 but no body. The app has to take that for a failed
  // save, and `times: 1` lets later requests through.
  await backend.fail({ path: 'PrintTemplates', status: 200, body: null, times: 1 });
  await settings.printLines.last().getByRole('button', { name: 'Delete line' }).click();
  await expect(shell.toast('Could not save')).toBeVisible();
  // Leaving the tab and coming back draws the lines again; the deleted one must be among them.
  await settings.tab('General');
  await settings.expectOpen('Slip');
  await settings.tab('Template');
  await expect(settings.printLines).toHaveText(lines);

  await printer.switchOff();
  await settings.testPrint(number);
  await expect(shell.toast(/error/i)).toBeVisible({ timeout: 5000 });
  // The printer is still off, yet the message has to be about the unknown transaction.
  await settings.testPrint('999999');
  await expect(shell.toast('Cannot find the transaction')).toBeVisible();
});

test('a cash sale opens the drawer, asks, prints and is marked done @main', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  till,
  settings,
  sellShirt,
}) => {
  test.slow();
  await backend.patch('PrintTemplates', 'Receipt', { PrinterInterface: 2, PrinterName: printer.address });
  await signIn({ at: 'settings/actions' });
  await settings.addAction('Drawer');
  await settings.choose('Printer interface', 'Ethernet');
  await settings.field('IP Address').fill(printer.address);
  await settings.choose('Trigger action', 'Payment received');
  await settings.choose('Payments made using', 'Cash');
  // Enforcing is what makes the action checked and disabled in the sale's summary below.
  await page.getByRole('switch', { name: 'Enforce action' }).click();
  await settings.save();
  await settings.addAction('Docket');
  await settings.choose('Action type', 'Print');
  await settings.choose('Print using', 'Receipt');
  await page.getByRole('switch', { name: 'Confirmation before processing' }).click();
  await settings.save();
  await settings.addAction('All done');
  await settings.choose('Action type', 'Mark all done');
  await settings.save();

  await sellShirt();
  await expect(till.summary.action('Drawer')).toBeDisabled();
  await expect(till.summary.action('Drawer')).toBeChecked();
  await till.summary.finish();
  await expect(page.getByText('Are you sure you want to proceed with "Docket"?')).toBeVisible();
  // Read while the question is still open: the drawer has had its pulse, and the docket waits for
  // the answer.
  expect(printer.hexJobs()).toEqual([PULSE]);
  await shell.answer('Yes', { isUnasked: true });
  await expect.poll(printer.textJobs).toEqual([expect.anything(), expect.stringContaining('Alice Morgan')]);
  await expect.poll(async () => (await books(backend))[0].statuses).toContain('DONE');
});

for (const canOpenDrawer of [true, false]) {
  test(`the receipt is followed by ${canOpenDrawer ? 'the pulse' : 'no pulse without the right'}`, async ({
    backend,
    printer,
    signIn,
    till,
    sellShirt,
  }) => {
    const connection = { PrinterInterface: 2, PrinterName: printer.address };
    await backend.patch('PrintTemplates', 'Receipt', connection);
    const receipt = await backend.record('Actions', 'Print receipt');
    const drawer = await backend.patch('Actions', 'Open drawer for cash', { ExtraData: JSON.stringify(connection) });
    // The second receipt marks the end of the run.
    const again = await backend.add('Actions', { ...receipt, ActionId: null, Id: null, Name: 'Print again' });
    // The register keeps its actions as a JSON list of ids, here receipt, drawer, second receipt,
    // and the expected jobs follow that order.
    const Actions = JSON.stringify([receipt, drawer, again].map((action) => action['ActionId']));
    await backend.patch('Registers', 'Front counter', { Actions });
    await backend.setPermissions('Owner', { 326: canOpenDrawer });
    await signIn();
    await sellShirt();
    await till.summary.finish();

    const printed: unknown = expect.stringMatching(CUT_AT_THE_END);
    // The whole list is compared, so a pulse sent without the right would show up as a third job.
    await expect.poll(printer.hexJobs).toEqual(canOpenDrawer ? [printed, PULSE, printed] : [printed, printed]);
  });
}

test('another printer is tried for a missing one, and then kept', async ({
  page,
  backend,
  desktop,
  printer,
  signIn,
  shell,
  settings,
}) => {
  // Only a printer shown as "Counter" is installed and the template is left as it was, so the test
  // print has to offer another printer.
  desktop.installPrinter({ name: 'counter', displayName: 'Counter' }, printer);
  const number = await addOrder(backend);
  await signIn({ at: 'settings/printtemplates' });
  await settings.expectOpen('Receipt');
  await settings.testPrint(number);
  await shell.answer('Try printer');
  await expect(page.getByText('Did it print?')).toBeVisible({ timeout: 10_000 });
  await shell.answer('Yes, update "Print template"');
  // The array's length counts too: exactly one call may be listed, and its body must carry the new
  // printer name.
  await expect
    .poll(() => backend.calls('PrintTemplates'))
    .toMatchObject([{ method: 'PUT', body: { PrinterName: 'Counter' } }]);
});

test('labels print in the layout of each printer type, and a scanned one finds its unit', async ({
  page,
  backend,
  printer,
  signIn,
  settings,
}) => {
  test.slow();
  const number = await addOrder(backend);
  await backend.patch('PrintTemplates', 'Garment labels', { PrinterInterface: 2, PrinterName: printer.address });
  await signIn({ at: 'settings/printtemplates' });
  await settings.open('Garment labels');
  const types = ['Star Thermal', 'Epson Impact (U220xxx)', 'Bixolon Impact (SRP275xx)', 'Bixolon Impact (SRP270xx)'];
  // Each pass adds one job, so the position of the type is also the index of its job: the Epson,
  // at position 1, waits for the second job.
  for (const [position, type] of types.entries()) {
    await settings.choose('Printer type', type);
    // The layout can be chosen for the U220 and the SRP275 only; for the other two types the
    // select must be absent.
    await expect(settings.select('Printer layout')).toHaveCount(/U220|275/.test(type) ? 1 : 0);
    await settings.save();
    await settings.testPrint(number);
    await expect.poll(() => printer.textJobs()[position]).toMatch(/Morgan/i);
  }
  // A set drops equal jobs, so its size is 4 only if every type produced different bytes.
  expect(new Set(printer.hexJobs()).size).toBe(types.length);

  // Picks the second unit's barcode from the first job: for order 57, the text starting with
  // "57-2/". If there is none, the fallback text makes the search fail with a telling reason.
  const barcode = new RegExp(`${number}-2/\\d+`).exec(printer.textJobs()[0])?.[0];
  const history = new History(page);
  await history.open();
  await history.search(barcode ?? 'no barcode was printed');
  await expect(page.getByRole('dialog').getByRole('heading')).toHaveText(new RegExp(`Shirt.*2 of ${number}`));
});

webTest(
  'the web build prints through a window, with names as text',
  async ({ page, backend, signIn, shell, settings }) => {
    const number = await addOrder(backend);
    await backend.patch('PrintTemplates', 'Receipt', { Template: JSON.stringify([{ Text: '<b>{FirstName}</b>' }]) });
    await signIn({ at: 'settings/printtemplates' });
    await settings.expectOpen('Receipt');
    // Must run before the test print, as it replaces `window.open` in the page. Each opened window
    // gets a `print` that records its visible text instead of printing. The handle refers to the
    // live array, so every poll reads it anew.
    const printed = await page.evaluateHandle(() => {
      const texts: string[] = [];
      const open = window.open.bind(window);
      window.open = (...request) => {
        const opened = open(...request);
        if (opened) opened.print = () => texts.push(opened.document.body.innerText);
        return opened;
      };
      return texts;
    });
    await settings.testPrint(number);
    // The tags must be visible as text. Had they been parsed as markup, `innerText` would give
    // just "Alice".
    await expect.poll(() => printed.jsonValue()).toEqual([expect.stringContaining('<b>Alice</b>')]);
    await expect(shell.toast('Install the app to enable advanced print functions')).toBeVisible();
    await expect(shell.toolbar.getByRole('button', { name: 'Notifications: 1' })).toBeVisible();
  },
);
