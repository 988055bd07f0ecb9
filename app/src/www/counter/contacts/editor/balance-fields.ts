/*
 * Shows the points and the credit of the contact being edited and lists the reasons that the
 * changes need. The figures come from ContactDraft, while ContactBalances says which balance has
 * changed and holds the reasons, so the component keeps no figures of its own.
 */
import { Component, inject } from '@angular/core';
import { type NgModel } from '@angular/forms';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { formatMoney } from '@core/utilities/money';
import { LARGEST_BALANCE, ManualCreditReasons } from '@model/transaction/ledger';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { ContactBalances } from './contact-balances';
import { type Balance, ContactDraft } from './contact-draft';

/** The edited contact's points and credit, and the reason for each change. */
@Component({
  selector: 'balance-fields',
  imports: [KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './balance-fields.html',
  host: { class: 'form-grid' },
})
export class BalanceFields {
  protected readonly balances = inject(ContactBalances);
  protected readonly connection = inject(ConnectionStatusProvider);
  readonly #draft = inject(ContactDraft);
  protected readonly contact = this.#draft.selectedContact;
  protected readonly isCounting = this.#draft.isCounting;
  /**
   * Read once, when the component is created, so a later change of user does not show here.
   */
  protected readonly role = inject(StateProvider).currentStoreUser?.Role;
  protected readonly ledgerReasons = ManualCreditReasons;
  protected readonly otherReason = 'Other';
  protected readonly beyondLimits = `Enter a figure from 0 to ${formatMoney(LARGEST_BALANCE, undefined, 0)}`;

  /** A balance that is out of bounds already, as when two tills have spent it, may stay or come closer. */
  protected limits(balance: Balance) {
    // This is the sum that the field shows when it is opened: the stored balance and what is still
    // to be added to it.
    const held = this.#draft.baseline()[balance] + this.#draft.pending()[balance];
    // A held balance of -5 lowers the minimum to -5, while one of 30 leaves it at 0. In the same
    // way the maximum rises above LARGEST_BALANCE only when more than that is already held.
    return { min: Math.min(0, held), max: Math.max(LARGEST_BALANCE, held) };
  }

  protected isBeyondLimits(field: NgModel): boolean {
    return field.hasError('min') || field.hasError('max');
  }

  /**
   * Worked out at each read, so the flags follow the typing.
   */
  protected get changes() {
    const { totalPointsChanged, pointsReason, inStoreCreditsChanged, inStoreCreditReason } = this.balances;
    return [
      { isMade: totalPointsChanged, label: 'Reason for the points change', why: pointsReason },
      { isMade: inStoreCreditsChanged, label: 'Reason for the credit change', why: inStoreCreditReason },
    ];
  }
}
