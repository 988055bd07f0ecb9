/*
 * Creates the model's objects and hands the entities among them one shared set of services,
 * through which they reach storage, session, dialogs and this factory itself. Most operations only
 * construct, so the result carries the defaults of its class, and a caller then fills it from
 * stored data. Some add values after construction: from their parameters, as for themes and entry
 * fields, or from the current session, as for stores and daily time logs. Session values are read
 * at the moment of the call, so an object created before the store or company is known goes
 * without them. The factory also starts loading the configuration and offers its menus.
 */
import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { MenuDefinition } from '@core/configuration/configuration';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { ThemeType } from '@core/state/state-records';
import { StorageProvider } from '@core/storage/storage-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { ApiKey, RefreshToken } from './access/credentials';
import { Role } from './access/role';
import { StoreUser } from './access/store-user';
import { Attribute } from './catalogue/attribute';
import { Category, CategoryStore } from './catalogue/category';
import { Image } from './catalogue/image';
import { Item } from './catalogue/item';
import { ItemAttribute } from './catalogue/item-attribute';
import { Layout } from './catalogue/layout';
import { PriceBook } from './catalogue/price-book';
import { StoreItem } from './catalogue/store-item';
import { Tax } from './catalogue/tax';
import { Company, PinnedField } from './company/company';
import { ExtraField } from './company/extra-field';
import { User, UserPreference } from './company/user';
import { Contact } from './contact/contact';
import { SurchargeDiscountLabel } from './discounts/surcharge-discount-label';
import { Invoice } from './invoice/invoice';
import { EntryField } from './kiosk/entry-field';
import type { EntryFieldType } from './kiosk/entry-rules';
import { ActionButton, KioskPage } from './kiosk/kiosk-page';
import { KioskSettings } from './kiosk/kiosk-settings';
import { QueuedServiceRequest } from './kiosk/queued-service-request';
import { Page } from './links/page';
import { Url } from './links/url';
import { Notification, type NotificationType } from './messaging/notification';
import { QueuedEmail, QueuedTextMessage } from './messaging/queued-message';
import type { ModelServices } from './model-services';
import { Breakup } from './payment-method/breakup';
import { PaymentMethod } from './payment-method/payment-method';
import { PaymentProcessor } from './payment-method/payment-processor';
import { PaymentMethodIdToNamePipe } from './pipes/payment-method-id-to-name-pipe';
import { UserIdToDisplayNamePipe } from './pipes/user-id-to-display-name-pipe';
import { Register, RegisterPaymentMethod } from './register/register';
import { RegisterClosure } from './register/register-closure';
import { Reseller, ResellerDemoBusiness } from './reseller/reseller';
import { ResellerUserRole } from './reseller/reseller-user-role';
import { AppointmentSettings, PickupDeliverySettings } from './settings/booking-settings';
import { CustomerAppSettings } from './settings/customer-app-settings';
import { Delay } from './settings/delay';
import { OutsourcingSettings } from './settings/outsourcing-settings';
import { QuickActionSettings } from './settings/quick-action-settings';
import { SelectNActionPreset } from './settings/select-n-action-preset';
import { TextMessageSettings, UiSettings } from './settings/store-settings';
import { DailyTimeLog, DailyTimeLogGroup } from './staff/daily-time-log';
import { TimeLog } from './staff/time-log';
import { UserScheduleRange } from './staff/user-schedule-range';
import { Note } from './store/note';
import { ProcessLabel } from './store/process-label';
import { Store } from './store/store';
import { Theme } from './store/theme';
import { Subscriber } from './subscriber/subscriber';
import { Action, ActionExtraData } from './templates/action';
import { EmailTemplate } from './templates/email-template';
import { HttpRequestTemplate } from './templates/http-request-template';
import { PageTemplate } from './templates/page-template';
import { PrintLine } from './templates/print-line';
import { PrintTemplate } from './templates/print-template';
import { TextMessageTemplate } from './templates/text-message-template';
import { Collection } from './transaction/collection';
import { InStoreCredit } from './transaction/in-store-credit';
import { LoyaltyPoint } from './transaction/loyalty-point';
import { Payment } from './transaction/payment';
import { PaymentCategory } from './transaction/payment-category';
import { PaymentTax } from './transaction/payment-tax';
import { Process } from './transaction/process';
import { Transaction } from './transaction/transaction';
import { TransactionDetail } from './transaction/transaction-detail';
import { TransactionDetailTax } from './transaction/transaction-detail-tax';
import { TransactionStatus, type TransactionStatusCode } from './transaction/transaction-status';

/**
 * The one place where entities and the model's records come into being. Defaults stand in each class; the operations
 * are bound, so they can be passed on: `fillAll(modelFactory.createTax, rows)`.
 */
@Injectable({ providedIn: 'root' })
export class ModelFactory {
  /**
   * Kept apart from the shared services, as it is used here only, for the menus.
   */
  readonly #configuration = inject(ConfigurationProvider);
  /**
   * One object for all entities, so they work with the same session and connections.
   * `modelFactory: this` is stored while the factory is still being built: the `create` fields
   * below have no value yet, so nothing may call them at this point. The `inject` calls work here
   * because field initialisers run in Angular's injection context. None of these providers may
   * inject `ModelFactory` while it is being constructed, or Angular reports a circular dependency.
   */
  readonly #services: ModelServices = {
    modelFactory: this,
    storageProvider: inject(StorageProvider),
    logProvider: inject(LogProvider),
    indexedDbProvider: inject(IndexedDbProvider),
    stateProvider: inject(StateProvider),
    busy: inject(Busy),
    utilitiesProvider: inject(UtilitiesProvider),
    connectionStatusProvider: inject(ConnectionStatusProvider),
    httpServiceProvider: inject(HttpServiceProvider),
    dialogProvider: inject(DialogProvider),
    useridtodisplaynamePipe: inject(UserIdToDisplayNamePipe),
    paymentMethodIdToNamePipe: inject(PaymentMethodIdToNamePipe),
  };
  /**
   * Filled by the getter on the first read that finds menus.
   */
  #permissionTypes: readonly MenuDefinition[] = [];

  constructor() {
    // Begins the load as soon as the factory exists, without waiting for it.
    // `takeUntilDestroyed()` has no argument and so finds its `DestroyRef` through the injection
    // context; moved to a method that runs later, it would throw.
    this.#configuration.init().pipe(takeUntilDestroyed()).subscribe();
  }

  /** The entries of `MENUS`, from which roles are built. Empty until the configuration has loaded. */
  get permissionTypes(): readonly MenuDefinition[] {
    // An empty list does not count as an answer, so each read asks the configuration again until
    // it has menus. From then on the same array is returned, even if the configuration should get
    // another one.
    if (this.#permissionTypes.length === 0) {
      this.#permissionTypes = this.#configuration.menus;
    }
    return this.#permissionTypes;
  }

  // Sales documents and their rows
  readonly createTransactionDetail = (): TransactionDetail => new TransactionDetail(this.#services);
  readonly createTransactionDetailTax = (): TransactionDetailTax => new TransactionDetailTax(this.#services);
  readonly createPayment = (): Payment => new Payment(this.#services);
  readonly createPaymentTax = (): PaymentTax => new PaymentTax(this.#services);
  readonly createPaymentCategory = (): PaymentCategory => new PaymentCategory(this.#services);
  readonly createInStoreCredit = (): InStoreCredit => new InStoreCredit(this.#services);
  readonly createLoyaltyPoint = (): LoyaltyPoint => new LoyaltyPoint(this.#services);
  readonly createProcess = (): Process => new Process(this.#services);
  readonly createCollection = (): Collection => new Collection(this.#services);
  readonly createInvoice = (): Invoice => new Invoice(this.#services);
  readonly createSubscriber = (): Subscriber => new Subscriber(this.#services);
  readonly createRegisterClosure = (): RegisterClosure => new RegisterClosure(this.#services);
  readonly createSelectNActionPreset = (): SelectNActionPreset => new SelectNActionPreset(this.#services);

  /**
   * The type goes to the constructor, so it is known while the sale sets up its defaults. Mind the
   * parameter when passing the function on: `rows.map(createTransaction)` would hand each row over
   * as the type, so wrap it in a function without arguments there.
   */
  readonly createTransaction = (type = TransactionType.Invoice): Transaction => new Transaction(this.#services, type);
  /**
   * Without a status, or with null, `Status` becomes undefined; `??` lets a code of 0 through,
   * which `||` would not. The value is assigned after construction and so replaces whatever the
   * class has set.
   */
  readonly createTransactionStatus = (status: TransactionStatusCode | null = null): TransactionStatus =>
    Object.assign(new TransactionStatus(this.#services), { Status: status ?? undefined });

  // Customers and public pages
  readonly createContact = (): Contact => new Contact(this.#services);
  readonly createUrl = (): Url => new Url(this.#services);
  /**
   * Each new page gets a permalink of its own and the session's domain as it is at this moment; a
   * stored page overwrites both when it is filled.
   */
  readonly createPage = (): Page => new Page(this.#services);

  // Catalogue
  readonly createItem = (): Item => new Item(this.#services);
  readonly createStoreItem = (): StoreItem => new StoreItem(this.#services);
  readonly createItemAttribute = (): ItemAttribute => new ItemAttribute(this.#services);
  readonly createAttribute = (): Attribute => new Attribute(this.#services);
  readonly createCategory = (): Category => new Category(this.#services);
  /**
   * Made without services, so it can't reach the session or the factory. The same holds for the
   * other classes here that are constructed with no arguments.
   */
  readonly createCategoryStore = (): CategoryStore => new CategoryStore();
  readonly createTax = (): Tax => new Tax(this.#services);
  readonly createPriceBook = (): PriceBook => new PriceBook(this.#services);
  readonly createLayout = (): Layout => new Layout(this.#services);
  readonly createImage = (): Image => new Image(this.#services);

  // Company, store and register
  readonly createCompany = (): Company => new Company(this.#services);
  readonly createQuickActionSettings = (): QuickActionSettings => new QuickActionSettings(this.#services);
  readonly createPaymentMethod = (): PaymentMethod => new PaymentMethod(this.#services);
  readonly createRegisterPaymentMethod = (): RegisterPaymentMethod => new RegisterPaymentMethod();
  readonly createBreakup = (): Breakup => new Breakup();
  readonly createPaymentProcessor = (): PaymentProcessor => new PaymentProcessor(this.#services);
  readonly createSurchargeDiscountLabel = (): SurchargeDiscountLabel => new SurchargeDiscountLabel(this.#services);
  readonly createProcessLabel = (): ProcessLabel => new ProcessLabel(this.#services);
  readonly createExtraField = (): ExtraField => new ExtraField(this.#services);
  readonly createPinnedField = (): PinnedField => new PinnedField();
  readonly createAppointmentSettings = (): AppointmentSettings => new AppointmentSettings(this.#services);
  readonly createPickupDeliverySettings = (): PickupDeliverySettings => new PickupDeliverySettings(this.#services);
  readonly createCustomerAppSettings = (): CustomerAppSettings => new CustomerAppSettings(this.#services);
  readonly createTextMessageSettings = (): TextMessageSettings => new TextMessageSettings(this.#services);
  readonly createOutsourcingSettings = (): OutsourcingSettings => new OutsourcingSettings(this.#services);
  readonly createUiSettings = (): UiSettings => new UiSettings(this.#services);
  /**
   * The parameter is written like the field so that the shorthand sets it. It is assigned after
   * construction, so the initialisers and the constructor of `Theme` can't see it yet.
   */
  readonly createTheme = (ThemeType: ThemeType): Theme => Object.assign(new Theme(this.#services), { ThemeType });

  /** A new store starts with the time zone, currency and week of the current one. */
  readonly createStore = (): Store => {
    const store = new Store(this.#services);
    // Without a current store the new one is returned with the defaults of its class.
    const current = this.#services.stateProvider.Store;
    if (!current) return store;
    // Only these settings pass to the new store. Others keep their class default: with a current
    // `ProductionPerHour` of 5, a new store still has 80.
    const { TimeZoneId, STDMinutes, CurrencyCode, CurrencyDisplay, FirstDayOfWeek } = current;
    // `Object.assign` also copies undefined and null, so a setting that the current store lacks
    // replaces the new store's default. The week is the exception: a missing `FirstDayOfWeek`
    // becomes 0, while 1 stays 1.
    return Object.assign(store, {
      TimeZoneId,
      STDMinutes,
      CurrencyCode,
      CurrencyDisplay,
      FirstDayOfWeek: FirstDayOfWeek || 0,
    });
  };

  readonly createRegister = (): Register => {
    const register = new Register(this.#services);
    // Runs for each register created, also for those made just to be filled from a stored row. At
    // this point the register has its defaults only, as the caller fills it after the return.
    this.#services.logProvider.log(register);
    return register;
  };

  // Users, roles and staff time
  readonly createUser = (): User => new User(this.#services);
  readonly createUserPreference = (): UserPreference => new UserPreference(this.#services);
  readonly createStoreUser = (): StoreUser => new StoreUser(this.#services);
  /**
   * By the note on `permissionTypes`, roles are built from that list, and it is empty until the
   * configuration has loaded.
   */
  readonly createRole = (): Role => new Role(this.#services);
  /**
   * The range takes its `StoreId` from the current store.
   */
  readonly createUserScheduleRange = (): UserScheduleRange => new UserScheduleRange(this.#services);
  readonly createTimeLog = (): TimeLog => new TimeLog(this.#services);
  readonly createDailyTimeLogGroup = (): DailyTimeLogGroup => new DailyTimeLogGroup();
  readonly createApiKey = (): ApiKey => new ApiKey(this.#services);
  readonly createRefreshToken = (): RefreshToken => new RefreshToken(this.#services);
  /**
   * The log gets a number instead of the services: 30 when the company's `MinBreakPerDay` is 30,
   * and 0 when there is no company or no such setting. A later change of the company does not
   * reach logs that exist already.
   */
  readonly createDailyTimeLog = (): DailyTimeLog =>
    new DailyTimeLog(this.#services.stateProvider.Company?.MinBreakPerDay ?? 0);

  // Templates, actions and messages
  readonly createPrintTemplate = (): PrintTemplate => new PrintTemplate(this.#services);
  readonly createPrintLine = (): PrintLine => new PrintLine(this.#services);
  /**
   * Makes a template, as `createTextMessage` does. A message that is to be sent comes from
   * `createQueuedEmail` or `createQueuedTextMessage`.
   */
  readonly createEmail = (): EmailTemplate => new EmailTemplate(this.#services);
  readonly createTextMessage = (): TextMessageTemplate => new TextMessageTemplate(this.#services);
  readonly createPageTemplate = (): PageTemplate => new PageTemplate(this.#services);
  readonly createHttpRequestTemplate = (): HttpRequestTemplate => new HttpRequestTemplate(this.#services);
  readonly createAction = (): Action => new Action(this.#services);
  readonly createActionExtraData = (): ActionExtraData => new ActionExtraData();
  readonly createDelay = (): Delay => new Delay();
  /**
   * Starts as `Pending`; recipient, subject and text are left to the caller.
   */
  readonly createQueuedEmail = (): QueuedEmail => new QueuedEmail(this.#services);
  /**
   * `Count` is worked out while the message is filled. If `Copy` is assigned directly, as with
   * `Object.assign`, the count stays as it was until the next fill.
   */
  readonly createQueuedTextMessage = (): QueuedTextMessage => new QueuedTextMessage(this.#services);
  readonly createNote = (): Note => new Note(this.#services);

  /**
   * The class only declares kind, header and copy, without a value, so all three are required
   * here. The key of the text message is optional and null by default, which matches the default
   * of the class.
   */
  readonly createNotification = (
    type: NotificationType,
    header: string,
    copy: string,
    queuedTextMessageId: string | null = null,
  ): Notification =>
    Object.assign(new Notification(this.#services), {
      NotificationType: type,
      Header: header,
      Copy: copy,
      QueuedTextMessageId: queuedTextMessageId,
    });

  // Self-serve kiosk
  readonly createKioskSettings = (): KioskSettings => new KioskSettings(this.#services);
  /**
   * Each call gives a new `pageId`, by which the "goto" action of a button can name the page.
   */
  readonly createKioskPage = (): KioskPage => new KioskPage();
  /**
   * `RequestDateTime` is the time of this call until a stored request is filled in.
   */
  readonly createQueuedServiceRequest = (): QueuedServiceRequest => new QueuedServiceRequest(this.#services);
  /**
   * The button has a name but no actions yet; each button gets its own array.
   */
  readonly createActionButton = (name: string): ActionButton => new ActionButton(name);

  /**
   * `type`, `placeholder` and `matchingFieldName` have no value in the class, so a field is usable
   * only once they are assigned here. `Object.assign` runs setters, so `text` ends up in the
   * field's signal and not in a plain property. The defaults leave the field optional and its
   * length free, as 0 means no limit; passing 4 and 4 asks for exactly four characters.
   */
  readonly createEntryField = (
    type: EntryFieldType,
    placeholder: string,
    matchingFieldName: string,
    text?: string,
    required = false,
    minLength = 0,
    maxLength = 0,
  ): EntryField =>
    Object.assign(new EntryField(this.#services), {
      type,
      placeholder,
      matchingFieldName,
      text,
      required,
      minLength,
      maxLength,
    });

  // Resellers
  readonly createReseller = (): Reseller => new Reseller(this.#services);
  readonly createResellerDemoBusiness = (): ResellerDemoBusiness => new ResellerDemoBusiness(this.#services);
  readonly createResellerUserRole = (): ResellerUserRole => new ResellerUserRole(this.#services);
}
