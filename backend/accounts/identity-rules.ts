import type { IdentityError } from '@core/access/identity-errors';
import { isAllowedPassword } from '@core/access/password-rule';
import type { Context } from '../frame/context';
import { AccountRefusal } from '../frame/errors';
import { findAccount } from './accounts';

const MIN_NAME_LENGTH = 5;

// The client joins the descriptions with nothing between them, hence the closing blanks.

/** Why the password cannot be used; empty when it can. */
export function passwordErrors(password: string): IdentityError[] {
  if (isAllowedPassword(password)) return [];
  return [{ Code: 'PasswordTooWeak', Description: 'A password needs 8 to 50 characters, one of them a digit.' }];
}

export function refuseWeakPassword(password: string): void {
  const error = passwordErrors(password).at(0);
  if (error) throw new AccountRefusal(error.Description);
}

/** Why a new log-in cannot have the name; empty when it can. */
export function userNameErrors(context: Context, userName: string): IdentityError[] {
  if (userName.trim().length < MIN_NAME_LENGTH)
    return [{ Code: 'InvalidUserName', Description: `A user name needs at least ${MIN_NAME_LENGTH} characters. ` }];
  if (findAccount(context, userName))
    return [{ Code: 'DuplicateUserName', Description: `User name '${userName.trim()}' is already taken. ` }];
  return [];
}
