/*
 * Wraps the transactions list in a dialog whose state is a set of signals that the opener writes
 * from outside. The template hands them on to the list, with the number of loaded sales as the
 * total, so the list never takes more to be available and does not ask for pages. In return the
 * list reports a new order, a retry or a click on a customer, and only the retry goes on to the
 * opener.
 */
import { Component, computed, inject, output, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import type { TransactionListFilter } from '@www/counter/saved-transaction/transaction-list-filter';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { TransactionsList } from '../list/transactions-list';

/** A dialog that lists transactions which its opener loads. Open it full screen and set its signals. */
@Component({
  selector: 'trpopup',
  imports: [KIT, TransactionsList],
  host: { class: 'page' },
  template: `
    <back-toolbar backButtonIcon="close" (onBackButtonClick)="dialog.close()">Transactions</back-toolbar>
    <transactions-list
      [transactions]="transactions()"
      [totalTransactions]="transactions().length"
      [isLoading]="isLoading()"
      [hasFailed]="hasFailed()"
      [showCustomer]="showCustomer()"
      (onSortChange)="sortChanged()"
      (retry)="retry.emit()"
      (customerClicked)="contacts.showPage($event)"
    />
  `,
})
export class TransactionsPopup {
  /**
   * Set a new array to show other sales, as a push into the present one does not notify the
   * signal's readers.
   */
  readonly transactions = signal<Transaction[]>([]);
  /** The customer that the list is about, if any. */
  readonly currentContact = signal<Contact | undefined>(undefined);
  /**
   * An export asked for while this is true waits until it is false. If `hasFailed` is set by then,
   * the list shows an error instead.
   */
  readonly isLoading = signal(false);
  readonly hasFailed = signal(false);
  readonly retry = output();

  protected readonly contacts = inject(ContactDialogs);
  protected readonly dialog = inject(MatDialogRef);
  readonly #listService = inject(TransactionsListService);
  /**
   * Sales of a group still name their customers. For any other contact the name is left out.
   */
  protected readonly showCustomer = computed(() => {
    const contact = this.currentContact();
    return !contact || contact.ContactType === ContactType.Group;
  });

  /** The filters are the application's, so they stay when the dialog has closed. */
  set initiallySelectedFilters(filters: TransactionListFilter[]) {
    this.#listService.initiallySelectedFilters = filters;
  }

  /**
   * The list also reports an order after an action has changed a row in place. The copy has the
   * same sales but is a new array, without which the signal would see no change.
   */
  protected sortChanged(): void {
    this.transactions.update((transactions) => [...transactions]);
  }
}
