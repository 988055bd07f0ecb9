import { outsideCompanies } from '../accounts/short-links';
import type { Context } from '../frame/context';
import { queuedEmails, queuedTextMessages } from './outbox';
import { type Message, messageSent } from './shown-messages';

/** Sends what the service itself has to say: codes, log-in details and reset links. No company's staff can read these. */
export function sendFromService(context: Context, message: Message): void {
  (message.Subject ? queuedEmails : queuedTextMessages).create(outsideCompanies(context), { ...message });
  messageSent(context, message);
}
