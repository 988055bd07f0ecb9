import { leftAlignRightAlign } from '@core/utilities/fixed-width';
import { formatDate } from '@model/tags/common-tags';
import type { PrintTemplate } from '@model/templates/print-template';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { covers } from '../jobs/template-filter';
import { countTo, isAddOn, labelCount, piecesOf, shownCustomer } from './label-values';

/** What one label of an impact printer says. */
export interface ImpactLabel {
  /** Counts from 0 across all lines. */
  index: number;
  lineNumber: string;
  itemName: string;
  attributes: string;
  due: string;
}

/** The texts of a transaction's labels. Where they stand on the tape is the layout's business. */
export class ImpactLabels {
  readonly total: number;
  readonly showsCustomer: boolean;
  readonly labels: ImpactLabel[];

  constructor(
    private readonly transaction: Transaction,
    private readonly template: PrintTemplate,
  ) {
    this.total = labelCount(transaction, template);
    this.showsCustomer = !!(template.Customer || template.CustomerPhone);
    this.labels = transaction.keptLines
      .filter((line) => !isAddOn(line) && covers(template, line.CategoryId))
      .flatMap((line) => countTo(line.Quantity * piecesOf(line)).map(() => line))
      .map((line, index) => ({
        index,
        lineNumber: line.TransactionDetailDisplayId,
        itemName: line.Item?.Name ?? '',
        attributes: this.#attributeText(line),
        due: this.#dueText(line, index),
      }));
  }

  /** Layout 0 gives the customer a row of their own; layout 1 puts them in place of the item's name. */
  get hasCustomerRow(): boolean {
    return this.showsCustomer && !this.template.Layout;
  }

  /** What follows the line number, which is printed at double width, in a row of `rowWidth` columns. */
  itemText({ lineNumber, itemName, attributes }: ImpactLabel, rowWidth: number): string {
    const width = rowWidth - 2 * lineNumber.length;
    if (!this.showsCustomer || this.hasCustomerRow) return leftAlignRightAlign(` ${itemName}`, attributes, width, true);

    const { name, phone } = shownCustomer(this.transaction, this.template);
    const customer = this.template.CustomerPhone ? `${phone} ${name.slice(0, 7)}` : name.slice(0, 20);
    return leftAlignRightAlign(` ${attributes.substring(0, 9 - lineNumber.length)} `, customer, width, true);
  }

  /** Empty without a customer. */
  customerText(width: number): string {
    const { name, phone } = shownCustomer(this.transaction, this.template);
    return this.transaction.Customer ? leftAlignRightAlign(name.slice(0, 19), phone, width) : '';
  }

  #attributeText(line: TransactionDetail): string {
    return (line.Item?.ItemAttributes ?? [])
      .filter(({ AttributeId, Value }) => Value && this.template.PrintAttributes.includes(AttributeId))
      .map(({ Value }) => Value)
      .join('/');
  }

  #dueText(line: TransactionDetail, index: number): string {
    const due = this.transaction.DueDateTime;
    if (!due || !line.Item?.DueDateTimeTracking) return '';
    return [`${index + 1}/${this.total}`, formatDate(due, 'shortDay'), formatDate(due), formatDate(due, 'time')].join(
      ' ',
    );
  }
}
