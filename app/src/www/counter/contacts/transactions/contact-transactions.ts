/*
 * Lists the transactions of the current contact, optionally limited to a range of dates. The base
 * class decides when to load and keeps the paging, while this class builds the query and picks the
 * request. A group has its members looked up in the local database first, and their ids go along
 * with the query.
 */
import { Component, inject, input, signal } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { shortDate } from '@shared/dates/short-date';
import { KIT } from '@shared/kit';
import type { Query } from '../contact-queries';
import { searchableStoreId } from '../searchable-store';
import { TabList } from './tab-list';
import { type TransactionsReply, TransactionsTab } from './transactions-tab';

const REFRESH_ROWS = 20;
/**
 * Shaped like a real reply, so a group without members shows an empty list and zero sums. A null
 * would stand for no answer.
 */
const NONE = {
  Transactions: [],
  Count: 0,
  OutstandingBalance: 0,
  TotalIncludingTax: 0,
  UnpaidCount: 0,
  UncollectedItems: 0,
};

/** The current contact's own transactions; for a group, those of its members. */
@Component({
  selector: 'contact-transactions',
  imports: [KIT, TabList],
  host: { class: 'page' },
  templateUrl: './contact-transactions.html',
})
export class ContactTransactions extends TransactionsTab {
  readonly autoReload = input(true);

  readonly #databases = inject(IndexedDbProvider);

  protected readonly listsOthersOf = ContactType.Group;
  protected readonly filterByDate = signal(false);
  protected readonly fromDate = signal(dayjs());
  protected readonly toDate = signal(dayjs());

  /** This tab stays when the page changes its customer, so it follows by itself. */
  override customerClicked(customer: Contact): void {
    super.customerClicked(customer);
    this.contactSelected();
  }

  protected override contactSelected(): void {
    // Another contact starts without the date filter. With `autoReload` off, a newly selected
    // contact loads nothing here.
    if (this.autoReload()) this.setFilter(false);
  }

  protected setFilter(byDate: boolean): void {
    // The flag is set before the restart, because `fetch` reads it to build the query.
    this.filterByDate.set(byDate);
    void this.paged.restart();
  }

  protected refresh(): void {
    void this.paged.restart({ atLeast: REFRESH_ROWS });
  }

  protected async fetch(contact: Contact, paging: Query): Promise<TransactionsReply | null> {
    // Without the filter both dates are sent empty, while the chosen days stay in their signals
    // for the next time.
    const day = (date: Dayjs) => (this.filterByDate() ? shortDate(date) : '');
    const query = {
      contactId: contact.ContactId,
      fromDateString: day(this.fromDate()),
      toDateString: day(this.toDate()),
      ...paging,
      sameStoreOnly: false,
    };
    if (contact.ContactType !== ContactType.Group) return this.queries.ask('Transactions/GetByCustomerId', query);

    const members = await this.#databases.getContactGroupContacts(contact.ContactId, searchableStoreId(this.state));
    const memberIds = members.map(({ ContactId }) => ContactId);
    // A group without members is answered right here, with no request.
    return memberIds.length ? this.queries.ask('Transactions/GetByCustomerIds', query, memberIds) : NONE;
  }
}
