/*
 * Keeps a register's settings in two forms: JSON texts, and the parsed twins that code works with.
 * A rebuild copies the source, then decides for each pair which side counts and brings the other
 * into line. writeTexts goes the opposite way, so it has to run after a twin is edited and before
 * the texts are used. The tables of name pairs drive both directions. Payment methods take their
 * own route, because their rows are joined with the methods of the current store.
 */
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '../contact/contact';
import { Entity, filled } from '../entity';
import { parseRecord, twinList } from '../json-twins';
import type { PaymentMethod } from '../payment-method/payment-method';
import { Delay } from '../settings/delay';

/** Each JSON text with its parsed twin. */
const ID_LISTS = [
  ['Actions', 'RegisterActions'],
  ['Layouts', 'RegisterLayouts'],
  ['ExtraFields', 'RegisterExtraFields'],
  ['AddOns', 'RegisterAddOns'],
  ['SurchargeDiscountLabels', 'RegisterDiscounturchargeLabels'],
  ['ProcessLabels', 'RegisterProcessLabels'],
] as const;

/**
 * Kept apart from the id lists because a delay is an object that always has a default, so the test
 * for a filled list cannot tell whether it was held.
 */
const DELAYS = [
  ['DueDateTimeDelay', 'RegisterDueDateTimeDelay'],
  ['PickupDateTimeDelay', 'RegisterPickupDateTimeDelay'],
  ['DeliveryDateTimeDelay', 'RegisterDeliveryDateTimeDelay'],
] as const;

/** A payment method that a register offers. */
export class RegisterPaymentMethod {
  declare PaymentMethodId: string;
  declare PaymentMethod: PaymentMethod;
  /** The money left in the drawer at opening. */
  CashFloat = 0;
}

type PaymentMethodRow = Pick<RegisterPaymentMethod, 'PaymentMethodId' | 'CashFloat'>;

/** A till profile: what one counter offers and asks for. */
export class Register extends Entity {
  override Controller = 'Registers';
  override Id = 0;
  declare RegisterId: string;
  StoreId?: string;
  Name = 'New register';
  /** The first and last hour of calendars and time pickers. */
  StartHour = 9;
  EndHour = 17;
  /** Minutes. */
  PickupDefaultDuration = 30;
  DeliveryDefaultDuration = 30;
  PickupDefaultUser?: string | null;
  DeliveryDefaultUser?: string | null;
  EnforcePickupAllocation?: boolean;
  EnforceDeliveryAllocation?: boolean;
  EnforceBookingAllocation?: boolean;
  AllocationOnPayPage?: boolean;
  EnforceCustomerEntry?: boolean;
  EnforceClockIn?: boolean;
  ClockoutReminder?: boolean;
  DueDateSummaryOnSelection?: boolean;
  DueDateSummaryPopupTimeoutSecs?: number | null;
  ShowSetDueOnCalendar?: boolean;
  CashDrawerConnectedToPrinter = 'Receipt printer';
  CashDrawerConnectedToPrinterInterface?: number;
  DefaultCustomerId?: string | null;
  DefaultCustomer?: Contact | null;

  QuickActionSettingsJson?: string;
  /**
   * This initializer reads this.services, which therefore has to be available once the constructor
   * of Entity is done.
   */
  QuickActionSettings = this.services.modelFactory.createQuickActionSettings();
  OutsourcingSettingsJson?: string;
  OutsourcingSettings = this.services.modelFactory.createOutsourcingSettings();

  /**
   * Text and twin start as two forms of the same default delay, so a new register is consistent
   * before its first rebuild.
   */
  DueDateTimeDelay = Utilities.stringify(new Delay());
  RegisterDueDateTimeDelay = new Delay();
  PickupDateTimeDelay = Utilities.stringify(new Delay());
  RegisterPickupDateTimeDelay = new Delay();
  DeliveryDateTimeDelay = Utilities.stringify(new Delay());
  RegisterDeliveryDateTimeDelay = new Delay();

  Actions?: string;
  RegisterActions: string[] = [];
  PaymentMethods?: string;
  RegisterPaymentMethods: RegisterPaymentMethod[] = [];
  /** Those that another device has added to the store since this one loaded it. */
  #unknownMethods: PaymentMethodRow[] = [];
  Layouts?: string;
  RegisterLayouts: string[] = [];
  ExtraFields?: string;
  RegisterExtraFields: string[] = [];
  AddOns?: string;
  RegisterAddOns: string[] = [];
  SurchargeDiscountLabels?: string;
  RegisterDiscounturchargeLabels: string[] = [];
  ProcessLabels?: string;
  RegisterProcessLabels: string[] = [];

  /** Nobody chose a delay that is half of each. */
  override get inseparable() {
    // Gives one group for each text, such as ['DueDateTimeDelay'], so the three delays are not
    // tied to one another.
    return DELAYS.map(([text]) => [text]);
  }

  /**
   * Rows of the PaymentMethods text are told apart by this field.
   */
  override get listKeys() {
    return { PaymentMethods: 'PaymentMethodId' };
  }

  override writeTexts(): void {
    for (const [text, twin] of [...ID_LISTS, ...DELAYS]) this[text] = Utilities.stringify(this[twin]);
    this.OutsourcingSettingsJson = Utilities.stringify(this.OutsourcingSettings);
    this.QuickActionSettingsJson = Utilities.stringify(this.QuickActionSettings);
    // Methods that the store lacks are written back behind the known ones. With A known and B
    // unknown the text holds A and B; without the second part, saving would drop B.
    this.PaymentMethods = Utilities.stringify([...this.#paymentMethodRows(), ...this.#unknownMethods]);
  }

  /** A parsed list wins only when this register held it before; a parsed delay also when the source brings it. */
  protected override rebuild(source: Partial<Register>): void {
    const factory = this.services.modelFactory;
    // Has to be noted before copyFrom, which may fill the lists from the source. An empty list
    // counts as not held.
    const heldLists = new Set(ID_LISTS.map(([, list]) => list).filter((list) => this[list].length > 0));
    const heldPaymentMethods = this.RegisterPaymentMethods.length > 0;
    this.copyFrom(source);

    this.QuickActionSettings = filled(factory.createQuickActionSettings(), parseRecord(this.QuickActionSettingsJson));
    this.OutsourcingSettings = filled(factory.createOutsourcingSettings(), parseRecord(this.OutsourcingSettingsJson));
    for (const [text, delay] of DELAYS) {
      // A new register already has default delays, so their presence proves nothing. When a first
      // source brings only the text, the text is parsed instead of being overwritten by the
      // default.
      const held = this[delay] && (this.isRebuilt || source[delay]);
      // Even a held delay goes through a fresh Delay, so a plain object from the source gets its
      // methods.
      this[delay] = new Delay().copyFrom(held ? this[delay] : parseRecord(this[text]));
      if (held) this[text] = Utilities.stringify(this[delay]);
    }
    for (const [text, list] of ID_LISTS) {
      [this[text], this[list]] = twinList(heldLists.has(list), this[text], this[list]);
    }
    this.#readPaymentMethods(heldPaymentMethods);
  }

  /** The method itself, with its processor's credentials, stays out of the text. */
  #paymentMethodRows(): PaymentMethodRow[] {
    return this.RegisterPaymentMethods.map(({ PaymentMethodId, CashFloat }) => ({ PaymentMethodId, CashFloat }));
  }

  /**
   * Joins the stored rows, which have only an id and a float, with the store's methods. The
   * store's PaymentMethods must be there already: without a store, every row ends up among the
   * unknown ones.
   */
  #readPaymentMethods(held: boolean): void {
    const { modelFactory, stateProvider } = this.services;
    const [text, rows] = twinList(held, this.PaymentMethods, this.#paymentMethodRows());

    this.PaymentMethods = text;
    // Emptied first, or a second rebuild would list the same unknown rows twice.
    this.#unknownMethods = [];
    // With flatMap a row can yield nothing, so methods without a match stay out of what the
    // register offers.
    this.RegisterPaymentMethods = rows.flatMap((row) => {
      const PaymentMethod = stateProvider.Store?.PaymentMethods.find(
        (each) => each.PaymentMethodId === row.PaymentMethodId,
      );
      // The store's own object is attached, not a copy, so a change to the method shows in both
      // places.
      if (PaymentMethod) return Object.assign(modelFactory.createRegisterPaymentMethod(), row, { PaymentMethod });
      this.#unknownMethods.push(row);
      return [];
    });
  }
}
