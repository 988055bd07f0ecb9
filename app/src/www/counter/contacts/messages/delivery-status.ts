/*
 * Turns the delivery status of an e-mail into a short name or a longer explanation. Both come from
 * one table, read through a single lookup with a fallback, so the pipe and the dialog texts agree.
 * The pipe gives plain text, while explainStatus gives HTML and can add the provider's detail.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { escapeHtml } from '@core/utilities/escape-html';
import { DeliveryStatus } from '@model/messaging/queued-message';

/**
 * Shared by the bounced and the spam texts, which have the same consequence for the address.
 */
const SUPPRESSED = 'Future emails to this address are suppressed until it is unblocked.';

/**
 * Record requires an entry for each status, so a status added to the enum does not compile until
 * it has texts here. The name comes first and the description second, and the two functions below
 * rely on that order.
 */
const STATUS_TEXTS: Record<DeliveryStatus, [name: string, description: string]> = {
  [DeliveryStatus.Pending]: ['Pending', 'Queued and waiting to be sent.'],
  [DeliveryStatus.Sent]: ['Sent', 'Handed to the email provider for delivery.'],
  [DeliveryStatus.Deferred]: [
    'Deferred',
    "The recipient's mail server temporarily delayed delivery. It will be retried automatically.",
  ],
  [DeliveryStatus.Bounced]: [
    'Bounced',
    `Permanent delivery failure — the recipient's mail server rejected the email (bounce). ${SUPPRESSED}`,
  ],
  [DeliveryStatus.Blocked]: [
    'Blocked',
    "The recipient's mail server blocked the email before it reached the inbox. Future emails to this address may be suppressed until it is unblocked.",
  ],
  [DeliveryStatus.Dropped]: [
    'Dropped',
    'The email provider did not attempt delivery because this address is on a suppression list (from a previous bounce, block or spam report). Unblock the address to resume delivery.',
  ],
  [DeliveryStatus.Delivered]: ['Delivered', "The recipient's mail server accepted the email."],
  [DeliveryStatus.Opened]: ['Opened', 'The email was delivered and the recipient opened it.'],
  [DeliveryStatus.Clicked]: ['Clicked', 'The email was delivered and the recipient clicked a link in it.'],
  [DeliveryStatus.MarkedAsSpam]: ['Marked as spam', `The recipient marked the email as spam. ${SUPPRESSED}`],
};

/**
 * The type promises an entry, but a value received at run time may lie outside the enum. Such a
 * status is shown with the texts of Sent instead of failing.
 */
const textsOf = (status: DeliveryStatus) => STATUS_TEXTS[status] ?? STATUS_TEXTS[DeliveryStatus.Sent];

export function emailStatusName(status: DeliveryStatus): string {
  return textsOf(status)[0];
}

function emailStatusDescription(status: DeliveryStatus): string {
  return textsOf(status)[1];
}

/** HTML for a dialog. The detail is the mail provider's own text, so it is escaped. */
export function explainStatus(status: DeliveryStatus, detail: string | null | undefined): string {
  // Only the detail is escaped, because the descriptions are constants from the table above. A
  // detail containing an angle bracket therefore appears as typed, and a null or empty one leaves
  // the description alone, without the line breaks.
  return emailStatusDescription(status) + (detail ? `<br/><br/>Provider detail: ${escapeHtml(detail)}` : '');
}

@Pipe({ name: 'deliverystatus' })
export class DeliveryStatusPipe implements PipeTransform {
  /**
   * Without a form the pipe gives the name, so Bounced reads "Bounced"; with 'explanation' it
   * gives the description without the provider's detail.
   */
  transform(status: DeliveryStatus, form?: 'explanation'): string {
    return form ? emailStatusDescription(status) : emailStatusName(status);
  }
}
