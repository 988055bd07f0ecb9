import type { Dayjs } from '@core/utilities/dates';
import type { TargetedField } from '@core/utilities/extra-field-target';
import type { FillOptions } from '../../tags/fill-tags';

/** What a template says about how its transactions are shown. */
export interface RenderOptions extends FillOptions {
  /** Show amounts; on by default. */
  price?: boolean;
  /** The ids of the attributes whose values are shown on lines, in this order. */
  attributes?: readonly string[] | null;
  /** The ids of the categories whose lines are shown; none for all. */
  categories?: readonly string[] | null;
  /** The width of text columns; 80 by default. */
  lineWidth?: number | null;
  /** Show booking times under lines. */
  booking?: boolean;
  /** Show the currency sign in amounts. */
  autoAddCurrency?: boolean;
  /** Show the customer's name and phone, where several transactions are listed. */
  customer?: boolean;
}

export const PAGE_WIDTH = 80;

/** The options with their defaults filled in, and the formatting that follows from them and from the store. */
export abstract class RenderStyle {
  readonly attributes: readonly string[];
  readonly categories: readonly string[];
  readonly width: number;

  constructor(readonly options: RenderOptions) {
    this.attributes = options.attributes ?? [];
    this.categories = options.categories ?? [];
    this.width = options.lineWidth || PAGE_WIDTH;
  }

  /** An amount that a template without prices leaves out. */
  price(amount: number): string {
    return this.options.price === false ? '' : this.money(amount);
  }

  /** Whether the category filter names this category. */
  lists(categoryId: string | null | undefined): boolean {
    return !!categoryId && this.categories.includes(categoryId);
  }

  abstract money(amount: number): string;
  abstract percent(percentage: number): string;
  abstract userName(userId: string | null | undefined): string;
  abstract storeName(storeId: string | null | undefined): string;
  abstract extraFields(): readonly TargetedField[];
  /** The base of public links. */
  abstract baseUrl(): string;
  abstract now(): Dayjs;

  log?(line: string): void;
}
