/*
 * Opens the popup through `DialogProvider` as its callers do, then sets its signals from outside
 * and checks what the list inside shows.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { filled } from '@model/entity';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import { openCounter } from '@www/counter/sale/testing/counter';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { TransactionsPopup } from './transactions-popup';

it('lists transactions that arrive later, with their customers unless it is about one', async () => {
  const { add, factory, sale } = await openCounter();
  const showPage = vi.spyOn(TestBed.inject(ContactDialogs), 'showPage').mockResolvedValue();
  add('Shirt');
  const alice = (sale.Customer = filled(factory.createContact(), { DisplayName: 'Alice Morgan' }));
  const popup = TestBed.inject(DialogProvider).openFullScreen(TransactionsPopup).componentInstance;
  const customer = page.getByRole('button', { name: 'Alice Morgan' });

  // The dialog is already open and empty, so the list has to follow the signal.
  popup.transactions.set([sale]);
  await customer.click();
  expect(showPage).toHaveBeenCalledWith(alice);

  // This contact is not a group, so `showCustomer` turns false and the name leaves the row, though
  // the sale still has its customer.
  popup.currentContact.set(alice);
  await expect.element(customer).not.toBeInTheDocument();
});
