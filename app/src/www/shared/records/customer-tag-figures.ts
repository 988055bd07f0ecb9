import { inject, Injectable } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { inTime } from '@core/http/in-time';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { type ContactSummary, SUMMARY_TAGS, withSummary } from '@model/contact/contact-summary';

const TAG = new RegExp(`\\{(${SUMMARY_TAGS.join('|')})\\}`);

/** What a customer owes is no part of their record. Whoever fills a customer's tags asks for it here first. */
@Injectable({ providedIn: 'root' })
export class CustomerTagFigures {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  /** Nothing to wait for when the templates show none of it. Who cannot ask goes on with what is known. */
  refresh(customer: Contact | null | undefined, ...templates: (object | undefined)[]): Promise<void> | undefined {
    // What a customer's own page shows came with the page.
    const mayAsk = this.#connection.IsOnline && !!this.#state.currentStoreUser;
    return customer?.ContactId && mayAsk && TAG.test(JSON.stringify(templates)) ? this.#load(customer) : undefined;
  }

  async #load(customer: Contact): Promise<void> {
    const path = `contacts/GetContactDetailsById/${customer.ContactId}`;
    const call = this.#http.send<ContactSummary & { Contact?: object }>({ method: 'GET', path, reportFailure: false });
    const reply = (await inTime(call, this.#connection))?.reply;
    if (reply?.Contact) withSummary(customer, reply);
  }
}
