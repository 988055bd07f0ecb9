import type { MenuDefinition } from '@core/configuration/configuration';
import { Entity, filled } from '../entity';
import { omit } from '../json-twins';
import type { User } from '../company/user';
import { type UserScheduleRange, workingMinutes } from '../staff/user-schedule-range';
import { daysAllowed } from './permissions';
import type { Role } from './role';

/** Whether somebody still works in the store. */
export const isActive = (storeUser: StoreUser) => !!storeUser.IsActive && !!storeUser.User?.IsActive;

/** A user's membership of one store. */
export class StoreUser extends Entity {
  override Controller = 'StoreUsers';
  declare StoreUserId: string;
  declare StoreId: string;
  declare UserId: string;
  declare RoleId: string;
  /** Set by `updateFrom`, as is `User`. */
  declare Role: Role;
  declare User: User;
  Pin = '';
  /** Idle time before the session returns to the PIN pad; 0 for none. */
  TimeOutSecs = 30;
  IsActive = true;
  /** The page opened after sign-in, below the application root. */
  DefaultPage?: string;
  /** Comma-separated addresses, or a pattern, from which the user may work. */
  LimitAccessFromIPs?: string;

  daySchedules?: UserScheduleRange[];
  totalWorkingMins?: number;

  checkAccess(route: string, log = true): boolean {
    if (!this.Role || this.Role.isMissing || !this.User?.IsActive) return false;
    const note = (text: string) => log && this.services.logProvider.log(text);

    const type = this.#permissionType(route);
    if (!type) {
      note('Route does not exist in the role permission type routes and therefore the access is granted.');
      return true;
    }
    note(`'${route}' route exists in role permission type routes so, checking persmission against the user role.`);
    const granted = this.Role.getPermission(type.KEY)?.value === true;
    note(`Permission granted? ${granted}`);
    return granted;
  }

  /** The days that the report at the route may reach back; -1 for no limit. */
  getDaysAccess(route: string): number {
    const type = this.#permissionType(route);
    return type?.HASDATEPICKER ? daysAllowed(this.Role?.getPermission(type.KEY)) : -1;
  }

  updateWorkingMins(): void {
    this.totalWorkingMins = workingMinutes(this.daySchedules);
  }

  protected override rebuild(source: Partial<StoreUser>): void {
    const { modelFactory, stateProvider, logProvider } = this.services;
    const company = stateProvider.Company;
    this.copyFrom(omit(source, ['Role', 'User']));

    logProvider.log('Store user role: ');
    const embedded = source.Role?.isMissing ? undefined : source.Role;
    const role = embedded ?? company?.Roles.find(({ RoleId }) => RoleId === source.RoleId);
    logProvider.log(embedded);
    this.Role = filled(modelFactory.createRole(), role);
    if (!role) this.Role.markMissing();

    logProvider.log('Updating user... ');
    const user = source.User ?? company?.Users.find(({ UserId }) => UserId === source.UserId);
    this.User = filled(modelFactory.createUser(), user);
    this.Id = 1;
  }

  #permissionType(route: string): MenuDefinition | undefined {
    const { stateProvider, modelFactory } = this.services;
    const { appRoot } = stateProvider;
    const path = route.startsWith(appRoot) ? route.slice(appRoot.length) : route;
    return modelFactory.permissionTypes.find(({ ROUTE }) => ROUTE === path);
  }
}
