/*
 * Answers what rendering asks about money, names and extra fields: amounts go to the utilities
 * provider, ids are looked up in the company and store that the state provider holds. State is
 * read at each call, so a switch of store or company takes effect at once. With no company held or
 * an id unknown, the lookups give an empty string or list.
 */
import { dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { ModelServices } from '../../model-services';
import { type RenderOptions, RenderStyle } from './render-options';

/** Renders for the store and the company that the application state holds. */
export class SessionStyle extends RenderStyle {
  readonly baseUrl = () => Utilities.getBaseUrl();
  readonly now = () => dayjs();

  constructor(
    readonly services: ModelServices,
    options: RenderOptions,
  ) {
    super(options);
  }

  money(amount: number): string {
    return this.services.utilitiesProvider.formatCurrency(amount, !!this.options.autoAddCurrency);
  }

  percent(percentage: number): string {
    return this.services.utilitiesProvider.formatPercent(percentage);
  }

  userName(userId: string | null | undefined): string {
    const { Company, Store } = this.services.stateProvider;
    // Who served may work in another store only.
    const user = Company?.Users.find((each) => each.UserId === userId);
    // Without this test on the id, a missing one could match a user row that has none.
    return userId ? (user?.DisplayName ?? Store?.getDisplayNameByUserId(userId) ?? '') : '';
  }

  storeName(storeId: string | null | undefined): string {
    return this.services.stateProvider.Company?.Stores.find((store) => store.StoreId === storeId)?.Name ?? '';
  }

  extraFields() {
    return this.services.stateProvider.Company?.ExtraFields ?? [];
  }

  override log(line: string): void {
    this.services.logProvider.log(line);
  }
}
