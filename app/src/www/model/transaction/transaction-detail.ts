import type { Dayjs } from '@core/utilities/dates';
import { MeasureUnit } from '../catalogue/measure-unit';
import { fillAll, filled } from '../entity';
import * as amounts from './line-amounts';
import { displayId } from './order-numbers';
import {
  lineAverageProcessed,
  minutesLeft,
  turnaroundMinutes,
  unitProcessed,
  unitsCollected,
  unitsLeft,
} from './progress';
import { logValue, reviveDates } from './rebuild';
import { surchargeTooltip } from './surcharge-tooltip';
import { TransactionDetailFields } from './transaction-detail-fields';
import type { TransactionDetailTax } from './transaction-detail-tax';

type Booking = Pick<TransactionDetailFields, 'BookingDateTime' | 'BookingWith' | 'TurnaroundTimeMinutes'>;

/** One line of a transaction. The `get…` totals take the transaction's own surcharge or discount. */
export class TransactionDetail extends TransactionDetailFields {
  get PriceXQuantityXAmount(): number {
    return amounts.lineValue(this);
  }

  get OriginalPriceXQuantityXAmount(): number {
    return amounts.originalLineValue(this);
  }

  get TotalCalculatedIncludingTax(): number {
    return amounts.lineTotalIncludingTax(this);
  }

  get TotalOriginalCalculatedIncludingTax(): number {
    return amounts.withExclusiveTaxes(this.OriginalPriceXQuantityXAmount, this);
  }

  get TotalCalculatedTax(): number {
    return amounts.lineTotalTax(this);
  }

  get TotalCalculatedExcludingTax(): number {
    return amounts.lineTotalExcludingTax(this);
  }

  get SurchargeDiscountPercentage(): number {
    return amounts.linePercentage(this);
  }

  set SurchargeDiscountPercentage(percentage: number) {
    this.Price = amounts.priceAtPercentage(this, percentage);
    this.services.logProvider.log(`price after discount and format: ${this.Price}`);
  }

  get FormattedPrice(): number | undefined {
    return this.Price == null ? undefined : amounts.roundToCents(this.Price);
  }

  set FormattedPrice(price: number) {
    this.Price = price;
  }

  get surchargeDiscountTooltip(): string {
    const percentage = this.SurchargeDiscountPercentage;
    return percentage ? surchargeTooltip(this.services, { percentage, labelId: this.SurchargeDiscountLabelId }) : '';
  }

  get TotalTurnaroundMinutes(): number {
    return turnaroundMinutes(this);
  }

  /** Of what has not come back. */
  get minutesLeft(): number {
    return minutesLeft(this);
  }

  get BookingDateTimeEnd(): Dayjs | undefined {
    return this.BookingDateTime?.add(this.minutesLeft, 'minute');
  }

  get FullyCollected(): boolean {
    return unitsLeft(this) === unitsCollected(this);
  }

  get PartiallyCollected(): boolean {
    return this.Collections.length > 0;
  }

  /** The processed percentage by unit number; units without a process are absent. */
  get ProcessesArray(): (number | undefined)[] {
    const byUnit: number[] = [];
    for (const { Id: unit = 0 } of this.Processes) byUnit[unit] ??= this.GetTotalProcessed(unit);
    return byUnit;
  }

  get AveragePercentProcessed(): number {
    return lineAverageProcessed(this);
  }

  getCalculatedTax(tax: TransactionDetailTax, percentage = 0, amount = 0, base = 0): number {
    return amounts.lineTax(this, tax, { percentage, amount, base });
  }

  getTotalCalculatedTax(percentage = 0, amount = 0, base = 0): number {
    return amounts.lineTotalTax(this, { percentage, amount, base });
  }

  getTotalCalculatedIncludingTax(percentage = 0, amount = 0, base = 0): number {
    return amounts.lineTotalIncludingTax(this, { percentage, amount, base });
  }

  getTotalCalculatedExcludingTax(percentage = 0, amount = 0, base = 0): number {
    return amounts.lineTotalExcludingTax(this, { percentage, amount, base });
  }

  GetTotalProcessed(unit: number): number {
    return unitProcessed(this, unit);
  }

  /** Whether a label that may be used only once has been used on that unit, or else on any unit. */
  isLabelUsedUp(labelId: string | null | undefined, unit?: number): boolean {
    const label = this.services.stateProvider.Store?.ProcessLabels.find((entry) => entry.ProcessLabelId === labelId);
    if (!labelId || !label?.PreventMultiUse) return false;
    return this.Processes.some(({ ProcessLabelId, Id }) => ProcessLabelId === labelId && (!unit || Id === unit));
  }

  /**
   * Taxes the line with those in place of the usual ones or, without a list, as usual again. Goods that have no taxes stay
   * untaxed, whoever buys them. What the line has already stays at the rate that it was rung up at.
   */
  taxAs(taxIds: readonly string[] | undefined): void {
    if (!taxIds && !this.usualTaxes) return;
    const { modelFactory, stateProvider } = this.services;
    const usual =
      this.usualTaxes ??
      this.TransactionDetailTaxes.map(({ TaxId, Rate, IsInclusive }) => ({ TaxId, Rate, IsInclusive }));
    const known = [...usual, ...(stateProvider.Store?.Taxes ?? [])];
    const wanted = usual.length ? taxIds?.flatMap((id) => known.find(({ TaxId }) => TaxId === id) ?? []) : undefined;
    this.usualTaxes = wanted && usual;
    this.TransactionDetailTaxes = (wanted ?? usual).map(({ TaxId, Rate, IsInclusive }) => {
      const present = this.TransactionDetailTaxes.find((tax) => tax.TaxId === TaxId);
      return present ?? filled(modelFactory.createTransactionDetailTax(), { TaxId, Rate, IsInclusive });
    });
  }

  /** Work that is sold by time takes as long as its amount says. */
  measure(amount: number | null | undefined): void {
    this.Amount = amount;
    if (this.Item.SoldBy !== MeasureUnit.Time) return;
    this.TurnaroundTimeMinutes = this.Item.calculateTurnaourndTimeMinutes(this.OriginalPrice, amount ?? 0);
  }

  /** Work takes as long as its price says. What has a time of another kind keeps it, such as an untracked service's slot. */
  followPrice(): void {
    const { Item, TurnaroundTimeMinutes: minutes } = this;
    const isTimedByPrice = Item.ProgressTracking && !Item.TurnaroundTimeMinutes && Item.SoldBy !== MeasureUnit.Time;
    if (minutes && !isTimedByPrice) return;
    this.TurnaroundTimeMinutes = Item.calculateTurnaourndTimeMinutes(this.OriginalPrice, this.Amount ?? 0);
  }

  /** The item's copy takes the minutes too, so that a later edit of the line does not work them out anew. */
  takeBooking({ BookingWith, BookingDateTime, TurnaroundTimeMinutes }: Booking): void {
    Object.assign(this, { BookingWith, BookingDateTime, TurnaroundTimeMinutes });
    if (TurnaroundTimeMinutes) Object.assign(this.Item, { TurnaroundTimeMinutes });
  }

  /** Records work on one unit, no more than what is left of its 100 percent. */
  addProcess(percent: number, notes: string | undefined, unit: number, userId?: string, labelId?: string | null): void {
    if (this.isLabelUsedUp(labelId, unit)) return;
    const process = this.services.modelFactory.createProcess();
    process.Id = unit;
    process.PercentageProcessed = Math.min(percent, 100 - this.GetTotalProcessed(unit));
    process.ProcessedByUserId = userId;
    process.Notes = notes;
    if (labelId) process.ProcessLabelId = labelId;
    this.Processes.push(process);
  }

  protected override rebuild(source: Partial<TransactionDetail>): void {
    const { logProvider, modelFactory, stateProvider } = this.services;
    logValue(logProvider, 'Updating from transaction detail:', source);
    this.copyFrom(source, ['Item']);

    const { Item: given = this.Item } = source;
    const item = given?.ItemId ? given : stateProvider.Store?.getItem(this.ItemId);
    this.Item = filled(modelFactory.createItem(), item);
    // As it was stored before work that is sold by time took any.
    if (this.Item.SoldBy === MeasureUnit.Time && !this.TurnaroundTimeMinutes) this.measure(this.Amount);
    this.TransactionDetailTaxes = fillAll(modelFactory.createTransactionDetailTax, this.TransactionDetailTaxes);
    this.Processes = fillAll(modelFactory.createProcess, this.Processes);
    this.Collections = fillAll(modelFactory.createCollection, this.Collections);
    reviveDates(this, 'BookingDateTime');
    this.TransactionDetailDisplayId = displayId(this, this.#storePrefix(), this.#categoryPrefix());
  }

  /** Only the back-end stamps `StoreId`, so a line numbered offline belongs to the current store. */
  #storePrefix() {
    const { Company, Store } = this.services.stateProvider;
    const store = this.StoreId ? Company?.Stores.find(({ StoreId }) => StoreId === this.StoreId) : Store;
    return store?.TransactionsPrefix;
  }

  #categoryPrefix() {
    if (this.Category?.SeparateSequence) return this.Category.Prefix;
    const categories = this.services.stateProvider.Store?.Categories;
    return categories?.find(({ CategoryId }) => CategoryId === this.CategoryId)?.Prefix;
  }
}
