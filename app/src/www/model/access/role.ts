import type { MenuDefinition } from '@core/configuration/configuration';
import { Utilities } from '@core/utilities/utilities';
import { Entity } from '../entity';
import { parseList } from '../json-twins';
import type { ModelServices } from '../model-services';
import { type Capabilities, capabilitiesOf } from './capabilities';
import { BooleanPermission, defaultPermissions, withStoredPermissions } from './permissions';

/** `Entity`, typed with the capability flags that `rebuild` assigns from their table. */
const EntityWithCapabilities: abstract new (services: ModelServices) => Entity & Capabilities = Entity;

/** A named set of permissions. */
export class Role extends EntityWithCapabilities {
  override Controller = 'Roles';
  declare RoleId: string;
  CompanyId?: string;
  Name = '';
  BooleanPermissionsArray = defaultPermissions(
    this.permissionTypes,
    this.services.stateProvider.enableProgressTracking,
  );
  BooleanPermissions = Utilities.stringify(this.BooleanPermissionsArray);
  IntegerPermissions = '';
  /** This stands in for a role that could not be found. */
  isMissing?: boolean;

  get permissionTypes(): readonly MenuDefinition[] {
    return this.services.modelFactory.permissionTypes;
  }

  getPermission(type: number): BooleanPermission | undefined {
    return this.BooleanPermissionsArray.find((row) => row.type === type);
  }

  /** Makes this the stand-in for a role that could not be found, which grants nothing. */
  markMissing(): void {
    this.isMissing = true;
    this.BooleanPermissionsArray = this.BooleanPermissionsArray.map(({ type }) => new BooleanPermission(type, false));
    this.BooleanPermissions = Utilities.stringify(this.BooleanPermissionsArray);
  }

  override get listKeys() {
    return { BooleanPermissions: 'type' };
  }

  override writeTexts(): void {
    this.BooleanPermissions = Utilities.stringify(this.BooleanPermissionsArray);
  }

  protected override rebuild(source: object): void {
    this.services.logProvider.log(['Updating role from source...', source]);
    this.copyFrom(source);

    const stored = parseList<BooleanPermission>(this.BooleanPermissions);
    this.BooleanPermissionsArray = withStoredPermissions(this.BooleanPermissionsArray ?? [], stored);
    Object.assign(this, capabilitiesOf(this.BooleanPermissionsArray));
  }
}
