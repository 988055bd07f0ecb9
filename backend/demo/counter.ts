/*
 * Turns a store's items and settings into look-up functions, by name or by id, for code that
 * places orders. The lists are read when the counter opens, so records added later are not found
 * until another one is opened.
 */
import { fullNameOf } from '../catalogue/item-names';
import { itemsOfStore } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import {
  categories,
  paymentMethods,
  processLabels,
  registers,
  surchargeDiscountLabels,
  taxes,
} from '../settings/settings-records';

export type Counter = ReturnType<typeof openCounter>;

/** What taking an order needs of a store, read once for any number of orders. */
export function openCounter(context: StoreContext) {
  // Without a register, `registerId` is undefined, whereas the look-ups throw as soon as they are
  // asked for an unknown key.
  return {
    item: lookUp(itemsOfStore(context), fullNameOf),
    category: lookUp(categories.list(context), (category) => category.CategoryId),
    tax: lookUp(taxes.list(context), (tax) => tax.TaxId),
    paymentMethod: lookUp(paymentMethods.list(context), (method) => method.Name),
    label: lookUp(surchargeDiscountLabels.list(context), (label) => label.Name),
    processLabel: lookUp(processLabels.list(context), (label) => String(label['Name'])),
    registerId: registers.list(context)[0]?.RegisterId,
  };
}

function lookUp<Row>(rows: Row[], keyOf: (row: Row) => string): (key: string) => Row {
  // When two rows share a key, the later one wins.
  const byKey = new Map(rows.map((row) => [keyOf(row), row]));
  return (key) => {
    const row = byKey.get(key);
    if (!row) throw new Error(`The store has no "${key}".`);
    return row;
  };
}
