/*
 * Base of the contact's transaction tabs, which loads pages for the current contact and keeps them
 * up to date. Selecting a contact restarts the list, while an update of that contact or a restored
 * connection refreshes it. Each load goes through the subclass's `fetch`, and its reply feeds both
 * the table and the sums on the contact.
 */
import { Directive, effect, inject, input, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { ContactType } from '@model/contact/contact-type';
import {
  PagedTransactions,
  type PageRequest,
  type TransactionsPage,
} from '@www/counter/transaction-list/list/paged-transactions';
import { defer, type Subject } from 'rxjs';
import { ContactQueries, type Query } from '../contact-queries';
import { type ContactSummary, withSummary } from '@model/contact/contact-summary';

export type TransactionsReply = TransactionsPage & ContactSummary;

/** A list of the current contact's transactions that the back-end pages, sorts and sums up. */
@Directive()
export abstract class TransactionsTab {
  readonly customerChanged = input<Subject<Contact>>();

  protected readonly state = inject(StateProvider);
  protected readonly queries = inject(ContactQueries);
  readonly #connection = inject(ConnectionStatusProvider);
  /**
   * `defer` puts off the load until the paging object subscribes, and each subscription sends a
   * request of its own.
   */
  readonly paged = new PagedTransactions((request) => defer(() => this.#load(request)));
  #lastRequest?: PageRequest;

  /** The type of contact whose list holds other people's transactions. */
  protected abstract readonly listsOthersOf: ContactType;
  protected abstract fetch(contact: Contact, paging: Query): Promise<TransactionsReply | null>;

  constructor() {
    this.state.contactSelected.pipe(takeUntilDestroyed()).subscribe(() => this.contactSelected());
    this.state.contactUpdated.pipe(takeUntilDestroyed()).subscribe(({ ContactId, ContactGroupId }) => {
      // A change to a member also refreshes the list of the group it belongs to.
      const shown = this.state.currentContact?.ContactId;
      if (shown === ContactId || shown === ContactGroupId) void this.paged.refresh();
    });
    // What others did while the line was down was not heard of.
    effect(() => {
      // Only the connection is tracked, else each loaded page would set off another refresh.
      // Offline, rows that are already there stay, and only an empty list is tried.
      if (this.#connection.IsOnline || !untracked(this.paged.transactions).length)
        untracked(() => void this.paged.refresh());
    });
  }

  get showCustomer(): boolean {
    return this.state.currentContact?.ContactType === this.listsOthersOf;
  }

  customerClicked(customer: Contact): void {
    // Without a subject from the parent, the click has no effect.
    this.customerChanged()?.next(customer);
  }

  protected contactSelected(): void {
    void this.paged.restart();
  }

  async #load(request: PageRequest): Promise<TransactionsPage | null> {
    const contact = this.state.currentContact;
    if (!contact) return null;
    // The key `isDecending` goes into the query in this spelling, so renaming it would change what
    // is sent.
    const { pageSize, skip, sortBy, isDescending: isDecending } = (this.#lastRequest = request);
    const reply = await this.fetch(contact, { pageSize, skip, sortBy, isDecending });
    // If a second request starts before the first is answered, the first reply is dropped. Its
    // sums must not reach the contact either.
    if (!reply || request !== this.#lastRequest) return null;

    withSummary(contact, reply);
    this.state.refreshContact();
    // Rows without an `Id` are left out, while the count stays as the reply gave it.
    return { Count: reply.Count, Transactions: reply.Transactions.filter(({ Id }) => Id) };
  }
}
