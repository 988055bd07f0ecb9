/*
 * Rebuilds a shift's closing report from stored data and renders it as tag values or as a table. A
 * rebuild turns the dates into Dayjs, settles each list against its JSON text, makes model objects
 * of the rows and only then adds up the three totals. The tags and both tables read those totals,
 * so a change to the payment groups shows in them only after another rebuild. All amounts pass
 * through one formatter, so templates and tables show money alike.
 */
import { dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { Dayjs } from 'dayjs';
import { Entity, fillAll } from '../entity';
import { twinList } from '../json-twins';
import { currentDateTags, dateTags } from '../tags/common-tags';
import { type FillOptions, fillTags, type Tags } from '../tags/fill-tags';
import type { Payment } from '../transaction/payment';
import { ClosurePaymentGroup } from './closure-payment-group';
import { type ClosureRow, closureTableHtml, closureTableText } from './closure-table';

/** The end-of-shift report of one register. */
export class RegisterClosure extends Entity {
  override Controller = 'RegisterClosures';
  declare RegisterClosureId: string;
  declare RegisterId: string;
  declare OpeningDate: Dayjs;
  declare ClosureDate: Dayjs;
  ClosedByUserId?: string;
  ClosureNotes?: string;
  PaymentGroups?: string;
  PaymentGroupsList: ClosurePaymentGroup[] = [];
  Payments?: string;
  PaymentList: Payment[] = [];
  TotalRecorded = 0;
  /** Without the floats. */
  TotalActual = 0;
  TotalDifference = 0;

  replaceTags(template: string | null | undefined, options: FillOptions = {}): string {
    const tags: Tags = {
      ...dateTags(this.OpeningDate, 'Opening', ['date', 'time', 'day']),
      ...dateTags(this.ClosureDate, 'Closing', ['date', 'time', 'day']),
      ...currentDateTags(),
      ClosedBy: () => this.services.useridtodisplaynamePipe.transform(this.ClosedByUserId),
      Notes: this.ClosureNotes,
      TotalDifference: this.#money(this.TotalDifference),
      TotalActual: this.#money(this.TotalActual),
      TotalRecorded: this.#money(this.TotalRecorded),
      // Takes isHtml when it is called, so one tag serves both HTML and plain-text templates.
      ClosureTable: ({ isHtml }) => (isHtml ? closureTableHtml : closureTableText)(this.#rows(), this.#totalsRow()),
    };
    return fillTags(template, tags, options);
  }

  getHtmlClosureTable(): string {
    return closureTableHtml(this.#rows(), this.#totalsRow()).html;
  }

  getTextClosureTable(): string {
    return closureTableText(this.#rows(), this.#totalsRow());
  }

  protected override rebuild(source: object): void {
    // Has to be asked before copyFrom, which may replace both lists; the answers tell twinList
    // whether the list or its text counts.
    const held = { groups: this.holds(this.PaymentGroupsList), payments: this.holds(this.PaymentList) };
    this.copyFrom(source);
    this.OpeningDate = dayjs(this.OpeningDate);
    this.ClosureDate = dayjs(this.ClosureDate);

    [this.PaymentGroups, this.PaymentGroupsList] = twinList(held.groups, this.PaymentGroups, this.PaymentGroupsList);
    // The rows may be plain parsed objects up to here; the sums below need the group objects.
    this.PaymentGroupsList = fillAll(() => new ClosurePaymentGroup(), this.PaymentGroupsList);
    [this.Payments, this.PaymentList] = twinList(held.payments, this.Payments, this.PaymentList);
    this.PaymentList = fillAll(() => this.services.modelFactory.createPayment(), this.PaymentList);

    const sum = (amount: (group: ClosurePaymentGroup) => number) =>
      this.PaymentGroupsList.reduce((total, group) => total + amount(group), 0);
    // Number keeps the sum numeric when an amount is held as text: 0 + '12.50' would give
    // '012.50'. A group without a recorded amount counts as 0.
    this.TotalRecorded = sum((group) => Number(group.recorded ?? 0));
    this.TotalActual = sum((group) => group.excludingCashFloat);
    this.TotalDifference = sum((group) => group.difference);
  }

  #rows(): ClosureRow[] {
    return this.PaymentGroupsList.map((group) => ({
      name: this.services.paymentMethodIdToNamePipe.transform(group.paymentMethodId),
      amounts: [group.excludingCashFloat, Number(group.recorded ?? 0), group.difference].map(this.#money),
    }));
  }

  #totalsRow(): ClosureRow {
    // The amounts stand in the column order of #rows: actual, recorded, difference.
    return { name: 'Totals', amounts: [this.TotalActual, this.TotalRecorded, this.TotalDifference].map(this.#money) };
  }

  /**
   * An arrow function, because it is handed to map without its object and would otherwise lose
   * `this`. It rounds to two decimals before formatting.
   */
  readonly #money = (amount: number) =>
    this.services.utilitiesProvider.formatCurrency(Utilities.roundTo(amount, 2), true);
}
