import { parseRecord } from '../json-twins';

interface PreferenceFields {
  PriceBookId?: string;
  SurchargeDiscountId?: string;
  EntireTransactionSurchargeDiscountId?: string;
  UseTransactionTaxes?: boolean;
  Taxes?: string[];
}

function namesAChoice(record: PreferenceFields): boolean {
  return Boolean(record.PriceBookId || record.SurchargeDiscountId || record.EntireTransactionSurchargeDiscountId);
}

/** A customer's preferences in one store. */
export class ContactPreferences implements PreferenceFields {
  PriceBookId = '';
  /** The label applied to each line. */
  SurchargeDiscountId = '';
  EntireTransactionSurchargeDiscountId = '';
  /** Lines keep their items' taxes; otherwise they get `Taxes`. */
  UseTransactionTaxes = true;
  Taxes: string[] = [];
  Preferences: unknown[] = [];

  init(): void {
    Object.assign(this, new ContactPreferences());
  }

  updateFromJson(text: string | null | undefined, storeId: string | undefined): void {
    const stored = parseRecord<PreferenceFields | StoreContactPreference[]>(text);
    if (Array.isArray(stored)) {
      Object.assign(
        this,
        stored.find((preference) => preference.StoreId === storeId),
      );
    } else if (stored && namesAChoice(stored)) {
      // The older form is one record for all stores.
      Object.assign(this, stored);
    } else {
      this.init();
    }
  }

  /** The taxes in place of the items' own, if there are any such. */
  get ownTaxes(): string[] | undefined {
    return this.UseTransactionTaxes ? undefined : (this.Taxes ?? []);
  }

  hasPreference(): boolean {
    return namesAChoice(this) || this.Preferences?.length > 0;
  }
}

/** One element of the stored `Preferences` list of a contact. */
export class StoreContactPreference implements PreferenceFields {
  StoreId?: string;
  PriceBookId?: string;
  SurchargeDiscountId?: string;
  EntireTransactionSurchargeDiscountId?: string;
  Taxes?: string[];
  UseTransactionTaxes?: boolean;

  updateFrom(source: PreferenceFields, storeId: string | undefined): void {
    this.StoreId = storeId;
    this.PriceBookId = source.PriceBookId;
    this.SurchargeDiscountId = source.SurchargeDiscountId;
    this.EntireTransactionSurchargeDiscountId = source.EntireTransactionSurchargeDiscountId;
    this.Taxes = source.Taxes;
    this.UseTransactionTaxes = source.UseTransactionTaxes;
  }
}

/** The stored list with one store's element replaced or added; the other stores' stay as they are. */
export function withStorePreference(
  text: string | null | undefined,
  storeId: string | undefined,
  current: PreferenceFields,
): StoreContactPreference[] {
  const parsed = parseRecord<PreferenceFields | StoreContactPreference[]>(text);
  const stored = Array.isArray(parsed) ? parsed : [];
  const storeIds = stored.map((preference) => preference.StoreId);
  if (!storeIds.includes(storeId)) storeIds.push(storeId);

  return storeIds.map((id, index) => {
    const preference = new StoreContactPreference();
    preference.updateFrom(id === storeId ? current : (stored[index] ?? current), id);
    return preference;
  });
}
