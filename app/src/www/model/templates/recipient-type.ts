export enum RecipientType {
  /** The transaction's customer. */
  Default = 0,
  /** The template's fixed recipient. */
  Custom = 1,
  EnterOnUse = 2,
  /** The staff member with whom a line is booked. */
  AllocatedTo = 10,
  PickupBy = 20,
  DeliveryBy = 30,
}
