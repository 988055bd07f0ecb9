/*
 * Checks the messages on a customer's page: mailed receipts, bounced addresses and texts. Messages
 * are seeded in the backend or sent from the page, then read, resent or deleted there, while the
 * backend's outbox and records show what really happened. Whether a message is still pending
 * decides if it can be deleted, so the tests control its sending time or move the backend's clock.
 */
import { liftFinger } from '../../deliberate-presses';
import { expect } from '../../fixtures';
import { expectAccessible } from '../../screen-checks';
import { orderShirts, test } from './fixtures';

const ADDRESS = 'alice.morgan@example.com';
const IN_AN_HOUR = () => new Date(Date.now() + 3_600_000).toISOString();

test('a mailed receipt is read, resent, and deleted while it waits', async ({
  page,
  backend,
  signIn,
  shell,
  contact,
}) => {
  await orderShirts(backend, 'Alice Morgan');
  await signIn();
  await contact.open('Alice Morgan');
  await contact.list.rows.getByRole('button', { name: 'Transaction actions' }).click();
  await page.getByRole('menuitem', { name: /^Email/ }).click();
  // A double click must still queue a single email, which the next line counts.
  await page.getByRole('menuitem', { name: 'Receipt' }).dblclick({ position: { x: 20, y: 24 } });
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
  const [{ QueuedEmailId, ContactId }] = (await backend.outbox()).emails;
  await backend.patch('QueuedEmails', String(QueuedEmailId), {
    AttachmentFileName: 'Receipt',
    AttachmentCopy: '<p>One shirt</p>',
  });
  // Due in an hour, so it stays pending and can be deleted, unlike the receipt, which has been
  // sent.
  await backend.add('QueuedEmails', {
    ContactId,
    Recipient: ADDRESS,
    Subject: 'Later',
    DeliveryStatus: 0,
    DateToSend: IN_AN_HOUR(),
  });

  await contact.tab('Emails').click();
  await expect(contact.rows).toContainText([/Later.*Pending/s, /Invoice for order.*Sent/s]);
  await contact.button('View email').last().click();
  await expect(page.locator('email-preview')).toContainText('Hi Alice, thank you for choosing us.');
  await shell.answer('View attachment');
  const source = String(await page.getByTitle('Receipt.pdf').getAttribute('src'));
  // Fetches the attachment inside the page, through the address that the viewer uses. It must
  // yield a PDF while the viewer is open and fail once that is closed, so the document does not
  // linger.
  const read = () => page.evaluate(async (url) => (await fetch(url)).text(), source);
  expect(await read()).toMatch(/^%PDF.*One shirt/s);
  await shell.answer('Close');
  await expect(page.locator('pdf-viewer-dialog')).toBeHidden();
  await expect(read()).rejects.toThrow();
  await shell.answer('Close');

  await backend.fail({ path: 'QueuedEmails', method: 'DELETE', status: 200, body: null, times: 1 });
  await contact.button('Delete').click();
  await expect(shell.toast('Could not delete the message')).toBeVisible();
  await contact.button('Delete').click();
  await expect(contact.rows).toHaveCount(1);

  await liftFinger(page);
  await contact.button('Resend email').click();
  await shell.answer('Resend');
  await expect(contact.rows).toContainText(['Pending', 'Sent']);
  // The resent email goes out while the page still offers Delete for it. The backend has to
  // refuse, and the row then turns to Sent.
  await backend.advance(1);
  await contact.button('Delete').click();
  await expect(shell.toast('Sorry this message has already been sent and cannot be deleted.')).toBeVisible();
  await expect(contact.rows).toContainText(['Sent', 'Sent']);
});

test('a bounced address is flagged until it is unblocked', async ({ page, backend, signIn, shell, contact }) => {
  // The detail contains angle brackets and must appear as plain text, not be swallowed as a tag.
  await backend.add('SuppressedEmails', { Email: ADDRESS, Status: 20, Detail: '550 <a@b> unknown' });
  await backend.patch('Contacts', 'Alice Morgan', { Email: `home@example.com, ${ADDRESS}` });
  await signIn();
  await contact.open('Alice Morgan');
  await contact.tab('Loyalty points').click();
  await expect(contact.root).toContainText('No loyalty points activity yet.');

  await contact.button(/^Email delivery problem/).click();
  await expect(page.getByRole('dialog')).toContainText('Provider detail: 550 <a@b> unknown');
  await shell.answer('Unblock');
  await expect.poll(() => backend.records('SuppressedEmails')).toEqual([]);
  await expect(contact.button(/^Email delivery problem/)).toBeHidden();
  // Two health requests are the limit for the whole visit, tab change and dialog included.
  expect(await backend.calls('QueuedEmails/EmailHealth')).toHaveLength(2);
});

test('texts are a table or a conversation, and a deleted one hides no other', async ({ backend, signIn, contact }) => {
  const { ContactId } = await backend.record('Contacts', 'Alice Morgan');
  for (let number = 1; number <= 23; number++) {
    const DateToSend = new Date(2026, 0, number).toISOString();
    // Even numbers are received, odd ones sent, and text 23 alone is pending, so a single Delete
    // button exists.
    const state = { Direction: number % 2 ? 0 : 1, DeliveryStatus: number === 23 ? 0 : 10 };
    await backend.add('QueuedTextMessages', { ContactId, DateToSend, Copy: `Text ${number}.`, ...state });
  }
  await signIn();
  await contact.open('Alice Morgan');
  await contact.tab('Text messages').click();
  await expect(contact.rows.nth(1)).toContainText(/—\s*Received/);
  await contact.button('Delete').click();
  // Newest first, ten to a page: without 23 the first page runs from 22 to 13, and the next from
  // 12 to 3.
  await expect(contact.rows.last()).toContainText('Text 13.');
  await contact.button('Next page').click();
  await expect(contact.rows.first()).toContainText('Text 12.');
  await expect(contact.rows).toHaveCount(10);

  await contact.root.getByRole('button', { name: 'Show as conversation' }).click();
  const bubbles = contact.root.getByRole('list', { name: 'Messages' }).locator('p');
  await expect(bubbles).toHaveCount(22);
  await expectAccessible(contact.root.page(), 'contact mat-tab-header');
  await contact.tab('Emails').click();
  await contact.tab('Text messages').click({ position: { x: 30, y: 20 } });
  // Coming back starts again with the newest ten, oldest on top. Loading adds 12 to 3, then 2 and
  // 1, after which the button has nothing left to fetch.
  await expect(bubbles.first()).toHaveText('Text 13.');
  await contact.button('Load older messages').click();
  await expect(bubbles.first()).toHaveText('Text 3.');
  await contact.button('Load older messages').click();
  await expect(bubbles).toHaveCount(22);
  await expect(contact.button('Load older messages')).toBeHidden();
});
