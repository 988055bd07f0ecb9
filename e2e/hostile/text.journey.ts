/*
 * Sends markup, a formula, template tags and printer codes through the application and checks that
 * they come out as plain text: on staff and visitor screens, in stored records, on paper, in mails
 * and text messages, in an HTTP request and in a CSV file. `addHostileOrder` and
 * `giveHostileNames` plant the texts through the back-end, and `expectShownAsText` judges the
 * screens. Records are looked up by name and renamed on the way, so the order of planting matters,
 * and later steps must use the new names.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { mergeTests } from '@playwright/test';
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import Papa from 'papaparse';
import { test as contacts } from '../counter/contacts/fixtures';
import { expect, test as transactions } from '../counter/saved-transaction/fixtures';
import { test as desktop } from '../desktop/fixtures';
import { TextReplies } from '../pages/text-replies';
import { INNER_ROUTES, LISTED_PAGES } from '../staff-routes';
import { type Visitor, VISITOR_ROUTES } from '../visitor-routes';
import { VISITED_COMPANY, type VisitorsOrder, walkAs } from '../visitors';
import { DRAWER_PULSE, expectShownAsText, FORMULA, hostile, hostileNote, PAPER_CUT, TAG } from './hostile-text';

const test = mergeTests(contacts, transactions);
/**
 * Adds the desktop's fixtures for the one test that prints.
 */
const desktopTest = mergeTests(test, desktop);

/**
 * `CUSTOMER` begins `=1+1 Customer <img`, so the formula stands first, where a spreadsheet would
 * look for it.
 */
const [CUSTOMER, ITEM, NOTE] = [hostile('Customer'), hostile('Item'), hostileNote('Note')];
/** An extra field takes no quotes. */
const LOCKER = hostileNote('Locker').replaceAll(/['"]/g, '');

test.use({ company: { kiosk: true } });
test.describe.configure({ timeout: 360_000 });

/** An unpaid order whose every text is hostile. */
async function addHostileOrder(backend: TestCompany): Promise<VisitorsOrder> {
  // The extra data is JSON in a string within the record. The request template further down reads
  // this entry as `{Ext-Rail}`.
  const ExtraData = JSON.stringify([{ Key: 'Rail', Value: hostile('Rail') }]);
  await backend.patch('Items', 'Shirt', { Name: ITEM });
  await backend.patch('Contacts', 'Alice Morgan', { DisplayName: CUSTOMER, FirstName: CUSTOMER, LastName: '' });
  // Has to follow both renamings, since it names the customer and the item by their new names.
  const order = await backend.addOrder({ customer: CUSTOMER, lines: [{ item: ITEM, notes: NOTE }] });
  // The order is put back whole with two fields replaced, and the answer is handed on for its
  // `TransactionId` and for `walkAs`.
  return backend.call('PUT', 'Transactions/1', { ...order, Notes: hostileNote('Remark'), ExtraData });
}

test('typed text stays text from the cart to the history, and is stored to the letter @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  editor,
  contact,
  dialog,
}) => {
  const { ExtraFieldId } = await backend.add('ExtraFields', { Name: 'Locker', Type: 0, Target: 0 });
  // A register holds its extra fields as a JSON list of ids, so the field must be added first.
  await backend.patch('Registers', 'Front counter', { ExtraFields: JSON.stringify([ExtraFieldId]) });
  await backend.patch('Items', 'Shirt', { Name: ITEM });
  await signIn();

  await till.cart.search('mallory');
  await page.getByRole('option', { name: 'Add new contact' }).click();
  // "Mallory" gives the later searches a plain word to type, while the whole of `CUSTOMER` still
  // follows it for `expectShownAsText` to find.
  await editor.field('Display name').fill(`Mallory ${CUSTOMER}`);
  await editor.field('Last name').fill(CUSTOMER);
  await editor.field('Locker').fill(LOCKER);
  await editor.save();
  await till.grid.pick(ITEM);
  await page.getByRole('button', { name: `Edit ${ITEM}` }).click();
  await page.getByRole('dialog').getByLabel('Notes').fill(NOTE);
  // The note is not asked for here: it is the value of a form field, which `getByText` does not
  // match.
  await expectShownAsText(page, 'the line editor', 'Item');
  await shell.answer('Apply');
  await expectShownAsText(page, 'the cart', 'Customer', 'Item', 'Note');

  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  await expectShownAsText(page, 'the pay page', 'Customer');
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  await expectShownAsText(page, 'the summary', 'Customer');
  await till.summary.finish();
  // `toMatchObject` ignores unnamed fields but not the length of a list, so there must be exactly
  // one sale with one line.
  expect(await backend.sales()).toMatchObject([{ TransactionDetails: [{ Notes: NOTE }] }]);
  expect((await backend.records('Contacts')).at(-1)).toMatchObject({ LastName: CUSTOMER });

  for (const width of [1280, 375]) {
    await page.setViewportSize({ width, height: 800 });
    await dialog.open('Mallory');
    await expectShownAsText(page, `the transaction at ${width} px`, 'Customer', 'Item', 'Note');
    await dialog.choose('Mark all done!');
    // Without labels, only planted elements and sideways scrolling are checked.
    await expectShownAsText(page, `the question at ${width} px`);
    // Cancelling leaves the order as it was, so the narrower second round is asked the same
    // question.
    await shell.answer('Cancel');
    await dialog.close();
  }

  // The loop ends at 375 px, so the wide screen has to be restored for the contact page.
  await page.setViewportSize({ width: 1280, height: 800 });
  await shell.visit('contact');
  await contact.root.locator('finder').getByRole('combobox').fill('Mallory');
  await expectShownAsText(page, 'the finder', 'Customer');
  await page.getByRole('option', { name: CUSTOMER }).click();
  await expect(contact.list.rows).toHaveCount(1);
  await expectShownAsText(page, 'the contact page', 'Customer');
  await contact.choose('Edit Customer');
  await expect(editor.field('Locker')).toHaveValue(LOCKER);
  await expectShownAsText(page, 'the contact editor', 'Customer');
});

/** Every record that has a name, in the store and in the company. */
async function giveHostileNames(backend: TestCompany): Promise<void> {
  const kinds = `Stores Registers PaymentMethods Taxes Categories Layouts PriceBooks ProcessLabels Actions
    SurchargeDiscountLabels EmailTemplates TextMessageTemplates PrintTemplates PageTemplates HttpRequestTemplates`;
  // Splitting at any run of white space also swallows the line break and the indent within the
  // list.
  for (const kind of kinds.split(/\s+/)) {
    const [first] = await backend.records(kind);
    // The first record of each kind is found by its present name and then named after its kind, so
    // `hostile('Stores')` on a screen tells where the text came from.
    await backend.patch(kind, String(first['Name']), { Name: hostile(kind) });
  }
  await backend.patch('Users', backend.users.owner.userId, { DisplayName: hostile('Owner') });
}

test('the names in the settings stay text on every page', async ({ page, backend, signIn, shell }) => {
  await backend.addOrder({ lines: [{ item: 'Trousers' }], state: 'ready' });
  await addHostileOrder(backend);
  await giveHostileNames(backend);
  await signIn();
  await expectShownAsText(page, 'the cart', 'Stores', 'Owner', 'Layouts');

  for (const route of [...LISTED_PAGES.map(({ route }) => route), ...INNER_ROUTES]) {
    await shell.visit(route);
    await expectShownAsText(page, route);
  }
});

test.describe('for visitors', () => {
  test.use({ company: VISITED_COMPANY });

  // One test is declared for each visitor, so a failure names the visitor and does not hold up the
  // others.
  for (const visitor of Object.keys(VISITOR_ROUTES) as Visitor[]) {
    test(`they stay text on every page for ${visitor}`, async ({ page, backend }) => {
      const order = await addHostileOrder(backend);
      await giveHostileNames(backend);
      await backend.patch('Companies', backend.companyId, { Name: hostile('Company') });
      await walkAs(visitor, { page, backend, order }, (address) => expectShownAsText(page, address));
    });
  }
});

desktopTest(
  'it stays text on the receipt and the label, and in the mail, the text message, the request and the export',
  async ({ page, backend, printer, signIn, contact, history, dialog }) => {
    // Port 0 lets the system pick a free port, and `unref` keeps a server left open by a failed
    // test from holding up the process.
    const courier = createServer().listen(0, '127.0.0.1').unref();
    // The address, and with it the port for the template, is known only once the server listens.
    await once(courier, 'listening');
    // Listens before the request is made, since `once` does not report an event that has already
    // passed. It is awaited only after the application has made the call.
    const arrival = once(courier, 'request') as Promise<[IncomingMessage, ServerResponse]>;
    await backend.patch('HttpRequestTemplates', 'Book a courier', {
      Template: `http://127.0.0.1:${(courier.address() as AddressInfo).port}/jobs?name={DisplayName}`,
      RequestBody: '{"name": "{DisplayName}", "notes": "{Notes}", "rail": "{Ext-Rail}"}',
    });
    for (const template of ['Receipt', 'Garment labels']) {
      await backend.patch('PrintTemplates', template, { PrinterInterface: 2, PrinterName: printer.address });
    }
    await addHostileOrder(backend);
    await signIn();
    await dialog.open(CUSTOMER);
    await expectShownAsText(page, 'the transaction', 'Customer', 'Item', 'Note', 'Remark');

    // The printer's jobs are read by position: the receipt is job 0 and the labels are job 1, so
    // they must be printed in this order.
    for (const [position, template] of ['Receipt', 'Garment labels'].entries()) {
      await dialog.choose('Print using...', template);
      // Waits for the job, and shows that a tag within a typed text is printed as it stands and
      // not filled in.
      await expect.poll(() => printer.textJobs()[position]).toContain(TAG);
      // The note carries both printer codes, which a printer would obey if they reached it
      // unchanged.
      expect.soft(printer.textJobs()[position].includes(DRAWER_PULSE), `${template} opens the drawer`).toBe(false);
      expect.soft(printer.textJobs()[position].includes(PAPER_CUT), `${template} is cut short`).toBe(false);
    }

    await dialog.choose('Call API using...', 'Book a courier');
    const [request, response] = await arrival;
    // `request.url` is only a path, so it needs a base to be parsed. Exactly one pair may come
    // out: an unescaped `&` or `#` in the name would end the value early.
    expect.soft([...new URL(String(request.url), 'http://courier').searchParams]).toEqual([['name', CUSTOMER]]);
    // The template puts its tags between JSON quotes, so the quotes and backslashes in these texts
    // must be escaped for the body to parse and to match.
    expect.soft(await json(request)).toEqual({ name: CUSTOMER, notes: hostileNote('Remark'), rail: hostile('Rail') });
    response.end();
    courier.close();

    await dialog.choose('Text message using...', 'Ready to collect');
    await expect.poll(async () => (await backend.outbox()).texts.at(0)?.['Copy']).toContain(`Hi ${CUSTOMER}, order`);
    await dialog.choose('Email using...', 'Receipt');
    await expect.poll(async () => (await backend.outbox()).emails.at(0)?.['Copy']).toContain('&lt;img');
    // Ignores case because the planted tag is spelled `Src`, and a browser reads it all the same.
    expect.soft((await backend.outbox()).emails[0]['Copy']).not.toMatch(/<img src=x|<script/i);
    await dialog.close();

    // Begins to wait before the export is chosen, so that a quick download is not missed.
    const download = page.waitForEvent('download');
    await history.list.choose('Export', 'CSV');
    const csv = await readFile(await (await download).path(), 'utf8');
    // The delimiter is fixed, as Papa Parse would otherwise guess it from contents that are full
    // of punctuation.
    const cells = Papa.parse<string[]>(csv, { delimiter: ',' }).data.flatMap((row) => row.map((cell) => cell.trim()));
    // A leading apostrophe makes a spreadsheet take the cell as text: `=1+1 Customer` is exported
    // as `'=1+1 Customer`.
    expect.soft(cells).toEqual(expect.arrayContaining([`'${CUSTOMER}`, `'${ITEM}`, `'${NOTE}`]));
    expect.soft(cells.filter((cell) => cell.startsWith(FORMULA))).toEqual([]);

    await history.box.fill(FORMULA);
    await page.getByRole('option', { name: CUSTOMER }).click();
    await contact.tab('Emails').click();
    await contact.button('View email').click();
    await expect(page.locator('email-preview')).toContainText(`Hi ${CUSTOMER}, thank you`);
    await expectShownAsText(page, 'the mail', 'Item', 'Note');
  },
);

test("a customer's reply stays text on both reply pages and in the inbox", async ({ page, backend, signIn }) => {
  const { TransactionId } = await addHostileOrder(backend);
  // The message is nothing but the tag, so the text that goes out is the link itself and can be
  // opened as an address.
  await backend.call('POST', 'queuedtextmessages', { TransactionId, Recipient: '+61-491570006', Copy: '{ReplyLink}' });
  // Reads the outbox anew at each call, so it gives the latest text at that moment.
  const lastText = async (field: string) => String((await backend.outbox()).texts.at(-1)?.[field]);
  await page.setViewportSize({ width: 375, height: 800 });

  await page.goto(await lastText('Copy'));
  // The 10,000 letters of this note go far beyond one text message, so the page has to refuse it
  // before the shorter reply is tried.
  await page.getByLabel('Your reply').fill(hostileNote('Reply'));
  await expect(page.getByRole('alert')).toHaveText('Please keep your reply short enough to fit in one text message.');
  // Holds tags that the back-end fills in its own messages, `{ReplyLink}` among them; in a reply
  // they must come back unfilled.
  const reply = `<img src=x class=planted> ${TAG} {ReplyLink} سلام 🧺`;
  await page.getByLabel('Your reply').fill(reply);
  await page.getByRole('button', { name: 'Send reply' }).click();
  await expect(page.getByRole('listitem').last()).toContainText(reply);
  await expectShownAsText(page, "the customer's page");

  // Only the path is used, so the page opens on the address under which the test runs.
  await page.goto(new URL(await lastText('StoreReplyLink')).pathname);
  await expect(page.getByRole('listitem').last()).toContainText(reply);
  await expectShownAsText(page, "the store's page", 'Customer');

  await signIn({ at: 'tools' });
  const replies = new TextReplies(page);
  await replies.open();
  await expect(replies.messages.last()).toContainText(reply);
  await expectShownAsText(page, 'the inbox', 'Customer');
});
