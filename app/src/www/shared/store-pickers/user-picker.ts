import { booleanAttribute, Component, inject, input, model } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '../kit';
import { StoreUserFilter, StoreUsersFilterPipe } from '../pipes/store-user-pipes';
import { JOIN_ENCLOSING_FORM } from '../records/enclosing-form';

let nextFieldId = 0;

/** Picks one active user of the store. Inside a form it takes part in that form's validation. */
@Component({
  selector: 'user-picker',
  imports: [KIT, StoreUsersFilterPipe],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './user-picker.html',
  host: { class: 'stack' },
})
export class UserPicker {
  readonly placeholder = input('');
  readonly required = input(false, { transform: booleanAttribute });
  readonly allowUnselect = input(true, { transform: booleanAttribute });
  /** The chosen `UserId`. */
  readonly selectedUser = model<string | null | undefined>();

  protected readonly state = inject(StateProvider);
  protected readonly fieldName = `user-${nextFieldId++}`;
  protected readonly active = StoreUserFilter.Active;
}
