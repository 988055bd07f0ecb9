import type { Claims } from '../accounts/tokens';

/** What each kind of caller is known by. All of it comes from the token, never from the request. */
interface Identities {
  anyone: unknown;
  /** A company's signed-in user, who may not have chosen a store yet. */
  account: { claims: Claims };
  /** A user at work in a store. */
  staff: { claims: Claims; companyId: string; storeId: string; userId: string };
  customer: { companyId: string; storeId: string; contactId: string; loginId: string };
  /** A reseller's user in the portal. Inside a client's store the same person is staff. */
  reseller: { claims: Claims; resellerUserId: string };
  /** An account that may write the service's own pages. */
  author: { claims: Claims };
}

export type CallerKind = keyof Identities;

/** Of several kinds, a union that `caller` tells apart. */
export type Caller<Kind extends CallerKind> = { [Each in Kind]: { caller: Each } & Identities[Each] }[Kind];

export function isAccount(claims: Claims | undefined): claims is Claims {
  return claims?.Role === 'StoreUser';
}

const IDENTIFY: { [Kind in CallerKind]: (claims: Claims | undefined) => Identities[Kind] | undefined } = {
  anyone: () => ({}),
  account: (claims) => (isAccount(claims) ? { claims } : undefined),
  staff: (claims) =>
    isAccount(claims) && claims.CompanyId && claims.StoreId
      ? { claims, companyId: claims.CompanyId, storeId: claims.StoreId, userId: claims.UserId }
      : undefined,
  customer: (claims) =>
    claims?.Role === 'Customer' && claims.CompanyId && claims.StoreId && claims.ContactId
      ? { companyId: claims.CompanyId, storeId: claims.StoreId, contactId: claims.ContactId, loginId: claims.UserId }
      : undefined,
  reseller: (claims) => (claims?.Role === 'Reseller' ? { claims, resellerUserId: claims.UserId } : undefined),
  author: (claims) => (isAccount(claims) && claims.IsAuthor ? { claims } : undefined),
};

/** The holder of the claims, as the first of the kinds that fits. */
export function identify<Kind extends CallerKind>(
  kinds: readonly Kind[],
  claims: Claims | undefined,
): Caller<Kind> | undefined {
  for (const caller of kinds) {
    const identity = IDENTIFY[caller](claims);
    if (identity) return { caller, ...identity };
  }
  return undefined;
}
