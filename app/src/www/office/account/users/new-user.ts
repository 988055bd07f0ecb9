/*
 * Takes a fresh user record as input and emits a record to its opener, UserOnboarding. The opener
 * closes the dialog only after a successful save or on going back, so onSave may fire several
 * times.
 */
import { Component, input, output } from '@angular/core';
import { PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import type { User } from '@model/company/user';
import { TranslatePipe } from '@ngx-translate/core';
import { NewPassword } from '@shared/directives/new-password';
import { KIT } from '@shared/kit';

/** Asks for a new user's log-in. It saves nothing itself. */
@Component({
  selector: 'new-user',
  imports: [KIT, NewPassword, TranslatePipe],
  templateUrl: './new-user.html',
})
export class NewUser {
  readonly currentUser = input.required<User>();
  readonly onSave = output<User>();
  readonly onBackButtonClick = output();

  protected readonly passwordRule = PASSWORD_RULE_TEXT;
}
