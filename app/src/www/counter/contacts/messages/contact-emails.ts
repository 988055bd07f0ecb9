/*
 * Lists the e-mails of the current contact on top of MessageTab, which is given a queue
 * description naming the controller, the list and how to create and identify a message. From a row
 * the user can read the delivery status, preview the e-mail or resend it. A resend asks for
 * confirmation, makes one call and puts the new message at the head of the list.
 */
import { Component, inject } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { filled } from '@model/entity';
import { DeliveryStatus, type QueuedEmail } from '@model/messaging/queued-message';
import { ModelFactory } from '@model/model-factory';
import { markup } from '@model/tags/markup';
import { KIT } from '@shared/kit';
import { PagedTable } from '../paging/paged-table';
import { DeliveryStatusPipe, emailStatusName, explainStatus } from './delivery-status';
import { EmailPreview } from './email-preview';
import { type MessageQueue, MessageTab } from './message-tab';

/**
 * Partial because Sent has no tone: the e-mail was handed over, but neither delivered nor failed.
 */
const TONES: Partial<Record<DeliveryStatus, string>> = {
  [DeliveryStatus.Pending]: 'warning',
  [DeliveryStatus.Deferred]: 'warning',
  [DeliveryStatus.Bounced]: 'error',
  [DeliveryStatus.Blocked]: 'error',
  [DeliveryStatus.Dropped]: 'error',
  [DeliveryStatus.MarkedAsSpam]: 'error',
  [DeliveryStatus.Delivered]: 'success',
  [DeliveryStatus.Opened]: 'success',
  [DeliveryStatus.Clicked]: 'success',
};

/** The current contact's e-mails, with how far each has come. */
@Component({
  selector: 'contact-emails',
  imports: [DeliveryStatusPipe, KIT, PagedTable],
  host: { class: 'page' },
  templateUrl: './contact-emails.html',
  styleUrl: '../paging/paged-rows.scss',
})
export class ContactEmails extends MessageTab<QueuedEmail> {
  readonly #dialogs = inject(DialogProvider);

  protected readonly tones = TONES;
  protected readonly queue: MessageQueue<QueuedEmail> = {
    controller: 'QueuedEmails',
    listName: 'Emails',
    create: inject(ModelFactory).createQueuedEmail,
    // Tells rows apart by their own id, since one recipient and subject can appear repeatedly
    // after a resend.
    idOf: (email) => email.QueuedEmailId,
  };

  protected showStatusDetail({ DeliveryStatus: status, DeliveryStatusDetail: detail }: QueuedEmail): void {
    // The explanation is HTML in which the provider's detail is already escaped, so it must not be
    // escaped a second time.
    this.#dialogs.showMessage(emailStatusName(status), explainStatus(status, detail), 'Close');
  }

  protected previewEmail(email: QueuedEmail): void {
    this.#dialogs.openNarrowVarHeight(EmailPreview).componentRef?.setInput('email', email);
  }

  protected async resendEmail({ QueuedEmailId, Subject, Recipient }: QueuedEmail): Promise<void> {
    // The text is built as HTML through the markup tag, because subject and recipient are free
    // text. Missing ones become empty strings rather than the word null.
    const text = markup`Resend "${Subject ?? ''}" to ${Recipient ?? ''}?`.html;
    if (!(await this.#dialogs.confirm({ title: 'Resend email', text, yes: 'Resend' }))) return;

    // The back-end cannot tell a repeated call from a second resend.
    const call = this.http.send<object>({
      method: 'POST',
      path: 'QueuedEmails/Resend',
      body: QueuedEmailId,
      retryOnFailure: false,
    });
    const outcome = await this.busy.during(call);
    // An answer with an empty reply is also a failure, since there would be no message to add to
    // the list.
    if (outcome?.kind !== 'answered' || !outcome.reply) {
      this.toasts.toastError('Could not resend the email.');
      return;
    }
    // The reply is plain data, so it is filled into a new model object before it joins the rows.
    // Adding it at the head shows the resend without reading the list again.
    this.list.prepend(filled(this.queue.create(), outcome.reply));
    this.toasts.toast(`Email queued — it will be resent to ${Recipient} within a minute.`);
  }
}
