import { inject, Injectable } from '@angular/core';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { inTime } from '@core/http/in-time';
import { portalOf } from '@core/session/portal-of';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { type ContactSummary, SUMMARY_TAGS, withSummary } from '@model/contact/contact-summary';

const TAG = new RegExp(`\\{(${SUMMARY_TAGS.join('|')})\\}`);

/** A sale, an invoice, or whatever else names its customer. */
export interface Served {
  Customer?: Contact | null;
}

/** What a customer owes is no part of their record. Whoever fills a customer's tags asks for it here first. */
@Injectable({ providedIn: 'root' })
export class CustomerTagFigures {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #state = inject(StateProvider);

  /** Nothing to wait for when the templates show none of it. Who cannot ask goes on with what is known. */
  refresh(about: Served | undefined, ...templates: (object | undefined)[]): Promise<void> | undefined {
    // What a customer's own page shows came with the page. A receipt may leave when its cashier has gone.
    const { Token } = this.#keys;
    const isStaff = !!this.#state.currentStoreUser || (!!Token && !portalOf(Token.Role));
    const mayAsk = this.#connection.IsOnline && isStaff;
    const customerId = about?.Customer?.ContactId;
    return customerId && mayAsk && TAG.test(JSON.stringify(templates)) ? this.#load(about, customerId) : undefined;
  }

  /** Meanwhile a sale may have been filled anew, and then has another copy of its customer. */
  async #load(about: Served, customerId: string): Promise<void> {
    const path = `contacts/GetContactDetailsById/${customerId}`;
    const call = this.#http.send<ContactSummary & { Contact?: object }>({ method: 'GET', path, reportFailure: false });
    const reply = (await inTime(call, this.#connection))?.reply;
    if (reply?.Contact && about.Customer?.ContactId === customerId) withSummary(about.Customer, reply);
  }
}
