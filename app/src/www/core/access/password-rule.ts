// The local back-end uses this file too.

/** 8 to 50 characters with a digit among them. As in a field's `pattern`, the whole value must match. */
export const PASSWORD_PATTERN = '((?=.*\\d).{8,50})';
export const PASSWORD_RULE_TEXT = 'Must contain digits; Minimum length 8';

export function isAllowedPassword(password: string): boolean {
  return new RegExp(`^${PASSWORD_PATTERN}$`).test(password);
}
