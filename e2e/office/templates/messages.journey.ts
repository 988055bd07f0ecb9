import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import type { RecordSettings } from '../../pages/record-settings';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { expectAccessible } from '../../screen-checks';
import { desktopTest, expect, test } from './fixtures';

const DAY_MS = 24 * 60 * 60 * 1000;

async function addAction(settings: RecordSettings, name: string, type: string, using: string, template: string) {
  await settings.addAction(name);
  await settings.choose('Action type', type);
  await settings.choose(using, template);
}

test('a mail with a PDF and a calendar event follows a sale, and its page cannot be deleted @abroad @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  settings,
  sellShirt,
}) => {
  test.slow();
  await signIn({ at: 'settings/pagetemplates' });
  await settings.addTemplate('Docket');
  await settings.tab('Template');
  await settings.typeRichText('For {LastName}');
  await expectAccessible(page, 'html-editor .tox-statusbar');
  await settings.save();

  await shell.goTo('settings/emailtemplates');
  await settings.expectOpen('Receipt');
  await settings.addTemplate('Thanks');
  await settings.field('Reply to email').fill('shop@harbour.example');
  await settings.field("Sender's name").fill('Harbour');
  await expectAccessible(page, 'email-details');
  await settings.saveButton.click();
  await expect(shell.toast('Please enter all the data before saving.')).toBeVisible();
  await settings.field('Subject').fill('Thank you');
  await page.getByRole('radio', { name: 'HTML email' }).click();
  await settings.typeRichText('Hi {FirstName}');
  await settings.tab('Attachment');
  await settings.box('Add PDF attachment').check();
  await settings.field('PDF attachment file name').fill('docket');
  await settings.choose('Attachment page template', 'Docket');
  await settings.box('Add calendar attachment').check();
  await settings.field('Event summary').fill('Collect your order');
  await settings.choose('Event', 'Transaction due date');
  await settings.save();
  // A customer cannot fill a transaction's page.
  await settings.tab('General');
  await settings.choose('Email type', 'Customer');
  await settings.saveButton.click();
  await expect(settings.select('Attachment page template')).toHaveAttribute('aria-invalid', 'true');

  await shell.goTo('settings/actions');
  await addAction(settings, 'Thank them', 'Send email', 'Email using', 'Thanks');
  await expectAccessible(page, 'action-details');
  await settings.save();
  await expect(settings.row('Thank them')).toContainText('Send email - New trn added');
  await sellShirt();
  await till.summary.finish();

  await expect.poll(() => backend.calls('queuedemails')).toMatchObject([{ method: 'POST' }]);
  const [mail] = (await backend.outbox()).emails;
  expect(mail['Copy']).toContain('<p>Hi Alice</p>');
  expect(mail['AttachmentCopy']).toContain('For Morgan');
  expect(JSON.stringify(mail['AttachmentOptions'])).toMatch(/Collect your order.*DtStart/);

  await shell.goTo('settings/pagetemplates');
  await settings.row('Docket').getByRole('button', { name: 'Delete page template' }).click();
  await shell.answer('Yes delete');
  await expect(shell.toast('referenced as an email attachment and cannot be deleted')).toBeVisible();
  await expect(settings.row('Docket')).toBeVisible();
});

test('an action that was not stored is not listed, and one on a register is not deleted', async ({
  page,
  backend,
  signIn,
  shell,
  settings,
}) => {
  await signIn({ at: 'settings/actions' });
  await backend.fail({ path: 'Actions', status: 200, body: null, times: 1 });
  await settings.press('Add new action');
  await page.getByRole('dialog').getByRole('textbox').fill('Second try');
  await shell.answer('Add');
  await expect(shell.toast('Could not save')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(settings.row('Second try')).toBeHidden();
  await settings.saveButton.click();
  await shell.answer('Yes, add now');
  await expect(shell.toast('Action added to the register')).toBeVisible();
  await settings.row('Second try').getByRole('button', { name: 'Delete action' }).click();
  await expect(shell.toast('Error deleting action. Action is used')).toBeVisible();

  // The print template that it holds is no e-mail template.
  await settings.open('Print receipt');
  await settings.choose('Action type', 'Send email');
  await settings.saveButton.click();
  await expect(shell.toast('Please enter all required data')).toBeVisible();
});

test('a delayed mail counts from the due date @abroad', async ({
  page,
  backend,
  signIn,
  till,
  settings,
  sellShirt,
}) => {
  await signIn({ at: 'settings/actions' });
  await addAction(settings, 'Remind', 'Send email', 'Email using', 'Ready to collect');
  await settings.choose('Apply to transaction type', 'Invoice');
  await settings.choose('When', 'Send at due date');
  await page.getByRole('switch', { name: 'Delay sending' }).click();
  await page.getByRole('spinbutton', { name: 'days' }).fill('2');
  await settings.save();
  await sellShirt();
  await till.summary.finish();

  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
  const [[mail], [sale]] = [(await backend.outbox()).emails, await backend.sales()];
  expect((Date.parse(String(mail['DateToSend'])) - Date.parse(String(sale['DueDateTime']))) / DAY_MS).toBeCloseTo(2, 1);
});

test('handing back the last unit runs the actions of a completed order', async ({
  backend,
  signIn,
  shell,
  history,
  settings,
}) => {
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }], state: 'ready' });
  await signIn({ at: 'settings/actions' });
  await addAction(settings, 'Farewell', 'Send email', 'Email using', 'Receipt');
  await settings.choose('Trigger action', 'Transaction completed (done + collected + paid)');
  await settings.save();

  await shell.goTo('transactionhistory');
  await history.search('1-1/0');
  await shell.answer('Collection');
  await shell.answer('Mark collected');
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
});

test('a mail upon "Transaction confirmed" goes to who has booked', async ({
  page,
  backend,
  signIn,
  shell,
  settings,
}) => {
  await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }], type: 2, confirmed: false });
  await signIn({ at: 'settings/actions' });
  await addAction(settings, 'See you', 'Send email', 'Email using', 'Receipt');
  await settings.choose('Trigger action', 'Transaction converted to an invoice');
  await settings.save();
  const stored = await backend.record<{ ExtraData: string }>('Actions', 'See you');
  expect(JSON.parse(stored.ExtraData), 'nobody could choose a type').toMatchObject({ TransactionType: -1 });
  await settings.choose('Trigger action', 'Transaction confirmed');
  await expect(settings.select('Apply to transaction type')).toHaveText('All transaction types');
  await settings.save();

  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  await dialog.choose('Confirm');
  await shell.answer('Yes, confirm');
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
});

test('a text with a reply link goes out when the work is done', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  settings,
  sellShirt,
}) => {
  test.slow();
  await signIn({ at: 'settings/textmessagetemplates' });
  await settings.addTemplate('Done');
  await settings.field('Sender ID').fill('Harbour Co');
  await expect(page.getByText('No space. Max length 11')).toBeVisible();
  await settings.field('Sender ID').fill('Harbour');
  await settings.tab('Template');
  const message = settings.field('Text message template');
  await message.fill('Hi !');
  await message.press('ArrowLeft');
  await settings.insertTag('Add tag', 'FirstName');
  await settings.press('Add reply link');
  await settings.press('Add reply link');
  await expect(message).toHaveValue('Hi {FirstName}!\nReply: {ReplyLink}');
  await expect(page.getByText('Total credits: 1')).toBeVisible();
  await settings.save();

  await shell.goTo('settings/actions');
  await addAction(settings, 'Tell them', 'Send text message (SMS)', 'Text message using', 'Done');
  await settings.choose('Trigger action', 'Transaction done');
  await settings.save();
  await sellShirt();
  await till.summary.choose('Mark done!');
  await shell.answer('Mark done');

  await expect(shell.toast(/queued to send. Remaining balance: \d+/)).toBeVisible();
  expect(await backend.calls('queuedtextmessages')).toMatchObject([{ method: 'POST' }]);
  expect((await backend.outbox()).texts[0]['Copy']).toMatch(/^Hi Alice!\nReply: /);
});

test('each template shows its own choices, and the list changes only with what was stored', async ({
  page,
  backend,
  signIn,
  shell,
  settings,
}) => {
  await signIn({ at: 'settings/textmessagetemplates' });
  await settings.expectOpen('Ready to collect');
  await page.getByRole('radio', { name: 'Include by category' }).click();
  await page.locator('categories-selector').getByRole('checkbox').first().check();
  await settings.choose('Select recipient', 'Custom recipient');
  await settings.field('Recipient phone number').fill('12345');
  await settings.saveButton.click();
  await expect(shell.toast('Please enter all the data before saving.')).toBeVisible();
  await settings.field('Recipient phone number').fill('123456');
  await settings.save();

  await settings.open('Collection reminder');
  await expect(page.getByRole('radio', { name: 'Include all transactions' })).toBeChecked();
  await backend.fail({ path: 'TextMessageTemplates', status: 200, body: null, times: 1 });
  await settings.field('Text message template name').fill('Reminder');
  await settings.save();
  await expect(shell.toast('Could not save')).toBeVisible();
  await expect(settings.row('Collection reminder')).toBeVisible();
  await settings.field('Text message template name').press('Enter');
  await expect(settings.row('Reminder')).toBeVisible();

  await settings
    .row('Ready to collect')
    .getByRole('button', { name: /^Duplicate/ })
    .click();
  await settings.expectOpen('Ready to collect copy');
  const [source, reminder, , copy] = await backend.records('TextMessageTemplates');
  expect(reminder).toMatchObject({ Name: 'Reminder', Categories: '[]', Recipient: '' });
  expect(JSON.parse(String(source['Categories']))).toHaveLength(1);
  expect(copy).toMatchObject({ Categories: source['Categories'], Recipient: '123456' });
  expect(copy['TextMessageTemplateId']).not.toBe(source['TextMessageTemplateId']);

  await settings
    .row('Ready to collect copy')
    .getByRole('button', { name: /^Delete/ })
    .click();
  await shell.answer('Yes delete');
  await expect(settings.row('Ready to collect copy')).toBeHidden();
  await settings.expectOpen('Ready to collect');

  await shell.goTo('settings/emailtemplates');
  await settings.expectOpen('Receipt');
  await settings.choose('Select recipient', 'Custom recipient');
  await settings.field('Custom recipient email').fill('nonsense');
  await settings.saveButton.click();
  await expect(shell.toast('Please enter a valid recipient email.')).toBeVisible();
  expect(await backend.record('EmailTemplates', 'Receipt')).toMatchObject({ RecipientType: 0 });
});

test('an HTML mail keeps its styles through an edit, and a script is refused', async ({
  page,
  backend,
  signIn,
  settings,
}) => {
  await signIn({ at: 'settings/emailtemplates' });
  await settings.expectOpen('Receipt');
  await settings.tab('Template');
  await settings.typeRichText('Cheers');
  await settings.save();
  expect((await backend.record('EmailTemplates', 'Receipt'))['Template']).toMatch(/<style>\s*\.trdetail.*Cheers/s);

  await page.getByRole('radio', { name: 'Text email' }).click();
  await settings.field('Text email template').fill('<SCRIPT>steal()</SCRIPT>');
  const alerted = page.waitForEvent('dialog').then(async (alert) => {
    await alert.dismiss();
    return alert.message();
  });
  await settings.saveButton.click();
  expect(await alerted).toContain('you are using script tag');
  expect(await backend.calls('EmailTemplates')).toHaveLength(1);
});

test('a menu without templates leads to the page that adds one', async ({
  page,
  backend,
  signIn,
  till,
  settings,
  sellShirt,
}) => {
  await backend.remove('HttpRequestTemplates', 'Book a courier');
  await signIn();
  await sellShirt();
  await till.summary.choose('Call API');
  await page.getByRole('menuitem', { name: 'Add httpRequest template' }).click();
  await expect(page).toHaveURL('/app/settings/apitemplates');
  await expect(settings.saveButton).toBeHidden();
  await settings.addTemplate('First');
});

desktopTest(
  'the desktop program delivers an API template with its tags filled',
  async ({ backend, signIn, shell, till, settings, sellShirt }) => {
    test.slow();
    const server = createServer().listen(0, '127.0.0.1').unref();
    await once(server, 'listening');
    const arrival = once(server, 'request') as Promise<[IncomingMessage, ServerResponse]>;

    await signIn({ at: 'settings/apitemplates' });
    await settings.addTemplate('Notify');
    await settings.tab('API request');
    await settings.choose('Request type', 'POST');
    await settings
      .field('Request URL + parameters')
      .fill(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    await settings.press('Add new header');
    await settings.field('Key').fill('X-Customer');
    await settings.insertTag('Add tag to value', 'LastName');
    await settings.press('Add new header');
    await settings.tab('Body');
    await settings.field('Request body (JSON)').fill('{"name": "{FirstName}"}');
    await settings.save();
    expect(await backend.record('HttpRequestTemplates', 'Notify')).toMatchObject({
      RequestHeaders: '[{"Key":"X-Customer","Value":"{LastName}"}]',
    });

    await shell.goTo('settings/actions');
    await addAction(settings, 'Call them', 'Send API request', 'Call API using', 'Notify');
    await settings.save();
    await sellShirt();
    await till.summary.finish();

    const [request, response] = await arrival;
    expect([request.method, request.headers['x-customer'], await text(request)]).toEqual([
      'POST',
      'Morgan',
      '{"name": "Alice"}',
    ]);
    response.end();
    server.close();
  },
);

test('the web build advises the desktop program for an API action', async ({
  signIn,
  shell,
  till,
  settings,
  sellShirt,
}) => {
  await signIn({ at: 'settings/actions' });
  await addAction(settings, 'Courier', 'Send API request', 'Call API using', 'Book a courier');
  await settings.save();
  await sellShirt();
  await till.summary.finish();
  await expect(shell.toast('Install the app to enable sending API requests')).toBeVisible();
  await expect(shell.toolbar.getByRole('button', { name: 'Notifications: 1' })).toBeVisible();
});
