/*
 * Supplies the shared record list with what is particular to surcharges and discounts: the
 * records, their row texts and the message for a refused deletion. Both the wording and the kind
 * offered follow from the sign of the number.
 */
import { inject, Injectable } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import { RecordList } from '@shared/records/record-list';

const IN_USE = "Cannot delete the Surcharge/Discount beucase it's been used in a transaction.";

/**
 * The sign decides: -10 is a discount and 5 a surcharge. Zero in both fields counts as a discount.
 */
const isSurcharge = ({ Percentage, Amount }: SurchargeDiscountLabel) => (Percentage || Amount) > 0;

@Injectable({ providedIn: 'root' })
export class SurchargeDiscountLabelSettingsService extends RecordList<SurchargeDiscountLabel> {
  readonly #utilities = inject(UtilitiesProvider);

  /**
   * These are the base class's own signals under other names, so a change through either name is
   * seen by both.
   */
  readonly selectedSurchargeDiscountLabel = this.selected;
  readonly editingSurchargeDiscountLabel = this.editing;

  deleteSurchargeDiscountLabel(label: SurchargeDiscountLabel): Promise<boolean> {
    return this.delete(label, { refused: IN_USE });
  }

  protected records(): SurchargeDiscountLabel[] {
    return this.state.Store?.SurchargeDiscountLabels ?? [];
  }

  protected rowOf(label: SurchargeDiscountLabel) {
    // A Percentage of 0 means that the label works by amount.
    const size = label.Percentage ? `${label.Percentage}%` : this.#utilities.formatCurrency(label.Amount, true);
    return {
      icon: 'local_offer',
      title: label.Name,
      subTitle: `${size} ${isSurcharge(label) ? 'Surcharge' : 'Discount'}`,
    };
  }

  protected override offeredAs(label: SurchargeDiscountLabel) {
    return isSurcharge(label) ? 'surcharge' : 'discount';
  }
}
