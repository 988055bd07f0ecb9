import { Component, inject } from '@angular/core';
import { MatDivider } from '@angular/material/divider';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { StateProvider } from '@core/state/state-provider';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import { TransactService } from '../transact-service';

/** The sale's customer as a title bar button, with what can be done to them. Nothing without a customer. */
@Component({
  selector: 'customer-menu',
  imports: [MatDivider, MatIcon, MatMenuModule, MoneyPipe],
  templateUrl: './customer-menu.html',
  styleUrl: './customer-menu.scss',
})
export class CustomerMenu {
  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
}
