import type { Dayjs } from '@core/utilities/dates';
import type { ExtraValue } from '../../tags/common-tags';
import type { Sale } from '../debts';

// What the lists of a document read. The models have all of it; the back-end, which mails invoices too, has no models.

export interface ListedItem {
  Name?: string;
  CategoryId?: string | null;
  ItemAttributes?: readonly { AttributeId?: string; Value?: unknown }[];
  AllowAddOns?: boolean;
  AllowAddSubitems?: boolean;
  IsAddOn?: boolean;
  SoldBy?: unknown;
  UnitText?: string | null;
  ProgressTracking?: boolean;
}

export interface ListedLine {
  Item?: ListedItem | null;
  GroupId: number;
  IsGrouped?: boolean;
  Notes?: string | null;
  Price: number;
  OriginalPrice?: number;
  Quantity: number;
  Amount?: number | null;
  PriceXQuantityXAmount: number;
  SurchargeDiscountPercentage: number;
  BookingDateTime?: Dayjs | null;
  BookingWith?: string | null;
  TotalTurnaroundMinutes: number;
}

export interface ListedCustomer {
  ContactId?: string;
  DisplayName?: string;
  ExtraData?: string;
  ExtraDataArray?: readonly ExtraValue[];
  getPhoneNumber(): string;
}

/** The back-end lists only what is owed, so it leaves out what tells of that. */
export interface ListedSale extends Sale {
  TransactionIds: string;
  StoreId?: string;
  TransactionDateTime: Dayjs;
  DueDateTime?: Dayjs | null;
  DueDateTimeTracking: boolean;
  Customer?: ListedCustomer | null;
  CustomerDisplayName: string;
  Notes: string;
  ExtraDataArray: readonly ExtraValue[];
  TransactionDetails: readonly ListedLine[];
  TotalCalculatedExcludingTax: number;
  TotalCalculatedTax: number;
  TotalCalculatedIncludingTax: number;
  TotalPaid: number;
  TotalDue: number;
}
