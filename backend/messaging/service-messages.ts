import { outsideCompanies } from '../accounts/short-links';
import type { Context } from '../frame/context';
import { queuedEmails, queuedTextMessages } from './outbox';

// What the service itself sends: codes, log-in details and reset links. No company's staff can read these.

interface ServiceMessage {
  Recipient: string | undefined;
  /** A text message has none. */
  Subject?: string;
  Copy: string;
}

let reader: ((message: ServiceMessage) => void) | undefined;

/** Nothing leaves this machine, so whoever tries the demo has to be shown the messages. */
export function showServiceMessages(show: typeof reader): void {
  reader = show;
}

export function sendFromService(context: Context, message: ServiceMessage): void {
  (message.Subject ? queuedEmails : queuedTextMessages).create(outsideCompanies(context), { ...message });
  context.db.afterCommit(() => reader?.(message));
}
