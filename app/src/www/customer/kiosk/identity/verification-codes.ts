import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { TextMessageServiceProvider } from '@www/messaging/text-messages/text-message-service-provider';
import type { Channel } from './matching';

const LOWEST = 100_000;
const CODES = 900_000;

/** Six digits, each code as likely as any other. */
function drawCode(): number {
  const twentyBits = crypto.getRandomValues(new Uint32Array(1))[0] >>> 12;
  return twentyBits < CODES ? LOWEST + twentyBits : drawCode();
}

@Injectable({ providedIn: 'root' })
export class VerificationCodes {
  readonly #emails = inject(EmailServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #texts = inject(TextMessageServiceProvider);

  /** Gives the new code, also when the template is gone and nothing was sent. */
  send(contact: Contact, channel: Channel, templateId: string): number {
    const store = this.#state.Store;
    const code = (contact.verificationCode = drawCode());
    if (channel === 'email') {
      const template = store?.EmailTemplates.find(({ EmailTemplateId }) => EmailTemplateId === templateId);
      if (template) this.#emails.emailContact(contact, template, { silent: true });
    } else {
      const template = store?.TextMessageTemplates.find((text) => text.TextMessageTemplateId === templateId);
      if (template) void this.#texts.textMessageContact(contact, template, { silent: true });
    }
    // The message is made by now, and the contact goes on to be saved and logged.
    contact.verificationCode = undefined;
    return code;
  }
}
