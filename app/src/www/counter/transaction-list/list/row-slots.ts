import { linkedSignal, type Signal } from '@angular/core';

interface Sale {
  TransactionId?: string;
}

interface RowSlot<T> {
  key: number;
  sale: T;
}

/**
 * Says which drawn row shows which sale. A row is costly to make, so another page or order of the same list reuses the
 * rows. When the list itself changes, a menu may be open on a row, and each row stays with its sale.
 */
export function rowSlots<T extends Sale>(list: Signal<T[]>, page: Signal<T[]>): Signal<RowSlot<T>[]> {
  let lastKey = 0;
  return linkedSignal<{ list: T[]; page: T[] }, RowSlot<T>[]>({
    source: () => ({ list: list(), page: page() }),
    computation: ({ list, page }, before) =>
      page.map((sale, place) => {
        const slot =
          before?.source.list === list
            ? before.value.at(place)
            : before?.value.find((slot) => slot.sale.TransactionId === sale.TransactionId);
        return { key: slot?.key ?? ++lastKey, sale };
      }),
  });
}
