import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { TransactService } from '../transact-service';

/** The sale's customer as a title bar button, with what can be done to them. Nothing without a customer. */
@Component({
  selector: 'customer-menu',
  imports: [KIT],
  templateUrl: './customer-menu.html',
  styleUrl: './customer-menu.scss',
})
export class CustomerMenu {
  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
}
