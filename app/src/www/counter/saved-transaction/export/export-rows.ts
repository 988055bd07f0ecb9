/*
 * Turns a list of transactions into a table of strings, with the header as its first row. Each
 * column is a pair of heading and cell function; the lists of columns are built once for the whole
 * export and then applied to every sale and, in detail, to every line. Which columns exist depends
 * on the sales themselves, on the settings and on the company's extra fields. All rows therefore
 * have to come from the same lists, or cells would no longer stand under their headings.
 */
import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { getUnique } from '@core/utilities/lists';
import type { NameValue } from '@core/utilities/name-value';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Contact } from '@model/contact/contact';
import { PaymentMethodIdToNamePipe } from '@model/pipes/payment-method-id-to-name-pipe';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import { extraValue } from '@model/tags/common-tags';
import { sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import type { TransactionDetailTax } from '@model/transaction/transaction-detail-tax';
import {
  CategoryIdToNamePipe,
  StatusPipe,
  SurchargeDiscountIdToNamePipe,
  TaxIdToNamePipe,
} from '@shared/pipes/lookup-pipes';

/** A heading and the cell under it. Since they are written together, no row can slip against the header. */
type Column<T> = readonly [heading: string, cell: (subject: T) => string | null | undefined];

/**
 * A line's totals also depend on its sale's surcharge or discount, so the cells of a line get
 * both.
 */
interface SaleLine {
  sale: Transaction;
  line: TransactionDetail;
}

/**
 * Marks a cell that doesn't apply to the row, in contrast to an empty string, which means that the
 * value is missing.
 */
const BLANK = ' ';

/**
 * Gives a list of one column or none, to be spread into a longer list; a column that is left out
 * loses heading and cell together.
 */
const when = <T>(isPresent: boolean, column: Column<T>) => (isPresent ? [column] : []);
/**
 * Null and undefined become an empty string, so each column yields exactly one cell. A BLANK
 * passes through unchanged.
 */
const cellsOf = <T>(columns: readonly Column<T>[], subject: T) => columns.map(([, cell]) => cell(subject) ?? '');
const yesNo = (flag: boolean) => (flag ? 'Yes' : 'No');
/**
 * The current locale is set on the value explicitly, because a Dayjs object keeps the locale it
 * was made with and "L" would follow that one. A missing time gives an empty string.
 */
const dateTime = (time?: Dayjs | string | null) =>
  time ? dayjs(time).locale(dayjs.locale()).format('L  HH:mm:ss') : '';

/** The transaction's own surcharge or discount, as a line's totals take it. */
function spreadOf(sale: Transaction): [percentage: number, amount: number, base: number] {
  // The order has to match the last three parameters of the line's tax and total methods, into
  // which this tuple is spread.
  const base = sale.TotalCalculatedIncludingTaxBeforeSurchargeDiscount;
  return [sale.SurchargeDiscountPercentage, sale.SurchargeDiscountAmount, base];
}

/** The table that a list of transactions is exported as: a row for each, followed in detail by one for each line. */
@Injectable({ providedIn: 'root' })
export class ExportRows {
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #users = inject(UserIdToDisplayNamePipe);
  readonly #methods = inject(PaymentMethodIdToNamePipe);
  readonly #labels = inject(SurchargeDiscountIdToNamePipe);
  readonly #categories = inject(CategoryIdToNamePipe);
  readonly #taxes = inject(TaxIdToNamePipe);
  readonly #statuses = inject(StatusPipe);

  /**
   * With "detailed" off there are neither line columns nor line rows. With it on, each sale is
   * followed directly by its own lines, in their order within the sale.
   */
  of(sales: readonly Transaction[], { detailed }: { detailed: boolean }): string[][] {
    const saleColumns = [...this.#saleColumns(sales), ...this.#customerColumns()];
    const lineColumns = detailed ? this.#lineColumns() : [];
    // One BLANK for each sale column moves the line's cells to the right, under the line headings
    // that follow.
    const lineRow = (sale: Transaction, line: TransactionDetail) => [
      'Transaction line item',
      line.TransactionDetailDisplayId,
      ...saleColumns.map(() => BLANK),
      ...cellsOf(lineColumns, { sale, line }),
    ];
    // The first two headings belong to no column list, so both kinds of row write those two cells
    // themselves. A change here has to be made in all three places.
    return [
      ['Data type', 'Transaction No.', ...[...saleColumns, ...lineColumns].map(([heading]) => heading)],
      ...sales.flatMap((sale) => [
        ['Transaction/Customer', sale.TransactionIds, ...cellsOf(saleColumns, sale)],
        ...(detailed ? sale.TransactionDetails.map((line) => lineRow(sale, line)) : []),
      ]),
    ];
  }

  #saleColumns(sales: readonly Transaction[]): Column<Transaction>[] {
    // One sale with the flag is enough to bring the column in for the whole table, since all rows
    // share a header.
    const ifAny = (
      flag: 'DueDateTimeTracking' | 'ProgressTracking' | 'CollectionTracking',
      column: Column<Transaction>,
    ) =>
      when(
        sales.some((sale) => sale[flag]),
        column,
      );
    // The column may be there because of another sale, so a sale that doesn't track due dates, or
    // has none set, gets a BLANK.
    const due = (sale: Transaction) => (sale.DueDateTimeTracking && dateTime(sale.DueDateTime)) || BLANK;
    return [
      ['Customer No.', (sale) => sale.Customer?.Id?.toString()],
      ['Date/time', (sale) => dateTime(sale.TransactionDateTime)],
      ...ifAny('DueDateTimeTracking', ['Due date/time', due]),
      ...when<Transaction>(this.#state.enableProgressTracking, [
        'Duration',
        (sale) => `${sale.TotalTurnaroundMinutes}`,
      ]),
      ['Created by', (sale) => this.#users.transform(sale.InsertedByUser)],
      ['Total supply price', (sale) => this.#money(sale.TotalSupplyPrice)],
      ['Total Pre-tax', (sale) => this.#money(sale.TotalCalculatedExcludingTax)],
      ...this.#taxColumns(sales),
      ['Total', (sale) => this.#money(sale.TotalCalculatedIncludingTax)],
      ['Total paid', (sale) => this.#money(sale.TotalPaid)],
      ['Total due', (sale) => this.#money(sale.TotalDue)],
      ['Notes', (sale) => sale.Notes],
      ['Surcharge/discount', (sale) => this.#money(sale.TransactionSurchargeDiscount)],
      ['Label', (sale) => this.#labels.transform(sale.SurchargeDiscountLabelId)],
      ...this.#extraFieldColumns(ExtraFieldTarget.Transaction),
      ['Payments', (sale) => sale.Payments.map((payment) => this.#describe(payment)).join(' ; ')],
      ...ifAny('ProgressTracking', ['Done', (sale) => yesNo(sale.IsDone)]),
      ...ifAny('CollectionTracking', ['Collected', (sale) => yesNo(sale.IsCollectedByCustomer)]),
      ['Completed', (sale) => yesNo(sale.IsCompleted)],
      ['Last status', ({ StandingStatus: last }) => (last?.Status ? this.#statuses.transform(last.Status) : '')],
    ];
  }

  /**
   * One column for each tax name found in any line of any sale. A sale without that tax shows a
   * zero amount: with State on one sale and GST on the other, the first reads $3.00 and $0.00, the
   * second $0.00 and $1.00.
   */
  #taxColumns(sales: readonly Transaction[]): Column<Transaction>[] {
    // The name that came with the line's tax takes precedence; the lookup by id steps in when
    // there is none.
    const nameOf = (tax: TransactionDetailTax) => tax.Tax?.Name ?? this.#taxes.transform(tax.TaxId);
    const lines = sales.flatMap((sale) => sale.TransactionDetails);
    const total = (sale: Transaction, name: string) =>
      sumOf(sale.TransactionDetails, (line) => {
        // Compared by name and not by id, so taxes of the same name add up in a single column.
        // This has to be the same naming that the headings come from.
        const taxes = line.TransactionDetailTaxes.filter((tax) => nameOf(tax) === name);
        return sumOf(taxes, (tax) => line.getCalculatedTax(tax, ...spreadOf(sale)));
      });
    // Without this step a tax used on several lines would get a column for each of them.
    const names = getUnique(lines.flatMap((line) => line.TransactionDetailTaxes.map(nameOf)));
    return names.map((name) => [name, (sale) => this.#money(total(sale, name))]);
  }

  #customerColumns(): Column<Transaction>[] {
    // Index 0 becomes "Phone 1". A customer with fewer numbers yields undefined here, and the cell
    // stays empty.
    const phone = (index: number): Column<Contact> => [
      `Phone ${index + 1}`,
      (customer) => {
        const entry = customer.PhonesList.at(index);
        return entry && `${entry.Name}: ${entry.Number}`;
      },
    ];
    // Commas and line breaks in the notes are replaced, so that they can't be taken for separators
    // of cells or rows: "Tall,thin", a line break and "No starch" become "Tall - thin -- No
    // starch". The pair \r\n is tried first, so it gives one " -- " and not two.
    const columns: Column<Contact>[] = [
      ['Display name', (customer) => customer.DisplayName],
      ['First name', (customer) => customer.FirstName],
      ['Middle name', (customer) => customer.MiddleName],
      ['Last name', (customer) => customer.LastName],
      ...[0, 1, 2].map(phone),
      ['Email', (customer) => customer.Email],
      ['Street', (customer) => customer.Street],
      ['City/Suburb', (customer) => customer.CitySuburb],
      ['Zip/Post code', (customer) => customer.ZipPostCode],
      ['Country', (customer) => customer.Country],
      ['Notes', (customer) => customer.Notes?.replaceAll(',', ' - ').replace(/\r\n|\n|\r/g, ' -- ')],
      ['Created by', (customer) => this.#users.transform(customer.InsertedByUserId)],
      ['Date/time customer added', (customer) => dateTime(customer.InsertDateTime)],
      ...this.#extraFieldColumns(ExtraFieldTarget.Customer),
    ];
    // Lets the customer's columns be used on a sale. Without a customer each of these cells is
    // BLANK, so the functions above can rely on having one.
    return columns.map(([heading, cell]) => [heading, ({ Customer }) => (Customer ? cell(Customer) : BLANK)]);
  }

  /**
   * Follows the fields the company has defined for the target, not the data: a field gets its
   * column even if no record has a value for it. The parameter type asks for no more than
   * ExtraDataArray, so the same columns fit both sales and customers.
   */
  #extraFieldColumns(target: ExtraFieldTarget): Column<{ ExtraDataArray?: NameValue[] }>[] {
    const fields = (this.#state.Company?.ExtraFields ?? []).filter(({ Target }) => Target === target);
    return fields.map(({ Name }) => [Name, ({ ExtraDataArray }) => extraValue(ExtraDataArray, Name)]);
  }

  /**
   * A line in a group carries the group's number after its name, as in "Shirt - 4". Attributes
   * without a value are dropped before joining, so no stray " / " appears. The surcharge or
   * discount is the price less the original price: 8 against 10 gives -2, a discount.
   */
  #lineColumns(): Column<SaleLine>[] {
    return [
      ['Item', ({ line }) => (line.GroupId ? `${line.Item.Name} - ${line.GroupId}` : line.Item.Name)],
      ['Category', ({ line }) => this.#categories.transform(line.Item.CategoryId)],
      [
        'Details',
        ({ line }) =>
          line.Item.ItemAttributes?.map(({ Value }) => Value)
            .filter(Boolean)
            .join(' / '),
      ],
      ['Quantity', ({ line }) => `${line.Quantity}`],
      ['Supply price', ({ line }) => this.#money(line.Item.SupplyPrice)],
      ['Unit price pre-tax', ({ sale, line }) => this.#money(line.getTotalCalculatedExcludingTax(...spreadOf(sale)))],
      ['Unit price tax', ({ sale, line }) => this.#money(line.getTotalCalculatedTax(...spreadOf(sale)))],
      ['Unit price incl-tax', ({ sale, line }) => this.#money(line.getTotalCalculatedIncludingTax(...spreadOf(sale)))],
      ['Notes', ({ line }) => line.Notes],
      ['Surcharge/discount', ({ line }) => this.#money(line.Price - line.OriginalPrice)],
      ['Label', ({ line }) => this.#labels.transform(line.SurchargeDiscountLabelId)],
    ];
  }

  /**
   * Gives, for example, "Cash: $5.00 on", then the date and 15:04:05. A sale with several payments
   * has them in one cell, joined by " ; ".
   */
  #describe({ PaymentMethodId, Amount, PaymentDateTime }: Payment): string {
    return `${this.#methods.transform(PaymentMethodId)}: ${this.#money(Amount)} on ${dateTime(PaymentDateTime)}`;
  }

  /**
   * Amounts in the table all pass through here, so they share one format; a change to it reaches
   * every money column and the payment texts.
   */
  #money(amount: number | null | undefined): string {
    return this.#utilities.formatCurrency(amount, true);
  }
}
