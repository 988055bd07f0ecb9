export enum TransactionType {
  /** Only a filter value for lists; no transaction has it. */
  All = -1,
  Invoice = 0,
  Quote = 1,
  Booking = 2,
  PickupDelivery = 3,
  DropDelivery = 4,
}
