/*
 * Follows the mails and texts that wait in the backend's outbox while their booking is confirmed,
 * moved and voided in the page. The setup builds a chain that must exist before the booking is
 * confirmed: templates, actions that point to them, and a register that lists the actions. After
 * each step the outbox is polled until it holds the expected wording.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { ActionType } from '@model/templates/action-type';
import { TriggerAction } from '@model/templates/trigger-action';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { addBooking, at, expect, test } from './fixtures';

const BOOKING = 2;

/** A mail and a text for each confirmed booking. Here it is in the past, so they go out long after it. */
async function sendReminders(backend: TestCompany): Promise<void> {
  const Template = 'Hi {FirstName}, see you at {BookingStartTime}';
  const options = { TransactionType: BOOKING, ActionEvent: 1, Delay: { Days: 60 } };
  const { EmailTemplateId } = await backend.add('EmailTemplates', { Name: 'Reminder', Subject: 'Reminder', Template });
  const { TextMessageTemplateId } = await backend.add('TextMessageTemplates', { Name: 'Reminder', Template });
  // Each action carries its template's id, so the templates have to be stored first. The two
  // actions do not depend on each other and are sent together.
  const actions = [
    { Type: ActionType.EMAIL, RecipientId: EmailTemplateId },
    { Type: ActionType.TEXTMESSAGE, RecipientId: TextMessageTemplateId },
  ].map((action) =>
    backend.add('Actions', {
      Name: 'Remind',
      TriggerAction: TriggerAction.TRANSACTION_CONFIRMATION,
      ExtraData: JSON.stringify(options),
      ...action,
    }),
  );
  const ids = (await Promise.all(actions)).map(({ ActionId }) => ActionId);
  // The register names its actions by id, as JSON text, so this waits until both are stored.
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify(ids) });
}

test('what waits to be sent about a booking follows when it moves, and goes when it is voided', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
}) => {
  const waiting = async () => {
    const { emails, texts } = await backend.outbox();
    // Mails come before texts, but both use the same template, so the order does not matter to the
    // comparison.
    return [...emails, ...texts].map(({ Copy }) => Copy);
  };
  await sendReminders(backend);
  // Left unconfirmed, because the confirmation in the page is what sets the messages off.
  await addBooking(backend, 10, { at: at(7), confirmed: false });
  await signIn();
  await calendar.open('Bookings');
  await calendar.cards.click();
  await shell.answer('Confirm booking');
  await shell.answer('Yes, confirm');
  await expect.poll(waiting).toEqual(Array(2).fill('Hi Alice, see you at 10:00 AM'));

  await calendar.drag(calendar.cards, calendar.slot('Chloe', '02:00 PM'));
  await shell.answer('Update booking');
  // Still exactly two. Messages that were added instead of replaced would make four.
  await expect.poll(waiting).toEqual(Array(2).fill('Hi Alice, see you at 02:00 PM'));

  await calendar.close();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  await dialog.choose('Void');
  await shell.answer('Yes, void');
  await expect(shell.toast('Transaction voided')).toBeVisible();
  await expect.poll(waiting).toEqual([]);
});
