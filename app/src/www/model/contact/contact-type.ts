/**
 * Tells kinds of contact apart by explicit numbers, so reordering the members changes no value.
 */
export enum ContactType {
  Customer = 0,
  Lead = 1,
  Supplier = 2,
  Group = 10,
  Referrer = 20,
  Reseller = 30,
}
