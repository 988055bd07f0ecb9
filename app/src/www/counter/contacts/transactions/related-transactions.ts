/*
 * Two tabs that differ only in the request they send and in the type of contact they are for.
 * Loading, paging and reacting to a changed contact come from the base class, and each tab hands
 * itself to the shared table.
 */
import { Component } from '@angular/core';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import type { Query } from '../contact-queries';
import { TabList } from './tab-list';
import { type TransactionsReply, TransactionsTab } from './transactions-tab';

/** The transactions that were made for the current group. */
@Component({
  selector: 'contact-group-transactions',
  imports: [TabList],
  host: { class: 'page' },
  template: '<tab-list [tab]="this" />',
})
export class ContactGroupTransactions extends TransactionsTab {
  /**
   * The customer is shown in the rows only while the current contact is a group.
   */
  protected readonly listsOthersOf = ContactType.Group;

  protected fetch({ ContactId: contactId }: Contact, paging: Query) {
    return this.queries.ask<TransactionsReply>('Transactions/GetGroupTransactions', { contactId, ...paging });
  }
}

/** The transactions that the current contact referred. */
@Component({
  selector: 'contact-referred-transactions',
  imports: [TabList],
  host: { class: 'page' },
  template: '<tab-list [tab]="this" />',
})
export class ContactReferredTransactions extends TransactionsTab {
  /**
   * Here it takes a referrer as the current contact for the rows to show their customer.
   */
  protected readonly listsOthersOf = ContactType.Referrer;

  protected fetch({ ContactId: contactId }: Contact, paging: Query) {
    return this.queries.ask<TransactionsReply>('Transactions/GetReferredTransactions', { contactId, ...paging });
  }
}
