/*
 * Turns contacts into rows of text for the customer export. Each column pairs a header with a
 * function that reads its cell, and `exportTable` applies them to the contacts. Some columns are
 * shared with another export, one depends on collection tracking, and the last ones come from the
 * company's own extra fields.
 */
import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import type { Contact } from '@model/contact/contact';
import { extraValue } from '@model/tags/common-tags';
import { shortDate } from '@shared/dates/short-date';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { type ExportColumn, exportTable } from '../../table/export-table';
import { FigureColumns } from '../../table/figure-columns';
import { KIND_COLUMNS, NAME_AND_PHONE_COLUMNS } from '../contact-columns';

/** The columns that hold no texts. */
export const CUSTOMER_NUMBERS = [
  'Customer No.',
  'TotalPoints',
  'InStoreCredits',
  'TotalItemQuantity',
  'TotalItemCollected',
  'Transactions quantity',
  'Total excluding tax',
  'Total tax',
  'Total including tax',
  'Paid',
  'Total due',
];

/**
 * A missing time gives an empty cell. The time of day is in 24-hour form with seconds, such as
 * 14:05:09, after two spaces.
 */
const dateAndTime = (time?: Dayjs | null) => (time ? `${shortDate(time)}  ${time.format('HH:mm:ss')}` : '');

@Injectable({ providedIn: 'root' })
export class CustomersExport {
  /**
   * Taken off its object and later called on this one, so the function must not rely on the `this`
   * of `FigureColumns`.
   */
  readonly #money = inject(FigureColumns).asExportedMoney;
  readonly #state = inject(StateProvider);
  /**
   * A pipe used as a plain service, through its `transform` method.
   */
  readonly #storeNames = inject(StoreIdToNamePipe);

  /**
   * The caller decides on collection tracking, so that the exported columns agree with those it
   * shows on screen.
   */
  prepareExport(contacts: readonly Contact[], { collectionTracking }: { collectionTracking: boolean }): string[][] {
    const collected: ExportColumn<Contact> = ['TotalItemCollected', (contact) => contact.TotalItemCollected];
    // The array order is the column order. `CUSTOMER_NUMBERS` finds the numeric columns by header,
    // so a header renamed here must be renamed there too.
    return exportTable(contacts, [
      ['Customer No.', (contact) => contact.Id],
      ['Customer ID', (contact) => contact.ContactId],
      ['Store', (contact) => this.#storeNames.transform(contact.StoreId)],
      ['Added on', (contact) => dateAndTime(contact.InsertDateTime)],
      ['Added by', (contact) => this.#state.Store?.getDisplayNameByUserId(contact.InsertedByUserId)],
      ...NAME_AND_PHONE_COLUMNS,
      ['Phone number to receive SMS', (contact) => contact.textedNumber],
      ['Email', (contact) => contact.Email],
      ['Street', (contact) => contact.Street],
      ['City/Suburb', (contact) => contact.CitySuburb],
      ['State', (contact) => contact.State],
      ['Zip/Postcode', (contact) => contact.ZipPostCode],
      ['Country', (contact) => contact.Country],
      ...KIND_COLUMNS,
      ['TotalPoints', (contact) => contact.TotalPoints],
      ['InStoreCredits', (contact) => contact.InStoreCredits],
      ['TotalItemQuantity', (contact) => contact.TotalItemQuantity],
      ...(collectionTracking ? [collected] : []),
      ['Last transaction', (contact) => dateAndTime(contact.LastTransactionDateTime)],
      ['Transactions quantity', (contact) => contact.TransactionsQuantity],
      ['Total excluding tax', (contact) => this.#money(contact.TotalExcludingTax)],
      ['Total tax', (contact) => this.#money(contact.TotalTax)],
      ['Total including tax', (contact) => this.#money(contact.TotalIncludingTax)],
      ['Paid', (contact) => this.#money(contact.TotalPaid)],
      ['Total due', (contact) => this.#money(contact.OutstandingBalance)],
      ['Notes', (contact) => contact.Notes],
      ...this.#extraColumns(),
    ]);
  }

  /**
   * One column for each extra field aimed at customers, or none without a company. They come last,
   * so the fixed columns keep their places however many fields there are.
   */
  #extraColumns(): ExportColumn<Contact>[] {
    // The field's name serves as both the header and the key by which each contact's value is
    // looked up. A field with an undefined name uses an empty string for both.
    return (this.#state.Company?.ExtraFields ?? [])
      .filter(({ Target }) => Target === ExtraFieldTarget.Customer)
      .map(({ Name = '' }) => [Name, (contact) => extraValue(contact.ExtraDataArray, Name)]);
  }
}
