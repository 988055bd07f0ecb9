import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { StateProvider } from '@core/state/state-provider';
import { ManualCreditReasons } from '@model/transaction/ledger';
import { CurrencySymbol } from '@shared/currency-symbol/currency-symbol';
import { MoneyField } from '@shared/directives/money-field';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { ContactBalances } from './contact-balances';
import { ContactDraft } from './contact-draft';

/** The edited contact's points and credit, and the reason for each change. */
@Component({
  selector: 'balance-fields',
  imports: [CurrencySymbol, FormsModule, MatInputModule, MatSelectModule, MoneyField],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './balance-fields.html',
  host: { class: 'form-grid' },
})
export class BalanceFields {
  protected readonly balances = inject(ContactBalances);
  protected readonly connection = inject(ConnectionStatusProvider);
  protected readonly contact = inject(ContactDraft).selectedContact;
  protected readonly role = inject(StateProvider).currentStoreUser?.Role;
  protected readonly ledgerReasons = ManualCreditReasons;
  protected readonly otherReason = 'Other';

  protected get changes() {
    const { totalPointsChanged, pointsReason, inStoreCreditsChanged, inStoreCreditReason } = this.balances;
    return [
      { isMade: totalPointsChanged, label: 'Reason for the points change', why: pointsReason },
      { isMade: inStoreCreditsChanged, label: 'Reason for the credit change', why: inStoreCreditReason },
    ];
  }
}
