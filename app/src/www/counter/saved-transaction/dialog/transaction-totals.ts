/*
 * Hands the transaction and the shared state to the template of the totals card, with pipes that
 * turn ids of users, stores, taxes, contacts and payment methods into names. The class computes
 * nothing and changes nothing; what it shows comes straight from its inputs and the state.
 */
import { AsyncPipe } from '@angular/common';
import { booleanAttribute, ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { PaymentMethodIdToNamePipe } from '@model/pipes/payment-method-id-to-name-pipe';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { ExtraValuePipe } from '@shared/pipes/extra-value-pipe';
import { StoreIdToNamePipe, TaxIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { ContactIdToDisplayNamePipe } from '@shared/pipes/contact-id-to-display-name-pipe';

/** The card under the lines: totals, payments, what is due, notes and extra data. */
@Component({
  selector: 'transaction-totals',
  imports: [
    AsyncPipe,
    ContactIdToDisplayNamePipe,
    ExtraValuePipe,
    KIT,
    PaymentMethodIdToNamePipe,
    StoreIdToNamePipe,
    TaxIdToNamePipe,
    UserIdToDisplayNamePipe,
  ],
  templateUrl: './transaction-totals.html',
  styleUrl: './transaction-totals.scss',
  host: { class: 'card' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TransactionTotals {
  readonly transaction = input.required<Transaction>();
  readonly customerApp = input(false);
  /**
   * Off unless the parent asks for it; the bare attribute is enough to turn it on.
   */
  readonly showStores = input(false, { transform: booleanAttribute });

  /**
   * Protected and not private, because the template can't reach a private # field.
   */
  protected readonly state = inject(StateProvider);
}
