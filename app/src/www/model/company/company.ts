import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { Utilities } from '@core/utilities/utilities';
import type { Role } from '../access/role';
import type { StoreUser } from '../access/store-user';
import { Entity, fillAll, filled } from '../entity';
import { omit, parseList, parseRecord } from '../json-twins';
import type { Reseller } from '../reseller/reseller';
import type { Store } from '../store/store';
import { EmployeePayStructure } from './employee-pay-structure';
import type { ExtraField } from './extra-field';
import type { User } from './user';

const COLLECTIONS = ['Users', 'Roles', 'Stores', 'StoreUsers', 'ExtraFields'] as const;

const KEPT_ON_SAVE = ['PrePaidTextMessageBalance', 'PrePaidRouteCalculationBalance', 'Reseller'] as const;

/** A field that lists show for every customer or transaction. */
export class PinnedField {
  declare Type: string;
  declare Name: string;
}

/** The tenant: the business that owns one or more stores. */
export class Company extends Entity {
  override Controller = 'Companies';
  declare CompanyId: string;
  declare Name: string;
  ResellerId?: string;
  Reseller?: Reseller;
  /** Contacts are kept in the company's local database. */
  CacheContacts?: boolean;
  /** When this differs from the value last seen on the device, the local contacts are reloaded in full. */
  LedgerCutoverAt?: string | null;
  /** Minutes. */
  MinBreakPerDay = 0;
  PrePaidTextMessageBalance?: number;
  PrePaidRouteCalculationBalance?: number;

  Users: User[] = [];
  Roles: Role[] = [];
  Stores: Store[] = [];
  /** The store users of all stores. */
  StoreUsers: StoreUser[] = [];
  ExtraFields: ExtraField[] = [];
  hasContactExtraFields = false;
  hasTransactionExtraFields = false;

  EmployeePayStructuresJson?: string;
  EmployeePayStructures: EmployeePayStructure[] = [];
  CustomerAppSettingsJson?: string;
  CustomerAppSettings = this.services.modelFactory.createCustomerAppSettings();
  PinnedFields?: string;
  PinnedFieldsArray: PinnedField[] = [];

  override get listKeys() {
    return { EmployeePayStructuresJson: 'Id' };
  }

  override writeTexts(): void {
    this.EmployeePayStructuresJson = Utilities.stringify(this.EmployeePayStructures);
    this.PinnedFields = Utilities.stringify(this.PinnedFieldsArray);
    this.CustomerAppSettingsJson = Utilities.stringify(this.CustomerAppSettings);
  }

  /** Saves the record without its collections. Only a save that succeeded reaches the signed-in company. */
  async saveCompany(): Promise<boolean> {
    const { stateProvider: state, busy, modelFactory, logProvider } = this.services;
    const changes = {
      Id: 1,
      PinnedFields: Utilities.stringify(this.PinnedFieldsArray),
      CustomerAppSettingsJson: Utilities.stringify(this.CustomerAppSettings),
    };
    // A copy is sent, so that screens keep the collections while the request is under way.
    const record = modelFactory.createCompany();
    record.copyFrom({ ...omit(this, COLLECTIONS), ...changes });
    for (const collection of COLLECTIONS) Reflect.deleteProperty(record, collection);

    try {
      // Never queued: offline, the record would replace the local copy that has the collections.
      if (!(await busy.during(this.storageProvider.saveOnline(this.Controller, record, true)))) return false;
      Object.assign(this, changes);
      if (state.Company) state.Company.#takeSettingsOf(this);
      state.refreshCompany();
      return true;
    } catch (error) {
      logProvider.handleError(error);
      return false;
    }
  }

  /** The collections and balances have calls of their own, and may have changed since the edited copy was made. */
  #takeSettingsOf(edited: Company): void {
    this.copyFrom(omit(edited, [...COLLECTIONS, ...KEPT_ON_SAVE]));
    this.#readSettings(edited);
  }

  protected override rebuild(source: Partial<Company>): void {
    const { modelFactory: factory, logProvider } = this.services;
    const { Users, Roles, Stores, ExtraFields, Reseller } = source;
    this.copyFrom(omit(source, COLLECTIONS));
    this.MinBreakPerDay ??= 0;
    this.#readSettings(source);

    // Users and roles first: the stores' users look theirs up in the signed-in company.
    this.Users = fillAll(factory.createUser, Users);
    if (Roles) logProvider.log('Updating roles from company');
    this.Roles = fillAll(factory.createRole, Roles);
    this.Stores = fillAll(factory.createStore, Stores);
    const rows = this.Stores.flatMap((store) => store.StoreUsers);
    this.StoreUsers = fillAll(
      factory.createStoreUser,
      rows.filter((row, index) => rows.findIndex(({ StoreUserId }) => StoreUserId === row.StoreUserId) === index),
    );

    if (ExtraFields) logProvider.log('Updating extra fields from company');
    this.ExtraFields = fillAll(factory.createExtraField, ExtraFields);
    this.hasContactExtraFields = this.ExtraFields.some(({ Target }) => Target === ExtraFieldTarget.Customer);
    this.hasTransactionExtraFields = this.ExtraFields.some(({ Target }) => Target === ExtraFieldTarget.Transaction);

    if (Reseller) this.Reseller = filled(factory.createReseller(), Reseller);
  }

  #readSettings(source: Partial<Company>): void {
    const { modelFactory: factory, logProvider } = this.services;
    this.EmployeePayStructures = parseList<EmployeePayStructure>(source.EmployeePayStructuresJson).map((stored) => {
      const structure = new EmployeePayStructure();
      structure.copyFrom(stored);
      return structure;
    });
    this.CustomerAppSettings = filled(factory.createCustomerAppSettings(), parseRecord(source.CustomerAppSettingsJson));

    if (source.PinnedFields) logProvider.log('Updating pinned attributes');
    this.PinnedFieldsArray = parseList<PinnedField>(source.PinnedFields).map(({ Type, Name }) =>
      Object.assign(factory.createPinnedField(), { Type, Name }),
    );
  }
}
