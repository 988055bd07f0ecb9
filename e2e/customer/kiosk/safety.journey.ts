/*
 * Checks what a kiosk does unattended when an order is paid for or collected: mails, API calls,
 * prints and the register's own actions must run without showing a customer what is meant for the
 * staff. The tests store buttons and actions in the settings or on the register, add an order that
 * is ready, and find it in the kiosk by its number and Alice's phone. Results are read from the
 * outbox, the printer, a small local HTTP server and the stored sales. Checks that something did
 * not appear come last, after a result that shows the work was done.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { TriggerAction } from '@model/templates/trigger-action';
import { mergeTests } from '@playwright/test';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { STATUS } from '../../counter/saved-transaction/fixtures';
import { test as desktopTest } from '../../desktop/fixtures';
import { refuseLateWindows } from '../../late-windows';
import { addOrder } from '../pay-links/fixtures';
import { ALICE_PHONE, changeSettings, expect, storedSettings, templateId, test } from './fixtures';

const onDesktop = mergeTests(desktopTest, test);
const COLLECT = { type: 'mark collected', payload: '' };

/**
 * Lays one button over the collection settings. The pages and the other settings stay, because
 * changeSettings merges, so this may follow another change.
 */
function oncePaid(backend: TestCompany, ...actions: object[]): Promise<void> {
  return changeSettings(backend, { collectionSettings: { paymentCompletedButton: { name: 'Paid', actions } } });
}

/**
 * Gives one number per sale: the collection entries of all its lines together. The usual order of
 * two shirts gives [2] once it is collected, and [0] if nothing was taken.
 */
async function collectedUnits(backend: TestCompany): Promise<number[]> {
  const sales = await backend.sales<{ TransactionDetails: { Collections: object[] }[] }>();
  return sales.map(({ TransactionDetails }) => TransactionDetails.flatMap(({ Collections }) => Collections).length);
}

onDesktop('a button mails and calls the API, without a word', async ({ page, backend, kiosk, startKiosk }) => {
  // Port 0 lets the system choose a free port, which is read back below for the template's
  // address. With unref the server does not keep the process alive if the test fails before
  // closing it.
  const courier = createServer().listen(0, '127.0.0.1').unref();
  await once(courier, 'listening');
  // Listening starts before the kiosk does, since an event that came earlier would be lost and
  // this promise would stay open.
  const arrival = once(courier, 'request') as Promise<[IncomingMessage, ServerResponse]>;
  const { HttpRequestTemplateId } = await backend.patch('HttpRequestTemplates', 'Book a courier', {
    Template: `http://127.0.0.1:${(courier.address() as AddressInfo).port}/`,
  });
  // The first action names a template that does not exist. The mail and the API call after it must
  // still go out, and the failure must not show.
  await oncePaid(
    backend,
    { type: 'email', payload: 'a template that is gone' },
    { type: 'email', payload: await templateId(backend, 'Email', 'Receipt') },
    { type: 'api', payload: HttpRequestTemplateId },
  );
  await addOrder(backend, { state: 'ready' });
  await startKiosk();
  await kiosk.findOrder('1', ALICE_PHONE);

  const [request, response] = await arrival;
  expect(await json(request)).toMatchObject({ reference: '1', name: 'Alice Morgan' });
  response.end();
  courier.close();
  const { Email } = await backend.record('Contacts', 'Alice Morgan');
  await expect
    .poll(async () => (await backend.outbox()).emails)
    .toMatchObject([{ Recipient: Email, Subject: 'Invoice for order 1' }]);
  // Counted once, on purpose: toHaveCount(0) would retry until a message had faded, and so pass
  // although the customer had seen it.
  expect(await page.locator('mat-snack-bar-container').count()).toBe(0);
});

test('another customer’s text reply waits for the staff', async ({ page, backend, startKiosk }) => {
  await startKiosk();
  const reply = { storeId: backend.storeId, contactName: 'Alice', message: 'Gate code 4711', queuedTextMessageId: '1' };
  await backend.publish('textReply', reply);
  // The button is in a toolbar that the kiosk hides, hence includeHidden. Waiting for its count
  // proves that the reply has arrived; without that, the next check could pass too early.
  await expect(page.getByRole('button', { name: 'Notifications: 1', includeHidden: true })).toBeAttached();
  expect(await page.getByText('Gate code').filter({ visible: true }).count()).toBe(0);
});

onDesktop(
  'a collection asks the customer none of the staff’s questions, and leaves the drawer shut',
  async ({ page, backend, printer, kiosk, startKiosk }) => {
    const [DRAWER, PRINT, EMAIL, TEXT] = [0, 1, 2, 3];
    const ENTER_ON_USE = 2;
    const atPrinter = { PrinterInterface: 2, PrinterName: printer.address };
    const { PrintTemplateId } = await backend.patch('PrintTemplates', 'Receipt', atPrinter);
    const { EmailTemplateId } = await backend.patch('EmailTemplates', 'Receipt', { RecipientType: ENTER_ON_USE });
    const actionIds = [];
    // The email template wants its recipient entered on use, and one print wants a confirmation,
    // which are questions for the staff. Two actions print the same template, but one job is
    // expected below.
    for (const action of [
      { Type: EMAIL, RecipientId: EmailTemplateId },
      { Type: TEXT, RecipientId: await templateId(backend, 'TextMessage', 'Ready to collect') },
      { Type: PRINT, RecipientId: PrintTemplateId, Confirmation: true },
      { Type: DRAWER, ExtraData: JSON.stringify(atPrinter) },
      { Type: PRINT, RecipientId: PrintTemplateId },
    ]) {
      const fields = { Name: 'On collection', TriggerAction: TriggerAction.ALL_ITEMS_COLLECTION, ...action };
      actionIds.push((await backend.add('Actions', fields))['ActionId']);
    }
    // The register refers to its actions by a JSON list of IDs, so they have to be added first.
    await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify(actionIds) });
    // The text action therefore runs with no prepaid balance, one more case in which no dialog may
    // open.
    await backend.patch('Companies', backend.companyId, { PrePaidTextMessageBalance: 0 });
    await addOrder(backend, { state: 'ready' });
    await startKiosk();
    await kiosk.findOrder('1', ALICE_PHONE);

    // The collection and the print are awaited first, because the count of dialogs below does not
    // wait.
    await expect.poll(() => collectedUnits(backend)).toEqual([2]);
    await expect.poll(() => printer.textJobs()).toEqual([expect.stringContaining('Alice Morgan')]);
    expect(await page.getByRole('dialog').count()).toBe(0);
  },
);

test('an order that was voided meanwhile is not collected, and a print leaves its page in view', async ({
  page,
  backend,
  kiosk,
  startKiosk,
}) => {
  const [{ pageId }] = (await storedSettings(backend)).pages;
  const print = { type: 'print', payload: await templateId(backend, 'Print', 'Receipt') };
  const Template = JSON.stringify([{ Text: '{FirstName} owes {OutstandingBalance}' }]);
  await backend.patch('PrintTemplates', 'Receipt', { Template });
  // Both buttons go on the stored page whose ID the paid action leads to, so the kiosk shows them
  // once the order is found.
  const buttons = [
    { name: 'Print', actions: [print] },
    { name: 'Take', actions: [COLLECT] },
  ];
  await changeSettings(backend, { pages: [Object.assign({ pageId }, { buttons })] });
  await oncePaid(backend, { type: 'goto', payload: pageId });
  const order = await addOrder(backend, { state: 'ready' });
  const { printed } = await refuseLateWindows(page);
  await startKiosk();
  await kiosk.findOrder('1', ALICE_PHONE);
  await kiosk.press('Print');
  // The balance of $0.00 comes from filling in the template set above, so the order is already
  // paid.
  await expect.poll(printed).toEqual([expect.stringContaining('Alice owes $0.00')]);
  // Not every browser ends the full screen by itself when it prints.
  await page.evaluate(() => document.fullscreenElement && document.exitFullscreen());
  // The end of full screen through a print must not count as an attempt to leave, which would put
  // the exit pad over the page.
  await expect(kiosk.exitPad).toBeHidden();
  // The order is voided after the kiosk has loaded it, so Take is pressed on a copy that is out of
  // date. The stored state has to decide.
  await backend.patch('Transactions', order.TransactionId, { TransactionStatuses: [{ Status: STATUS.VOIDED }] });
  await kiosk.press('Take');
  await expect(page.getByText('Please see our staff about this order.')).toBeVisible();
  expect(await collectedUnits(backend)).toEqual([0]);
});
