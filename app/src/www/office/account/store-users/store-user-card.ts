import { Component, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';
import { KIT } from '@shared/kit';
import { StoreAccess } from './store-access';

/** One membership, named by its user or by its store. Content goes above the default page. */
@Component({
  selector: 'store-user-card',
  imports: [KIT],
  templateUrl: './store-user-card.html',
  styleUrl: '../account.scss',
})
export class StoreUserCard {
  readonly storeUser = input.required<StoreUser>();
  readonly name = input.required<string>();
  readonly remove = output();

  protected readonly access = inject(StoreAccess);
  protected readonly state = inject(StateProvider);
}
