/*
 * Edits how a payment method handles loyalty points: whether it collects or spends them, at what
 * ratio and for which contact types. Switching sides swaps the method's ratios with a remembered
 * pair, so a look at the other side loses nothing.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { ContactType } from '@model/contact/contact-type';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { PaymentMethodSettingsService } from '../payment-method-settings-service';

/**
 * The constant names let the compiler check each lookup in ContactType.
 */
const CONTACT_TYPES = (['Customer', 'Lead', 'Supplier', 'Group', 'Referrer', 'Reseller'] as const).map((name) => ({
  name,
  value: ContactType[name],
}));

/**
 * Only ever copied from, so this one object can serve all methods.
 */
const NO_RATIOS = { LoyaltyPointCollectionRatio: 0, LoyaltyPointClaimRatio: 0 };

/** A method either collects or spends points, so it never keeps the ratio of what it did before. */
export function clearRatios(method: PaymentMethod): void {
  Object.assign(method, NO_RATIOS);
}

@Component({
  selector: 'loyalty-tab',
  imports: [KIT],
  templateUrl: './loyalty-tab.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
  host: { class: 'stack' },
})
export class LoyaltyTab {
  readonly method = input.required<PaymentMethod>();

  protected readonly loyaltyType = inject(PaymentMethodSettingsService).loyaltyType;
  protected readonly contactTypes = CONTACT_TYPES;
  /** What stood on the other side of the toggle, for whoever has only looked at this one. */
  readonly #otherRatios = linkedSignal<PaymentMethod, Partial<PaymentMethod>>({
    source: this.method,
    // A new method in the input forgets the remembered pair, so ratios never pass from one method
    // to another.
    computation: () => NO_RATIOS,
  });

  protected loyaltyToggled(type: 'collect' | 'spend'): void {
    // Must be read before the next line overwrites them. With a collection ratio of 2, the first
    // toggle puts 0 and 0 on the method and remembers 2 and 0, and toggling back restores the 2.
    const { LoyaltyPointCollectionRatio, LoyaltyPointClaimRatio } = this.method();
    Object.assign(this.method(), this.#otherRatios());
    this.#otherRatios.set({ LoyaltyPointCollectionRatio, LoyaltyPointClaimRatio });
    this.loyaltyType.set(type);
  }

  protected addLoyaltyContactType(): void {
    // A new row starts as Customer, to be changed afterwards.
    this.method().LoyaltyContactTypesList.push(ContactType.Customer);
  }

  protected removeLoyaltyContactType(position: number): void {
    this.method().LoyaltyContactTypesList.splice(position, 1);
  }
}
