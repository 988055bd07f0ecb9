import { Component, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';
import { PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import type { User } from '@model/company/user';
import { TranslatePipe } from '@ngx-translate/core';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { NewPassword } from '@shared/directives/new-password';

/** Asks for a new user's log-in. It saves nothing itself. */
@Component({
  selector: 'new-user',
  imports: [BackToolbar, FocusOnInit, FormsModule, MatInputModule, NewPassword, TranslatePipe],
  templateUrl: './new-user.html',
})
export class NewUser {
  readonly currentUser = input.required<User>();
  readonly onSave = output<User>();
  readonly onBackButtonClick = output();

  protected readonly passwordRule = PASSWORD_RULE_TEXT;
}
