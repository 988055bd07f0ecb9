import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import type { NameValue } from '@core/utilities/name-value';
import type { Contact } from '../contact/contact';
import { Entity } from '../entity';
import type { Subscriber } from '../subscriber/subscriber';
import type { InStoreCredit } from './in-store-credit';
import type { LoyaltyPoint } from './loyalty-point';
import type { Offered } from './offers';
import type { Payment } from './payment';
import type { Told } from './told';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';
import type { TransactionStatus } from './transaction-status';

/** The transaction as it was before an edit, and who (`Key`) edited it when. */
export interface EditHistoryEntry {
  DateValue: Dayjs;
  Key?: string;
  Object: Transaction;
}

/** The sale that a return takes back. */
export interface ReturnedSale {
  transactionId: string;
  number: string;
  /** What it came to when the return was begun, and what had been paid for it. */
  total?: number;
  paid?: number;
  /** The ids of the methods. */
  paidBy?: string[];
  /** What the return came to when somebody with the right to refund last had it in hand. */
  agreed?: number;
}

/** A subscription or recurring transaction that was sent for a sale. */
export interface SentSchedule extends Pick<Subscriber, 'SubscriberId' | 'IsRecurringTransaction'> {
  /** The `TransactionId` of a subscription's first transaction. */
  firstId: string;
  /** Of a recurring transaction: what has been billed since then must not be billed again. */
  startDate?: string;
}

/** What tells one payment from another. */
export type Tendered = Pick<Payment, 'TenderId' | 'PaymentMethodId' | 'Amount' | 'RegisterId' | 'ProcessorRef'> & {
  Id?: number;
};

/** What a transaction stores. All of it travels in its JSON, but for `EditHistoryArray`. */
export abstract class TransactionFields extends Entity {
  override Controller = 'Transactions';
  override Id = 0;
  override Revision = 0;
  TransactionId: string = newGuid();
  StoreId?: string;
  CompanyId?: string;
  TransactionType = TransactionType.Invoice;
  /** The order number that people see: the lines' distinct display ids. */
  TransactionIds = '';
  /** False for an online booking or pickup that the store has yet to confirm. */
  Confirmed = true;
  /** Who sold it: whoever first saves or parks it. None until then. */
  InsertedBy?: string;

  Customer: Contact | null = null;
  CustomerId?: string | null;
  /** What the sale is billed and priced with. The group that its customer belongs to wins, but only until it is placed. */
  CustomerGroupContactId?: string | null;
  /** The one that was linked by hand, which stays whoever the customer is. */
  linkedGroupId?: string | null;
  ReferrerContactId?: string | null;
  /** The customer's or their group's own taxes, by their ids. None until it is known whose hold. */
  customerTerms?: { taxes?: readonly string[] };

  TransactionDateTime: Dayjs = dayjs();
  DueDateTime: Dayjs | null = null;
  ExpirationDateTime: Dayjs | null = null;
  LastPersisted: Dayjs = dayjs();
  BookingDateTime?: Dayjs | null;
  BookingEndDateTime?: Dayjs | null;
  BookingWith?: string | null;
  PickupDateTime?: Dayjs | null;
  /** The JSON text of an address. */
  PickupAddress?: string | null;
  PickupBy?: string | null;
  PickupDuration?: number | null;
  DeliveryDateTime?: Dayjs | null;
  /** The JSON text of an address. */
  DeliveryAddress?: string | null;
  DeliveryBy?: string | null;
  DeliveryDuration?: number | null;

  OutsourcedStoreId?: string | null;
  InvoiceId?: string | null;
  SubscriberId?: string | null;
  Subscriber?: Subscriber | null;

  /** Printed on the customer's documents, unlike the `Memo`. */
  Notes = '';
  Memo = '';
  ExtraData?: string | null;
  ExtraDataArray: NameValue[] = [];
  EditHistory = '';
  EditHistoryArray: EditHistoryEntry[] = [];

  /** On the whole transaction; negative for a discount. */
  SurchargeDiscountPercentage = 0;
  SurchargeDiscountAmount = 0;
  SurchargeDiscountLabelId?: string | null;
  offered?: Offered;
  /** Of the last card payment; copied onto the payments added afterwards. */
  ProcessorReceipt?: string;
  ProcessorRef?: string;

  TransactionDetails: TransactionDetail[] = [];
  TransactionStatuses: TransactionStatus[] = [];
  Payments: Payment[] = [];
  LoyaltyPoints: LoyaltyPoint[] = [];
  InStoreCredits: InStoreCredit[] = [];
  /** Saved store-credit payments removed in this edit, whose credit goes back on saving. */
  RemovedInStoreCredits: Payment[] = [];
  /** Payments as they were before they were deleted or corrected here. A version that comes from elsewhere, or from a save whose reply was lost, may have them. */
  removedPayments?: Tendered[];
  /** A save of it went out, so it may be stored although no answer came. It outlives a reload until it is finished. */
  wasSent?: boolean;
  /** It may be stored although no answer came, and must not become a second one. It too outlives a reload. */
  sentSchedule?: SentSchedule;
  /** The last refund announced for it whose result is known. What that has paid is on the sale, so nobody is asked about it. */
  knownRefund?: string;
  /** The users who had it in their cart, on its copy on the device. There, it comes back to the first who asks after a reload. */
  cartOf?: string[];
  /** Its goods as this till has opened and sent them. Any others are an edit that the cashier has not seen. */
  knownGoods?: string[];
  /** When it was made, as a text. Its conversion has dated it anew. */
  wasMadeAt?: string;
  /** While the van has to wait for the goods: when it was to come, and when it comes now, as texts. */
  lateDelivery?: { agreed: string; now: string } | null;
  /** It was completed when it came into the cart, and this had been paid. Only who pays more is told of it again. */
  paidWhenCompleted?: number;
  /** What the messages about it go by, as it is stored. Each copy carries it until the next version is. */
  told?: Told;

  LastGroupId = 0;
  totalChangeDue = 0;
  ShowDetails?: boolean;
  /** A saved transaction that is being worked on at the till. */
  isExisting?: boolean;
  /** On a return in the cart, and so on its copy on the device. */
  returnedSale?: ReturnedSale;
  /** On a booking that a customer is making, and so on its copy in the browser. */
  isOnlineBooking?: boolean;
  /** Its card has been charged, and the back-end has yet to accept it. */
  isPaidOnline?: boolean;
  /** The customer has come to the payment, so a card may have been charged. */
  isAtPayment?: boolean;

  // Written by `refreshCalculations` only. List rows arrive with these and without their sources.
  Calc_TotalCalculatedIncludingTaxBeforeSurchargeDiscount = 0;
  Calc_TotalPriceXQuantityXAmount = 0;
  Calc_TotalOriginalPriceXQuantityXAmount = 0;
  Calc_TotalCalculatedExcludingTax = 0;
  Calc_TotalCalculatedTax = 0;
  Calc_TotalCalculatedIncludingTax = 0;
  Calc_TransactionSurchargeDiscount = 0;
  Calc_TotalItemQuantity = 0;
  Calc_SubItemQuantity = 0;
  Calc_TotalSupplyPrice = 0;
  Calc_TotalPiecesQuantity = 0;
  Calc_TotalTurnaroundMinutes = 0;
  Calc_TotalPaid = 0;
  Calc_TotalDue = 0;
  Calc_AveragePercentProcessed = 0;
  Calc_TotalItemCollected = 0;

  get TotalCalculatedIncludingTaxBeforeSurchargeDiscount(): number {
    return this.Calc_TotalCalculatedIncludingTaxBeforeSurchargeDiscount;
  }

  get TotalPriceXQuantityXAmount(): number {
    return this.Calc_TotalPriceXQuantityXAmount;
  }

  get TotalOriginalPriceXQuantityXAmount(): number {
    return this.Calc_TotalOriginalPriceXQuantityXAmount;
  }

  get TotalCalculatedExcludingTax(): number {
    return this.Calc_TotalCalculatedExcludingTax;
  }

  get TotalCalculatedTax(): number {
    return this.Calc_TotalCalculatedTax;
  }

  get TotalCalculatedIncludingTax(): number {
    return this.Calc_TotalCalculatedIncludingTax;
  }

  get TransactionSurchargeDiscount(): number {
    return this.Calc_TransactionSurchargeDiscount;
  }

  get TotalItemQuantity(): number {
    return this.Calc_TotalItemQuantity;
  }

  get SubItemQuantity(): number {
    return this.Calc_SubItemQuantity;
  }

  get TotalSupplyPrice(): number {
    return this.Calc_TotalSupplyPrice;
  }

  get TotalPiecesQuantity(): number {
    return this.Calc_TotalPiecesQuantity;
  }

  get TotalTurnaroundMinutes(): number {
    return this.Calc_TotalTurnaroundMinutes;
  }

  get TotalPaid(): number {
    return this.Calc_TotalPaid;
  }

  get TotalDue(): number {
    return this.Calc_TotalDue;
  }

  get AveragePercentProcessed(): number {
    return this.Calc_AveragePercentProcessed;
  }

  get TotalItemCollected(): number {
    return this.Calc_TotalItemCollected;
  }
}
