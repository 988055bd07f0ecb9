import { AsyncPipe } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { KIT } from '@shared/kit';
import { ContactIdToDisplayNamePipe } from '@shared/pipes/contact-id-to-display-name-pipe';
import { TransactService } from '../transact-service';

/** Cancels or parks the sale, and sets its group and type. Badges show a linked referrer and group. */
@Component({
  selector: 'sale-menu',
  imports: [AsyncPipe, ContactIdToDisplayNamePipe, KIT, TransactionTypePipe],
  templateUrl: './sale-menu.html',
  styleUrl: './sale-menu.scss',
})
export class SaleMenu {
  /** The cart offers the sale's type; the pay page, to make it repeat. */
  readonly page = input<'cart' | 'pay'>('cart');

  protected readonly Invoice = TransactionType.Invoice;
  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
}
