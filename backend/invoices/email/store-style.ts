import type { Dayjs } from '@core/utilities/dates';
import type { TargetedField } from '@core/utilities/extra-field-target';
import { toCents } from '@model/transaction/line-amounts';
import { type RenderOptions, RenderStyle } from '@model/transaction/rendering/render-options';
import type { StoreContext } from '../../frame/context';
import { storeClock } from '../../lists/day-range';
import { extraFields } from '../../settings/settings-records';
import { textOf } from '../../storage/fields';
import { stores, users } from '../../stores/store-records';

const PERCENT = new Intl.NumberFormat('en-US', { style: 'percent', minimumIntegerDigits: 2 });

/** Renders for a store from its stored records, as its tills do from theirs. */
export class StoreStyle extends RenderStyle {
  readonly #context: StoreContext;
  readonly #money: Intl.NumberFormat;

  constructor(context: StoreContext, options: RenderOptions) {
    super(options);
    const store = stores.find(context, context.storeId);
    const currency = textOf(store?.['CurrencyCode']);
    const display = textOf(store?.['CurrencyDisplay']);
    this.#context = context;
    this.#money = new Intl.NumberFormat('en-US', {
      minimumFractionDigits: 2,
      maximumFractionDigits: 2,
      ...(options.autoAddCurrency && /^[A-Z]{3}$/.test(currency) && { style: 'currency', currency }),
      currencyDisplay: display === 'code' || display === 'symbol' ? display : 'narrowSymbol',
    });
  }

  money(amount: number): string {
    return this.#money.format(toCents(amount));
  }

  percent(percentage: number): string {
    return PERCENT.format(percentage / 100);
  }

  userName(userId: unknown): string {
    return users.find(this.#context, userId)?.DisplayName ?? '';
  }

  storeName(storeId: unknown): string {
    return textOf(stores.find(this.#context, storeId)?.['Name']);
  }

  extraFields(): TargetedField[] {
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
