/*
 * Keeps the labels whose name contains the typed text, whatever the case, in their given order; a
 * missing list counts as empty.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';

@Pipe({ name: 'surchargediscountsearch' })
export class SurchargeDiscountSearchPipe implements PipeTransform {
  transform(labels: readonly SurchargeDiscountLabel[] | null | undefined, text = ''): SurchargeDiscountLabel[] {
    return (labels ?? []).filter(({ Name }) => Name.toLowerCase().includes(text.toLowerCase()));
  }
}
