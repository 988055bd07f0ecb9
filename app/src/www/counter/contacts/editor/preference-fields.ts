/*
 * Edits the price and tax preferences of the draft's contact, with choices taken from the current
 * store. One table describes the three kinds of price preference, and the selected kind decides
 * which field is edited and which choices are listed. The preferences object belongs to the draft
 * and is changed in place, so saving the draft is what stores it.
 */
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { MatChipsModule } from '@angular/material/chips';
import { StateProvider } from '@core/state/state-provider';
import type { Store } from '@model/store/store';
import { KIT } from '@shared/kit';
import { TaxIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { ContactDraft } from './contact-draft';

/**
 * Called first with the use and later with the store, so both label kinds share one filter.
 * Without a store the whole chain gives undefined, which the choices signal turns into an empty
 * list.
 */
const labelsFor = (use: 'SingleItem' | 'EntireTransaction') => (store?: Store) =>
  store?.SurchargeDiscountLabels.filter((label) => label[use]).map(({ SurchargeDiscountLabelId: id, Name }) => ({
    id,
    Name,
  }));

/** A contact keeps at most one of these. */
const KINDS = [
  {
    field: 'PriceBookId',
    name: 'Price book',
    label: 'Price book',
    choices: (store?: Store) => store?.PriceBooks.map(({ PriceBookId: id, Name }) => ({ id, Name })),
  },
  {
    field: 'SurchargeDiscountId',
    name: 'Surcharge/discount per item',
    label: 'Surcharge/Discount for each item',
    choices: labelsFor('SingleItem'),
  },
  {
    field: 'EntireTransactionSurchargeDiscountId',
    name: 'Surcharge/discount per transaction',
    label: 'Surcharge/Discount for entire transaction',
    choices: labelsFor('EntireTransaction'),
  },
] as const;

/**
 * The union of the literal entries, so field can only be one of the three preference names.
 */
type Kind = (typeof KINDS)[number];

/** The edited contact's prices and taxes in the current store. */
@Component({
  selector: 'preference-fields',
  imports: [KIT, MatChipsModule, TaxIdToNamePipe],
  templateUrl: './preference-fields.html',
  styleUrl: './preference-fields.scss',
  host: { class: 'stack' },
})
export class PreferenceFields {
  readonly #draft = inject(ContactDraft);

  protected readonly state = inject(StateProvider);
  protected readonly kinds = KINDS;
  protected readonly preferences = computed(() => this.#draft.selectedContact().ContactPreferences);
  /**
   * Starts from the first kind whose field is filled and can still be set by hand. With an empty
   * PriceBookId and a filled SurchargeDiscountId it is the per item kind; with all three empty it
   * is the price book. If several are filled, the order of the table decides.
   */
  protected readonly priceBookSurchargeDiscount = linkedSignal<Kind>(
    () => KINDS.find(({ field }) => this.preferences()[field]) ?? KINDS[0],
  );
  protected readonly choices = computed(() => this.priceBookSurchargeDiscount().choices(this.state.Store) ?? []);

  protected resetPriceBookSurchargeDiscount(kind: Kind): void {
    // The kind is set explicitly because it cannot be derived once the fields are emptied: three
    // empty fields would point to the price book whatever was picked.
    this.priceBookSurchargeDiscount.set(kind);
    for (const { field } of KINDS) this.preferences()[field] = '';
  }

  protected applyTaxToggle(useTransactionTaxes: boolean): void {
    this.preferences().UseTransactionTaxes = useTransactionTaxes;
    // Taxes of the contact's own are dropped when the transaction's taxes apply; switching back
    // starts from an empty list.
    if (useTransactionTaxes) this.preferences().Taxes = [];
  }

  protected addTax(taxId: string): void {
    const preferences = this.preferences();
    // Builds a new array, which also covers preferences that have no tax list yet.
    preferences.Taxes = [...(preferences.Taxes ?? []), taxId];
  }

  protected removeTax(taxId: string): void {
    const { Taxes } = this.preferences();
    Taxes.splice(Taxes.indexOf(taxId), 1);
  }
}
