/*
 * Sends an answer to a customer's text reply, either as free text or from a template. Free text is
 * wrapped in a temporary template, so both ways meet in sendWith. There the reply decides the
 * route: with a transaction id the message is queued for the freshly loaded transaction, without
 * one it goes to the loaded contact.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { RecipientType } from '@model/templates/recipient-type';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import { type ContactSummary, withSummary } from '@model/contact/contact-summary';
import { TextMessageServiceProvider } from '@www/messaging/text-messages/text-message-service-provider';
import { usesSenderId } from '@www/messaging/text-messages/text-recipients';
import type { TextReply } from '@www/messaging/thread/text-reply';
import { firstValueFrom } from 'rxjs';

/** Answers a customer's reply. Every failure is shown; the result says whether the answer was queued. */
@Injectable({ providedIn: 'root' })
export class ReplyAnswers {
  readonly #busy = inject(Busy);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #texts = inject(TextMessageServiceProvider);
  readonly #toasts = inject(ToastProvider);

  async sendCustom(reply: TextReply, text: string): Promise<boolean> {
    const store = this.#state.Store;
    const Sender = store?.TextMessageSettings.SenderID ?? '';
    // The sender ID is only demanded where the store's country uses one; elsewhere an empty sender
    // is accepted.
    if (!Sender && usesSenderId(store?.CountryCode)) {
      this.#toasts.toastError('Sender ID not defined. Set the sender ID for this store under Settings -> Stores.');
      return false;
    }
    // The template is created for this one message and is not saved here. Its text still goes
    // through the same sending as a stored template.
    const template = Object.assign(this.#factory.createTextMessage(), {
      Template: text,
      RecipientType: RecipientType.Default,
      Sender,
    });
    return this.sendWith(reply, template);
  }

  async sendWith(
    { TransactionId: transactionId, ContactId }: TextReply,
    template: TextMessageTemplate,
  ): Promise<boolean> {
    if (!transactionId) {
      const contact = await this.loadContact(ContactId);
      // A contact that could not be loaded has already been reported by loadContact, so false is
      // enough here.
      return !!contact && this.#texts.textMessageContact(contact, template);
    }
    const call = this.#http.get<{ warning?: string; transaction?: object }>(
      'Transactions/GetByTransactionId',
      toQuery({ transactionId }),
    );
    const answer = await firstValueFrom(call);
    // The answer comes in two shapes: the bare transaction, or a wrapper with a warning and the
    // transaction inside. A missing answer, or a warning without a transaction, leaves no row and
    // leads to the toast below.
    const row = answer?.warning ? answer.transaction : answer;
    if (row) return this.#texts.queueForTransaction(filled(this.#factory.createTransaction(), row), template);
    this.#toasts.toastError('The related transaction could not be loaded, so the message cannot be rendered.');
    return false;
  }

  async loadContact(contactId: TextReply['ContactId']): Promise<Contact | undefined> {
    const call = this.#http.get<ContactSummary & { Contact?: object }>(`contacts/GetContactDetailsById/${contactId}`);
    // A reply without a contact id skips the wait and ends in the same toast as a failed load.
    // Busy is only involved when there is something to load.
    const details = contactId ? await this.#busy.during(call) : null;
    // The contact is nested in the answer, while the summary figures lie around it, so the two are
    // joined into one record.
    if (details?.Contact) return withSummary(filled(this.#factory.createContact(), details.Contact), details);
    this.#toasts.toastError('Customer could not be loaded.');
    return undefined;
  }
}
