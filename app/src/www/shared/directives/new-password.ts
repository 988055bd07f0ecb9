import { Directive } from '@angular/core';
import { NG_VALIDATORS, Validators } from '@angular/forms';
import { PASSWORD_PATTERN } from '@core/access/password-rule';

/** On the field in which a password is chosen: holds it to the rule. */
@Directive({
  selector: 'input[newPassword]',
  providers: [{ provide: NG_VALIDATORS, useValue: Validators.pattern(PASSWORD_PATTERN), multi: true }],
  host: { type: 'password', autocomplete: 'new-password' },
})
export class NewPassword {}
