import type { Row } from '@core/storage/row';
import { dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { inSlices } from '@core/utilities/slices';
import type { Observable } from 'rxjs';
import type { StoreUser } from '../access/store-user';
import type { Attribute } from '../catalogue/attribute';
import type { Category } from '../catalogue/category';
import type { Image } from '../catalogue/image';
import type { Item } from '../catalogue/item';
import type { Layout } from '../catalogue/layout';
import { findItem } from '../catalogue/list-index';
import type { PriceBook } from '../catalogue/price-book';
import type { Tax } from '../catalogue/tax';
import type { SurchargeDiscountLabel } from '../discounts/surcharge-discount-label';
import { Entity, fillAll, filled } from '../entity';
import { omit, parseList, parseRecord } from '../json-twins';
import type { PaymentMethod } from '../payment-method/payment-method';
import type { Register } from '../register/register';
import type { SelectNActionPreset } from '../settings/select-n-action-preset';
import type { Action } from '../templates/action';
import type { EmailTemplate } from '../templates/email-template';
import type { HttpRequestTemplate } from '../templates/http-request-template';
import type { PageTemplate } from '../templates/page-template';
import type { PrintTemplate } from '../templates/print-template';
import type { TextMessageTemplate } from '../templates/text-message-template';
import type { Note } from './note';
import type { ProcessLabel } from './process-label';
import { COLLECTION_NAMES, STORE_COLLECTIONS } from './store-collections';

type ItemRow = Pick<Item, 'ItemId'> & Partial<Pick<Item, 'Revision' | 'Stock'>>;
type ImageRow = Pick<Image, 'ImageId'>;

const ITEMS_PER_SLICE = 500;

const BASIC_SETTINGS = [
  'StoreId',
  'CompanyId',
  'Id',
  'Name',
  'TimeZoneId',
  'STDMinutes',
  'FirstDayOfWeek',
  'Culture',
  'CurrencyCode',
  'CurrencyDisplay',
  'TransactionsPrefix',
  'ProductionPerHour',
  'CallbackUrl',
  'HeadingLogoUrl',
  'HeadingSquareLogoUrl',
  'SubscriberId',
  'TextMessageSettingsJson',
  'TransactionPageTemplateId',
  'TransactionPaymentPageTemplateId',
  'TransactionPaymentReceiptPageTemplateId',
  'InvoicePageTemplateId',
  'InvoicePaymentPageTemplateId',
  'InvoicePaymentReceiptPageTemplateId',
] as const;

const SETTINGS = [
  'AppointmentSettings',
  'KioskSettings',
  'PickupDeliverySettings',
  'TextMessageSettings',
  'UiSettings',
] as const;

/** One shop of the company, with its settings and everything that the counter needs. */
export class Store extends Entity {
  override Controller = 'Stores';
  declare StoreId: string;
  declare CompanyId: string;
  declare Name: string;
  TimeZoneId?: string;
  STDMinutes?: number;
  /** 0 is Sunday. */
  FirstDayOfWeek = 0;
  Culture?: string;
  CurrencyCode?: string;
  CurrencyDisplay?: string;
  /** The dialling code put before local phone numbers. */
  CountryCode?: string;
  TransactionsPrefix = '';
  /** The money value of the work done in an hour, for turnaround times. */
  ProductionPerHour = 80;
  CapitalizeFirstLast = true;
  CallbackUrl?: string;
  HeadingLogoUrl?: string;
  HeadingSquareLogoUrl?: string;
  /** The store's account at the service, for buying message and route credits. */
  SubscriberId?: string;
  DebugMode?: boolean;
  TransactionPageTemplateId?: string | null;
  TransactionPaymentPageTemplateId?: string | null;
  TransactionPaymentReceiptPageTemplateId?: string | null;
  InvoicePageTemplateId?: string | null;
  InvoicePaymentPageTemplateId?: string | null;
  InvoicePaymentReceiptPageTemplateId?: string | null;

  AppointmentSettingsJson?: string;
  AppointmentSettings = this.services.modelFactory.createAppointmentSettings();
  TextMessageSettingsJson?: string;
  TextMessageSettings = this.services.modelFactory.createTextMessageSettings();
  KioskSettingsJson?: string;
  KioskSettings = this.services.modelFactory.createKioskSettings();
  PickupDeliverySettingsJson?: string;
  PickupDeliverySettings = this.services.modelFactory.createPickupDeliverySettings();
  UiSettingsJson?: string;
  UiSettings = this.services.modelFactory.createUiSettings();
  SelectNActionPresetsJson?: string;
  SelectNActionPresets: SelectNActionPreset[] = [];

  Items: Item[] = [];
  Images: Image[] = [];
  PrintTemplates: PrintTemplate[] = [];
  PaymentMethods: PaymentMethod[] = [];
  ProcessLabels: ProcessLabel[] = [];
  Notes: Note[] = [];
  PriceBooks: PriceBook[] = [];
  StoreUsers: StoreUser[] = [];
  Categories: Category[] = [];
  SurchargeDiscountLabels: SurchargeDiscountLabel[] = [];
  Taxes: Tax[] = [];
  Actions: Action[] = [];
  EmailTemplates: EmailTemplate[] = [];
  PageTemplates: PageTemplate[] = [];
  HttpRequestTemplates: HttpRequestTemplate[] = [];
  TextMessageTemplates: TextMessageTemplate[] = [];
  Registers: Register[] = [];
  Layouts: Layout[] = [];
  Attributes: Attribute[] = [];

  /** Looks the item up in an index; use this, never a search of `Items`. */
  getItem(itemId: string | null | undefined): Item | undefined {
    return findItem(this.Items, itemId);
  }

  getDisplayNameByUserId(userId: string | null | undefined): string {
    return this.StoreUsers.find(({ UserId }) => UserId === userId)?.User?.DisplayName ?? 'User not found';
  }

  /** Takes over the basic settings after they were edited elsewhere; the collections stay. */
  updateFromLimited(source: Partial<Store>): void {
    Object.assign(this, Object.fromEntries(BASIC_SETTINGS.map((field) => [field, source[field]])));
    this.TransactionsPrefix ??= '';
    const settings = this.services.modelFactory.createTextMessageSettings();
    this.TextMessageSettings = filled(settings, parseRecord(source.TextMessageSettingsJson));
  }

  /** Takes over the whole record, with every kind of settings; the collections stay. */
  updateWithoutCollections(source: Partial<Store> | Row<Store>): void {
    this.copyFrom(omit(source, COLLECTION_NAMES));
    this.TransactionsPrefix ??= '';
    this.FirstDayOfWeek ??= dayjs().startOf('week').day();
    this.#readSettings(this);
  }

  /** Delays, the corners of a driver's area, and what a button of the kiosk does. */
  override get inseparable() {
    const delays = ['BookingOffset', 'PickupOffset', 'DeliveryOffset', 'CancellationOffset'];
    return [...delays.map((name) => [name]), ['Coverage'], ['type', 'payload']];
  }

  /** Of the lists in its settings. */
  override get listKeys() {
    return { Users: 'UserId', pages: 'pageId', customerFields: 'matchingFieldName' };
  }

  /** Presets have calls of their own. */
  override writeTexts(): void {
    for (const name of SETTINGS) this[`${name}Json`] = Utilities.stringify(this[name]);
  }

  /** Saves the record without its collections. The caller writes edited settings into their JSON texts first. */
  submitChanges(): Observable<Row<Store> | null> {
    const record = filled(this.services.modelFactory.createStore(), omit(this, COLLECTION_NAMES));
    for (const collection of COLLECTION_NAMES) Reflect.deleteProperty(record, collection);
    // Never queued: offline, the record would replace the local copy that has the collections.
    return this.storageProvider.saveOnline<Row<Store>>(this.Controller, record, true);
  }

  /** Merges items and images into the store. A non-empty `images` stands in for the source's. */
  updateItems(
    source: { Items?: readonly ItemRow[]; Images?: readonly ImageRow[] },
    images: readonly ImageRow[] = [],
  ): void {
    const { logProvider, modelFactory } = this.services;
    logProvider.log('Initializing items and images');

    const ownImages = new Map(this.Images.map((image) => [image.ImageId, image]));
    for (const row of images.length > 0 ? images : (source.Images ?? [])) {
      ownImages.set(row.ImageId, filled(ownImages.get(row.ImageId) ?? modelFactory.createImage(), row));
    }
    this.Images = [...ownImages.values()];

    this.#mergeItems(source.Items ?? []);
    logProvider.log('done!');
    this.updateAttributes();
  }

  /**
   * As `updateItems` for a whole catalogue, with turns for the screen. Gives up, with false, once it is not wanted.
   * @param held the items that were here when the rows were asked for: any that is not among the rows has been deleted
   */
  async takeItems(rows: readonly ItemRow[], isWanted: () => boolean, held: readonly Item[] = []): Promise<boolean> {
    const items = new Map(this.Items.map((item) => [item.ItemId, item]));
    for await (const slice of inSlices(rows, ITEMS_PER_SLICE)) {
      if (!isWanted()) return false;
      this.#mergeRows(items, slice);
    }
    // An item that was changed elsewhere meanwhile is newer than its row.
    for (const item of this.Items) items.set(item.ItemId, item);
    const stored = new Set(rows.map(({ ItemId }) => ItemId));
    // No rows at all are a fault sooner than a shop that sells nothing.
    const deleted = held.filter(({ ItemId }) => stored.size && !stored.has(ItemId));
    for (const { ItemId } of deleted) items.delete(ItemId);
    this.Items = [...items.values()];
    this.updateAttributes();
    return true;
  }

  /** Lets the variants of one parent, or of all, take over what they share with it. */
  updateAttributes(parentItemId = ''): void {
    const items = new Map(this.Items.map((item) => [item.ItemId, item]));
    for (const variant of this.Items) {
      const parent = variant.ParentItemId ? items.get(variant.ParentItemId) : undefined;
      if (!parent || (parentItemId && parent.ItemId !== parentItemId)) continue;
      try {
        variant.inheritFrom(parent);
      } catch (error) {
        this.services.logProvider.handleError(error);
      }
    }
  }

  savePreset<Reply = unknown>(preset: SelectNActionPreset): Observable<Reply | null> {
    return this.services.httpServiceProvider.postObject<Reply>('Stores/SaveSelectNActionPreset', preset);
  }

  deletePreset<Reply = unknown>(preset: SelectNActionPreset): Observable<Reply | null> {
    return this.services.httpServiceProvider.postObject<Reply>('Stores/DeleteSelectNActionPreset', preset);
  }

  /** Children find their references in the signed-in store, so install a store in the state before rebuilding it. */
  protected override rebuild(source: Partial<Store>): void {
    const { logProvider, modelFactory } = this.services;
    logProvider.log('Store');
    logProvider.log(source);

    const { Items, TransactionsPrefix, FirstDayOfWeek } = source;
    this.copyFrom(omit(source, COLLECTION_NAMES));
    this.TransactionsPrefix = TransactionsPrefix ?? '';
    this.FirstDayOfWeek = FirstDayOfWeek ?? dayjs().startOf('week').day();
    this.Images = [];
    this.#readSettings(source);

    logProvider.log('Initializing items...');
    this.Items = [];
    this.#mergeItems(Items ?? []);
    this.updateAttributes();
    logProvider.log('done.');

    for (const [name, create, logLine] of STORE_COLLECTIONS) {
      logProvider.log(logLine);
      if (name === 'StoreUsers') source.StoreUsers?.forEach((row) => this.#logStoreUser(row));
      Object.assign(this, { [name]: fillAll<Entity>(modelFactory[create], source[name]) });
      logProvider.log('done.');
    }
  }

  #logStoreUser(row: object): void {
    this.services.logProvider.log(['Adding user: ', row]);
  }

  #readSettings(source: Partial<Store>): void {
    const factory = this.services.modelFactory;
    this.AppointmentSettings = filled(factory.createAppointmentSettings(), parseRecord(source.AppointmentSettingsJson));
    this.TextMessageSettings = filled(factory.createTextMessageSettings(), parseRecord(source.TextMessageSettingsJson));
    this.KioskSettings = filled(factory.createKioskSettings(), parseRecord(source.KioskSettingsJson));
    this.SelectNActionPresets = fillAll(factory.createSelectNActionPreset, parseList(source.SelectNActionPresetsJson));
    this.PickupDeliverySettings = filled(
      factory.createPickupDeliverySettings(),
      parseRecord(source.PickupDeliverySettingsJson),
    );
    this.UiSettings = filled(factory.createUiSettings(), parseRecord(source.UiSettingsJson));
  }

  #mergeItems(rows: readonly ItemRow[]): void {
    const items = new Map(this.Items.map((item) => [item.ItemId, item]));
    this.#mergeRows(items, rows);
    this.Items = [...items.values()];
  }

  /**
   * Other devices are heard while the rows are on their way, but only the rows tell the stock. One bad row must not take the
   * whole catalogue with it.
   */
  #mergeRows(items: Map<string, Item>, rows: readonly ItemRow[]): void {
    const findParent = (itemId: string) => items.get(itemId);
    for (const row of rows) {
      try {
        const item = items.get(row.ItemId) ?? this.services.modelFactory.createItem();
        const isOvertaken = Math.abs(row.Revision ?? Infinity) < Math.abs(item.Revision ?? 0);
        item.updateFromWithReset(isOvertaken ? { Stock: row.Stock ?? item.Stock } : row, findParent);
        items.set(row.ItemId, item);
      } catch {
        this.services.logProvider.log(`Error when updating item with ID: ${row.ItemId}`);
      }
    }
  }
}
