/*
 * Builds one complete invoice and exports it as JSON text. Its parts refer to each other through
 * ids made from a common prefix, so the customer, tax and category match wherever they are named.
 * Because it is text, each reader parses an object of its own.
 */
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { SAMPLE_COMPANY_ID, SAMPLE_STORE_ID } from '../fixed-values';

/**
 * The number must have two digits to complete the last group of twelve: id(10) ends in
 * 0d2c8b6f4b10.
 */
const id = (number: number) => `5a3d1e00-7c42-4b1f-9e55-0d2c8b6f4b${number}`;
const [TransactionId, CustomerId, TaxId, CategoryId] = [10, 11, 12, 13].map(id);
const MADE_AT = '2019-03-12T09:30:00.000Z';
const TAX = { TaxId, Rate: 5, IsInclusive: false };

/**
 * Amount includes the tax, so the tax in it is 5/105 of it: about 1.05 of 22 and 14.55 of 305.60,
 * together the 15.60 charged. The 5 and 105 must change with the rate above. The payment ids
 * become id(21) and id(22), clear of the numbers used elsewhere in the record.
 */
const payment = (Id: number, Amount: number) => ({
  Id,
  PaymentId: id(20 + Id),
  TransactionId,
  PaymentMethodId: id(14),
  PaymentDateTime: MADE_AT,
  Amount,
  PaymentTaxes: [{ ...TAX, Amount: (Amount * 5) / 105 }],
  PaymentCategories: [{ CategoryId, Amount }],
});

/** A whole record as the back-end sends it: 4 × 78.00 and 5% tax make 327.60, which two payments settle. */
export const SAMPLE_INVOICE = JSON.stringify({
  Id: 1,
  Revision: 2,
  TransactionId,
  TransactionType: 0,
  StoreId: SAMPLE_STORE_ID,
  CompanyId: SAMPLE_COMPANY_ID,
  TransactionDateTime: MADE_AT,
  DueDateTime: '2019-03-17T09:30:00.000Z',
  Notes: '',
  Memo: '',
  SurchargeDiscountAmount: 0,
  SurchargeDiscountPercentage: 0,
  ExtraData: "[{'Key':'Location','Value':''}]",
  TransactionDetails: [
    {
      Id: 1,
      TransactionDetailId: id(15),
      ItemId: id(16),
      CategoryId,
      Quantity: 4,
      Price: 78,
      ProgressTracking: true,
      CollectionTracking: true,
      TransactionDetailTaxes: [TAX],
    },
  ],
  Payments: [payment(1, 22), payment(2, 305.6)],
  TransactionStatuses: [TransactionStatusCode.COLLECTEDBYSTORE, TransactionStatusCode.PAID].map((Status) => ({
    Status,
    StatusDateTime: MADE_AT,
  })),
  CustomerId,
  Customer: {
    ContactId: CustomerId,
    ContactType: 0,
    FirstName: 'Sam',
    LastName: 'Sample',
    DisplayName: 'Sam Sample',
    Phones: JSON.stringify([{ Name: 'Mobile', Value: '0491570156' }]),
    StreetName: 'High Street',
    CitySuburb: 'Sampleton',
    ZipPostCode: '2000',
    TotalPoints: 326,
  },
  Subscriber: null,
});
