import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { latinDigits } from '@core/utilities/typed-numbers';
import type { Item } from '@model/catalogue/item';
import { CustomerLookup } from './customer-lookup';

const ITEM_SUGGESTIONS = 3;

/** The store's items by the code that they carry. */
@Injectable({ providedIn: 'root' })
export class ItemCodes {
  readonly #customers = inject(CustomerLookup);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /** What is no customer's card. */
  isItem(code: string): boolean {
    return !!itemWithSku(this.#state.Store?.Items ?? [], code);
  }

  /** Null for one that is disabled, which the user is told. */
  find(code: string): Item | null | undefined {
    const item = itemWithSku(this.#state.Store?.Items ?? [], code);
    if (!item?.Disable) return item;
    this.#toasts.toast(`Item is disabled.${code}`);
    return null;
  }

  tellNotFound(code: string, { mayBeItem = true } = {}): void {
    if (mayBeItem && this.#state.IsLoadingItemsAndImages)
      this.#toasts.toastError(`The items are still loading. Please try ${code} again in a moment.`);
    else if (this.#customers.isCutOff)
      this.#toasts.toastError(`Customers can't be looked up without a connection. Please try ${code} again later.`);
    else this.#toasts.toastError(`Nothing found for ${code}`);
  }
}

/** As typed, and as it is stored when the keyboard has other digits. */
const inBothDigits = (text: string) => [text, latinDigits(text)];

/** The first sellable items whose name holds the text in any letter case, or whose SKU holds it as typed. */
export function suggestItems(items: readonly Item[], text: string): Item[] {
  const wanted = inBothDigits(text);
  const lowered = wanted.map((one) => one.toLowerCase());
  const found: Item[] = [];
  for (const item of items) {
    if (item.ParentItemId || item.IsAddOn || item.Disable) continue;
    const name = item.Name?.toLowerCase();
    if (lowered.some((one) => name?.includes(one)) || wanted.some((one) => item.SKU?.includes(one))) found.push(item);
    if (found.length === ITEM_SUGGESTIONS) break;
  }
  return found;
}

export function itemWithSku(items: readonly Item[], sku: string): Item | undefined {
  const wanted = inBothDigits(sku).map((text) => text.toLowerCase());
  const item = items.find(({ SKU }) => SKU?.length === sku.length && wanted.includes(SKU.toLowerCase()));
  if (item || !/^0\d{12}$/.test(sku)) return item;
  // A camera reads a product code of twelve digits with the zero that makes it an international one.
  const code = sku.slice(1);
  return itemWithSku(items, code) ?? items.find(({ SKU }) => /^[01]\d{7}$/.test(SKU ?? '') && inFull(SKU) === code);
}

/** Small goods such as cans print their product code in eight digits, without its zeros. A camera puts them in again. */
function inFull([system, a, b, c, d, e, zeros, check]: string): string {
  if (zeros < '3') return [system, a, b, zeros, '0000', c, d, e, check].join('');
  if (zeros === '3') return [system, a, b, c, '00000', d, e, check].join('');
  if (zeros === '4') return [system, a, b, c, d, '00000', e, check].join('');
  return [system, a, b, c, d, e, '0000', zeros, check].join('');
}
