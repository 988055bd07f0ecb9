import { Utilities } from '@core/utilities/utilities';
import type { ContactType } from '@model/contact/contact-type';

const TOKEN_LENGTH = 22;

/** A customer's answer that nobody at the store has dismissed yet. */
export interface TextReply {
  QueuedTextMessageId: string;
  ContactId?: string | null;
  ContactType?: ContactType;
  /** What the answered message was about. */
  TransactionId?: string | null;
  /** The customer's name. */
  Sender?: string | null;
  Phone?: string | null;
  DateToSend: string;
  Copy: string;
  InReplyToCopy?: string | null;
}

/** The credits that a typed answer will take, with a stand-in for the link that the back-end adds. */
export function estimateCredits(text: string, { addReplyLink }: { addReplyLink: boolean }): number {
  if (!text.trim()) return 0;
  const replyLine = `\nReply: ${Utilities.getBaseUrl()}/r/${'x'.repeat(TOKEN_LENGTH)}`;
  return Utilities.getMessageLength(addReplyLink ? text + replyLine : text);
}
