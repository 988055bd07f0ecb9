import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import type { ModelFactory } from '@model/model-factory';
import type { ResellerUserRole } from '@model/reseller/reseller-user-role';

/** No text, or "[]", gives the defaults. */
export function readClaims(factory: ModelFactory, text: string | undefined): ResellerUserRole {
  return filled(factory.createResellerUserRole(), text === '[]' ? null : Utilities.parseJson<object>(text));
}

/** As the back-end stores them: these keys in this order, and the stores as a text inside the text. */
export function claimsText(claims: ResellerUserRole): string {
  return JSON.stringify({
    canAccessReports: claims.canAccessReports,
    canAccessStores: claims.canAccessStores,
    canEditUsers: claims.canEditUsers,
    canViewUsers: claims.canViewUsers,
    canAddUsers: claims.canAddUsers,
    canApplySMSCredits: claims.canApplySMSCredits,
    canAccessUsersWithHiddenRoles: claims.canAccessUsersWithHiddenRoles,
    stores: JSON.stringify(claims.storesList),
  });
}
