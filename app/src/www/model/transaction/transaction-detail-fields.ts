import type { Dayjs } from '@core/utilities/dates';
import type { Category } from '../catalogue/category';
import type { Item } from '../catalogue/item';
import { Entity } from '../entity';
import type { Collection } from './collection';
import type { Offered } from './offers';
import type { Process } from './process';
import type { TransactionDetailTax } from './transaction-detail-tax';

/** What a line stores. Its `Id` is the order number, not a row number. */
export abstract class TransactionDetailFields extends Entity {
  override Controller = 'TransactionDetails';
  override Revision = 0;
  TransactionDetailId?: string;
  /** The store's and the register's `Id`, when the number was given offline. */
  OfflinePrefix?: string | null;
  TransactionDetailDisplayId = '';
  TransactionId?: string;
  StoreId?: string;
  CompanyId?: string;

  ItemId?: string;
  /** Set by whoever makes the line; empty for an item that the store no longer has. */
  Item!: Item;
  CategoryId: string | null = null;
  Category?: Category | null;
  SeparateSequence?: boolean;
  ProgressTracking?: boolean;
  CollectionTracking?: boolean;

  /** The unit price before the line's own surcharge or discount. */
  OriginalPrice = 0;
  Price = 0;
  SurchargeDiscountLabelId?: string | null;
  offered?: Offered;
  /** Negative on a return. */
  Quantity = 1;
  /** The measured amount of an item sold by unit; 0 or none counts as 1. */
  Amount?: number | null;
  TurnaroundTimeMinutes?: number | null;
  Notes = '';

  /** 0 for a line of no group. */
  GroupId = 0;
  /** The line comes after the head of its group. */
  IsGrouped = false;
  BookingDateTime?: Dayjs | null;
  BookingWith?: string | null;

  TransactionDetailTaxes: TransactionDetailTax[] = [];
  /** While the customer has taxes of their own: those that the line has for everybody else. */
  usualTaxes?: Pick<TransactionDetailTax, 'TaxId' | 'Rate' | 'IsInclusive'>[];
  Processes: Process[] = [];
  Collections: Collection[] = [];
  /** The units that a return has brought back, as its order notes them. */
  WentBack?: number;
  /** On a return: the line that it comes back from. */
  soldOn?: string;

  showDetail = false;
  isEditable = true;
  /** The store adds this line to every online booking. */
  isAutomatic?: boolean;
  /** The lines that came into an online booking as one bundle share this. */
  bundle?: { id: string; size: number };
}
