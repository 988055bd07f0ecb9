/*
 * Turns a transaction into text, HTML or print lines by handing itself to the rendering functions.
 * Apart from the print lines, each method first builds a style from the services and its options,
 * and the HTML renderers' results are unwrapped to a plain string through `html`. No output is
 * stored, so each call renders the transaction anew.
 */
import { fillTags } from '../tags/fill-tags';
import type { PrintLine } from '../templates/print-line';
import type { PrintTemplate } from '../templates/print-template';
import { pricingLine } from './rendering/line-layout';
import { bookingHtml, lineHtml, linesHtml } from './rendering/lines-html';
import { bookingText, linesText, lineText } from './rendering/lines-text';
import { totalsRowHtml, totalsRowText, transactionHtml, transactionText } from './rendering/listing';
import { printLines } from './rendering/print-lines';
import type { RenderOptions } from './rendering/render-options';
import { SessionStyle } from './rendering/session-style';
import { transactionTags } from './rendering/transaction-tags';
import type { TransactionDetail } from './transaction-detail';
import { TransactionFacts } from './transaction-facts';

/** A transaction in templates, lists and print. */
export abstract class TransactionDocuments extends TransactionFacts {
  replaceTags(template: string | null | undefined, options: RenderOptions = {}): string {
    // The options go in twice: the style shapes the tags' values, and `fillTags` gets them for the
    // template itself.
    return fillTags(template, transactionTags(this, this.#style(options)), options);
  }

  getHtml(options: RenderOptions = {}): string {
    return transactionHtml(this, this.#style(options)).html;
  }

  getText(options: RenderOptions = {}): string {
    // The null comes after the spread options, so it overrides a `lineWidth` that the caller has
    // set; the totals row as text keeps the caller's.
    return transactionText(this, this.#style({ ...options, lineWidth: null }));
  }

  getTotalsRowHtml(options: RenderOptions = {}): string {
    return totalsRowHtml(this, this.#style(options)).html;
  }

  getTotalsRowText(options: RenderOptions = {}): string {
    return totalsRowText(this, this.#style(options));
  }

  getPrintLines(template: PrintTemplate, showCustomer: boolean): PrintLine[] {
    return printLines(this, this.services, template, showCustomer);
  }

  prepareTransactionDetails(options: RenderOptions & { html?: boolean } = {}): string {
    // Text is the default; the caller has to ask for markup with `html`.
    return options.html ? linesHtml(this, this.#style(options)).html : linesText(this, this.#style(options));
  }

  prepareTransactionDetailHtml(line: TransactionDetail, options: RenderOptions = {}): string {
    return lineHtml(this, line, this.#style(options)).html;
  }

  /** With a `unit` number, as on a label, the name is followed by " #" and that number. */
  prepareTransactionDetailText(line: TransactionDetail, options: RenderOptions & { unit?: number } = {}): string {
    return lineText(this, line, this.#style(options), { unit: options.unit });
  }

  getPricingLine(line: TransactionDetail, options: RenderOptions = {}): string {
    return pricingLine(line, this.#style(options));
  }

  getBookingDetails(line: TransactionDetail, { html = false } = {}): string {
    // Only `booking` is set here, so a caller chooses between text and HTML but has no say in the
    // other options.
    const style = this.#style({ booking: true });
    return html ? bookingHtml(line, style).html : bookingText(line, style);
  }

  /**
   * Makes a new style for each call, so the options of one document do not carry over to the next.
   */
  #style(options: RenderOptions): SessionStyle {
    return new SessionStyle(this.services, options);
  }
}
