import type { TestCompany } from '@backend/testing/controls-client';
import { expect, test } from '../fixtures';
import { TextReplies } from '../pages/text-replies';
import { expectShownAsText, hostile, hostileNote, TAG } from './hostile-text';

const [CUSTOMER, ITEM, NOTE] = [hostile('Customer'), hostile('Item'), hostileNote('Note')];

test.describe.configure({ timeout: 360_000 });

/** An unpaid order whose every text is hostile. */
async function addHostileOrder(backend: TestCompany): Promise<{ TransactionId: string }> {
  const ExtraData = JSON.stringify([{ Key: 'Rail', Value: hostile('Rail') }]);
  await backend.patch('Items', 'Shirt', { Name: ITEM });
  await backend.patch('Contacts', 'Alice Morgan', { DisplayName: CUSTOMER, FirstName: CUSTOMER, LastName: '' });
  const order = await backend.addOrder({ customer: CUSTOMER, lines: [{ item: ITEM, notes: NOTE }] });
  return backend.call('PUT', 'Transactions/1', { ...order, Notes: hostileNote('Remark'), ExtraData });
}

test("a customer's reply stays text on both reply pages and in the inbox", async ({ page, backend, signIn }) => {
  const { TransactionId } = await addHostileOrder(backend);
  await backend.call('POST', 'queuedtextmessages', { TransactionId, Recipient: '+61-491570006', Copy: '{ReplyLink}' });
  const lastText = async (field: string) => String((await backend.outbox()).texts.at(-1)?.[field]);
  await page.setViewportSize({ width: 375, height: 800 });

  await page.goto(await lastText('Copy'));
  await page.getByLabel('Your reply').fill(hostileNote('Reply'));
  await expect(page.getByRole('alert')).toHaveText('Please keep your reply short enough to fit in one text message.');
  const reply = `<img src=x class=planted> ${TAG} {ReplyLink} سلام 🧺`;
  await page.getByLabel('Your reply').fill(reply);
  await page.getByRole('button', { name: 'Send reply' }).click();
  await expect(page.getByRole('listitem').last()).toContainText(reply);
  await expectShownAsText(page, "the customer's page");

  await page.goto(new URL(await lastText('StoreReplyLink')).pathname);
  await expect(page.getByRole('listitem').last()).toContainText(reply);
  await expectShownAsText(page, "the store's page", 'Customer');

  await signIn({ at: 'tools' });
  const replies = new TextReplies(page);
  await replies.open();
  await expect(replies.messages.last()).toContainText(reply);
  await expectShownAsText(page, 'the inbox', 'Customer');
});
