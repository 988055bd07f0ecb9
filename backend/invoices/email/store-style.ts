/*
 * Gives a renderer the values that depend on one store: money text, names, extra fields, the
 * public address and the current time. The constructor reads the currency once and keeps it for
 * later calls to money, while the other lookups go through the held context when they are called.
 */
import type { Dayjs } from '@core/utilities/dates';
import type { TargetedField } from '@core/utilities/extra-field-target';
import { type Currency, formatMoney, formatPercent } from '@core/utilities/money';
import { type RenderOptions, RenderStyle } from '@model/transaction/rendering/render-options';
import type { StoreContext } from '../../frame/context';
import { storeClock } from '../../lists/day-range';
import { extraFields } from '../../settings/settings-records';
import { textOf } from '../../storage/fields';
import { stores, users } from '../../stores/store-records';

/** Renders for a store from its stored records, as its tills do from theirs. */
export class StoreStyle extends RenderStyle {
  readonly #context: StoreContext;
  readonly #currency?: Currency;
  readonly percent = formatPercent;

  constructor(context: StoreContext, options: RenderOptions) {
    super(options);
    this.#context = context;
    // Without the option the currency stays undefined. With it, a store that is not found gives an
    // empty object, so formatMoney can still tell the two cases apart.
    if (options.autoAddCurrency) this.#currency = stores.find(context, context.storeId) ?? {};
  }

  money(amount: number): string {
    return formatMoney(amount, this.#currency);
  }

  userName(userId: unknown): string {
    return users.find(this.#context, userId)?.DisplayName ?? '';
  }

  storeName(storeId: unknown): string {
    return textOf(stores.find(this.#context, storeId)?.['Name']);
  }

  extraFields(): TargetedField[] {
    // Target becomes a number here, so a stored text of "2" is handed on as 2.
    return extraFields
      .list(this.#context)
      .map((field) => ({ Name: textOf(field['Name']), Target: Number(field['Target']) }));
  }

  baseUrl(): string {
    return this.#context.publicUrl();
  }

  now(): Dayjs {
    return storeClock(this.#context)(this.#context.now);
  }
}
