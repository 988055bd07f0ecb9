/** One reason why the account service refused a user name or a password. It answers with a list of them. */
export interface IdentityError {
  Code?: string;
  Description: string;
}

interface Joining {
  separator?: string;
  /** For a page that words some errors itself. */
  describe?: (error: IdentityError) => string;
}

/** The reasons in a reply as one text; empty when it has none. The list may come as an array or as an object's values. */
export function joinIdentityErrors(
  reply: unknown,
  { separator = '', describe = ({ Description }) => Description }: Joining = {},
): string {
  const entries: unknown[] = reply && typeof reply === 'object' ? Object.values(reply) : [];
  return entries.filter(isIdentityError).map(describe).join(separator);
}

function isIdentityError(entry: unknown): entry is IdentityError {
  return !!(entry as Partial<IdentityError> | null)?.Description;
}
