import { Utilities } from '@core/utilities/utilities';
import { Entity } from '../entity';
import { parseList } from '../json-twins';

/** The rights of a reseller's user. */
export class ResellerUserRole extends Entity {
  canAccessReports = true;
  canAccessStores = true;
  canViewUsers = true;
  canAddUsers = false;
  canEditUsers = true;
  canApplySMSCredits = true;
  canAccessUsersWithHiddenRoles = false;
  stores?: string;
  /** The stores that the user may reach. */
  storesList: string[] = [];

  /** Brings the *source's* `stores` up to date: an edited role is passed through a fresh one before it is sent. */
  protected override rebuild(source: Partial<ResellerUserRole>): void {
    this.services.logProvider.log(['Updating ResellerUserRole from source...', source]);
    this.copyFrom(source);

    if (this.storesList?.length) source.stores = Utilities.stringify(this.storesList);
    else if (source.stores) this.storesList = parseList<string>(source.stores);
  }
}
