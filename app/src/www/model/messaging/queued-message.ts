/*
 * Models the e-mails and text messages that wait to be sent, on a shared base with recipient, text
 * and delivery state. On a fill, both set `Id` to 1 once the source brings the message's own key,
 * and the text message also counts its segments.
 */
import { Utilities } from '@core/utilities/utilities';
import type { Dayjs } from 'dayjs';
import { Entity } from '../entity';

export enum DeliveryStatus {
  Pending = 0,
  Sent = 10,
  Deferred = 15,
  Bounced = 20,
  Blocked = 30,
  Dropped = 40,
  Delivered = 100,
  Opened = 110,
  Clicked = 120,
  MarkedAsSpam = 130,
}

/** A message that the back-end is to send. */
abstract class QueuedMessage extends Entity {
  DeliveryStatus = DeliveryStatus.Pending;
  DeliveryStatusDetail?: string;
  ContactId?: string | null;
  TransactionId?: string | null;
  Recipient?: string;
  Copy?: string;
  DateToSend?: Dayjs | string;
}

export class QueuedEmail extends QueuedMessage {
  override Controller = 'QueuedEmails';
  declare QueuedEmailId: string;
  Subject?: string;
  ReplyToEmail?: string;
  ReplyToName?: string;
  AttachmentFileName?: string;
  AttachmentCopy?: string;
  AttachmentHeader?: string;
  AttachmentFooter?: string;
  /** JSON text. */
  AttachmentOptions?: string;

  protected override rebuild(source: Partial<QueuedEmail>): void {
    this.copyFrom(source);
    // The source is tested, not this model: a fill that lacks the key leaves `Id` as it was
    // copied.
    if (source.QueuedEmailId) this.Id = 1;
  }
}

export class QueuedTextMessage extends QueuedMessage {
  declare QueuedTextMessageId: string;
  Sender?: string;
  Direction?: number;
  /** The segments that `Copy` takes. */
  Count?: number;

  protected override rebuild(source: Partial<QueuedTextMessage>): void {
    this.copyFrom(source);
    if (source.QueuedTextMessageId) this.Id = 1;
    // Runs after the copy because it measures the new `Copy`; it also replaces a `Count` that came
    // with the source.
    this.Count = Utilities.getMessageLength(this.Copy ?? '');
  }
}
