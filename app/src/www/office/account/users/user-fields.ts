/*
 * Holds the detail fields of a user within the form of its parent. The record passed in is changed
 * in place, so the parent needs no event to get the tidied names.
 */
import { Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { EmptyGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import type { User } from '@model/company/user';
import { TranslatePipe } from '@ngx-translate/core';
import { Capitalize } from '@shared/directives/capitalize';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

@Component({
  selector: 'user-fields',
  imports: [Capitalize, KIT, TranslatePipe],
  templateUrl: './user-fields.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
})
export class UserFields {
  readonly user = input.required<User>();

  protected readonly state = inject(StateProvider);
  protected readonly flatRate = EmptyGuid;

  /**
   * An empty or missing text is left as it is and never reaches capitalize. The name fields are
   * derived last, because they must come from the capitalised DisplayName.
   */
  protected lostFocus(): void {
    const user = this.user();
    // What is stored is what the fields show.
    user.DisplayName &&= Utilities.capitalize(user.DisplayName);
    user.EmployeeRef &&= Utilities.capitalize(user.EmployeeRef);
    user.createNameFieldsFromDisplayName();
  }
}
