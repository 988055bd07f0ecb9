import { Directive } from '@angular/core';
import { NG_VALIDATORS, Validators } from '@angular/forms';
import { PASSWORD_PATTERN } from '@core/access/password-rule';

/** The field of a form in which a password is chosen, which it must follow the rule for. */
@Directive({
  selector: 'input[newPassword]',
  providers: [
    { provide: NG_VALIDATORS, useValue: Validators.required, multi: true },
    { provide: NG_VALIDATORS, useValue: Validators.pattern(PASSWORD_PATTERN), multi: true },
  ],
  host: { type: 'password', autocomplete: 'new-password' },
})
export class NewPassword {}
