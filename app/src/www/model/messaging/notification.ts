/*
 * Describes a notice by its kind, header and text, with the key of a queued text message where
 * there is one.
 */
import { Entity } from '../entity';

export enum NotificationType {
  SetupIncomplete = 0,
  SoftwareUpdate = 10,
  UseAppForPrints = 11,
  UseAppForAPI = 12,
  MessageFromSoftwareAdmin = 20,
  MessageFromAnotherUser = 30,
  CustomerReply = 70,
}

/** A notice inside the application. */
export class Notification extends Entity {
  declare NotificationType: NotificationType;
  declare Header: string;
  declare Copy: string;
  QueuedTextMessageId: string | null = null;
}
