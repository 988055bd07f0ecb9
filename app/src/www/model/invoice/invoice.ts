/*
 * Holds an invoice and turns it into printed text. `updateFrom` runs `rebuild`, which copies the
 * source, converts the dates, starts loading the customer and makes models of the transactions.
 * The printing methods read `Customer` as it is at that moment, so wait for `customerLoaded`
 * before filling a template that names the customer. The layout itself is left to the summary and
 * tag functions, which get a fresh style on each call.
 */
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { fromUtcDayAnchor } from '@core/utilities/stored-days';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '../contact/contact';
import { Entity, fillAll } from '../entity';
import { fillTags } from '../tags/fill-tags';
import type { RenderOptions } from '../transaction/rendering/render-options';
import { SessionStyle } from '../transaction/rendering/session-style';
import type { Transaction } from '../transaction/transaction';
import { loadCustomer } from './billed-customer';
import * as summary from './invoice-summary';
import { invoiceTags } from './invoice-tags';

export interface InvoiceOptions extends RenderOptions {
  config?: summary.SummaryConfig | null;
}

interface GroupOptions extends InvoiceOptions {
  /** The label of the totals row. */
  label?: string;
  /** How many columns stand before the amounts, and how many extra-field columns after the notes. */
  leadingColumns?: number;
  /**
   * Only the HTML totals row uses it; the text row ends with its last amount.
   */
  extraColumns?: number;
}

/**
 * The fields that `rebuild` converts from stored days and `writeTexts` cuts back to the start of
 * the day.
 */
const DAYS = ['InvoiceDate', 'DueDate', 'InvoiceFromDate', 'InvoiceToDate'] as const;

/** One bill for several transactions. Its `Id` is the invoice number; 0 for a list that is only mailed. */
export class Invoice extends Entity {
  /**
   * Settled from the start, so waiting on an invoice that was never filled does not hang.
   */
  #customerLoaded = Promise.resolve();
  override Controller = 'Invoices';
  override Id = 0;
  InvoiceId?: string;
  StoreId?: string;
  CompanyId?: string;
  ContactId?: string;
  /** May arrive shortly after `updateFrom` has returned. */
  Customer?: Contact | null;
  Email?: string;
  /** The JSON text of the billed transactions' ids. */
  TransactionIds?: string;
  Transactions: Transaction[] = [];
  InvoiceDate: Dayjs = dayjs();
  DueDate: Dayjs = dayjs();
  InvoiceFromDate: Dayjs | null = null;
  InvoiceToDate: Dayjs | null = null;
  IsPaid?: boolean;

  /** Settles when `Customer` has arrived, or will not. */
  get customerLoaded(): Promise<void> {
    return this.#customerLoaded;
  }

  get TotalDue(): number {
    // The same sum as the `{TotalDue}` tag, so screen and print agree to the cent.
    return summary.sumRounded(this.Transactions, 'TotalDue');
  }

  /** Its dates are days. */
  override writeTexts(): void {
    // A missing period date is skipped, and an invalid one is left as it is.
    for (const name of DAYS) if (this[name]?.isValid()) this[name] = this[name].startOf('day');
  }

  protected override rebuild(source: object): void {
    // Cleared before the copy, or a source without a period would leave the dates of the previous
    // one in place.
    this.InvoiceFromDate = null;
    this.InvoiceToDate = null;
    this.copyFrom(source);
    for (const name of DAYS) Object.assign(this, { [name]: fromUtcDayAnchor(this[name]) });
    // Has to follow the copy, whose `Customer` and `ContactId` it reads. A customer carried by the
    // source is rebuilt before this call returns; only a lookup by id finishes later.
    this.#customerLoaded = loadCustomer(this, this.services);
    // `createTransaction` is passed on its own, so it has to work without being called on its
    // factory.
    this.Transactions = fillAll(this.services.modelFactory.createTransaction, this.Transactions);
  }

  replaceTags(template: string | null | undefined, options: InvoiceOptions = {}): string {
    // Covers all transactions, whatever categories the options select.
    const taxes = Utilities.getTransactionListTaxes(this.Transactions);
    const tags = invoiceTags(this, taxes, options.config ?? {}, this.#style(options));
    // The customer's tags come last and win over an invoice tag of the same name. Without a
    // customer nothing is added.
    return fillTags(
      template,
      { ...tags, ...this.Customer?.tags({ autoAddCurrency: options.autoAddCurrency }) },
      options,
    );
  }

  /**
   * Prints the sales it is given as a single table, not the invoice's own and not split into
   * groups. The label shows only if `config` asks for grouping.
   */
  getTransactionsSummaryHtml(sales: Transaction[], { label = '', config, ...options }: GroupOptions = {}): string {
    return summary.summaryHtml({ sales, label }, config ?? {}, this.#style(options)).html;
  }

  getTransactionsSummaryText(sales: Transaction[], { label = '', config, ...options }: GroupOptions = {}): string {
    return summary.summaryText({ sales, label }, config ?? {}, this.#style(options));
  }

  /**
   * The caller states how many columns its table has on either side; a wrong count shifts the
   * amounts away from their headings.
   */
  getTotalsRowHtml(sales: Transaction[], options: GroupOptions = {}): string {
    const { label = '', leadingColumns = 1, extraColumns = 0 } = options;
    return summary.summaryTotalsHtml({ sales, label }, this.#style(options), leadingColumns, extraColumns).html;
  }

  getTotalsRowText(sales: Transaction[], { label = '', leadingColumns = 1, ...options }: GroupOptions = {}): string {
    return summary.summaryTotalsText({ sales, label }, this.#style(options), leadingColumns);
  }

  /**
   * `lineWidth` is set after the spread, so a width in the options has no effect here.
   */
  #style(options: RenderOptions): SessionStyle {
    return new SessionStyle(this.services, { ...options, lineWidth: null });
  }
}
