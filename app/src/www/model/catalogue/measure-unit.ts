/**
 * Numbers the ways an item is sold; `Quantity` is 0 and so falsy, which a plain truth test would
 * take for unset.
 */
export enum MeasureUnit {
  Quantity = 0,
  Weight = 1,
  Size = 2,
  Time = 3,
}
