/*
 * Creates a store and fills it with the settings that a till needs: payment methods, labels,
 * processing steps, notes, templates, actions and registers. createStore comes first, and its id
 * belongs in the context that fitOut receives. Within fitOut the registers come last, because they
 * refer by id to everything made before them. The tables at the top hold only what differs per
 * record; the defaults are filled in where the records are created.
 */
import { listedZoneFor } from '@core/utilities/time-zones';
import { TriggerAction } from '@model/templates/trigger-action';
import type { CompanyContext, StoreContext } from '../frame/context';
import * as settings from '../settings/settings-records';
import type { Fields } from '../storage/fields';
import type { Collection } from '../storage/records';
import { createEmptyStore } from '../stores/empty-store';
import { addTemplates, type Shop } from './templates';

export const SHOPS: (Shop & { prefix: string })[] = [
  { name: 'Quay Street', address: '18 Quay Street, Sydney NSW 2000', phone: '(02) 5550 1418', prefix: '' },
  { name: 'Northside', address: '204 Ridge Road, Mosman NSW 2088', phone: '(02) 5550 2204', prefix: 'N' },
];

/**
 * The starting point for the delays of registers and actions, which override single fields. The
 * object and its SkipDays array are shared, so spread it and never change it in place.
 */
export const NO_DELAY = {
  Days: 0,
  Hours: 0,
  Minutes: 0,
  SkipDays: [],
  FixedDay: -1,
  FixedHour: 0,
  FixedMinute: 0,
  IncludeSkipDays: true,
};
const SUNDAY = 0;
const ACTION = { openDrawer: 0, print: 1, email: 2, text: 3 };

const CASH_BREAKUP = [
  { Name: 'Notes', Values: ['100', '50', '20', '10', '5'] },
  { Name: 'Coins', Values: ['2', '1', '0.5', '0.2', '0.1', '0.05'] },
];

/**
 * Cash has to stay first, since fitOut takes the first method as the one that opens the drawer.
 * The register's float also goes by the name Cash.
 */
const PAYMENT_METHODS = [
  { Name: 'Cash', Breakup: JSON.stringify(CASH_BREAKUP) },
  { Name: 'Card' },
  { Name: 'Bank transfer' },
  { Name: 'Store credit', UsedFor: 20 },
  {
    Name: 'Loyalty points',
    UsedFor: 10,
    LoyaltyPointCollectionRatio: 0,
    LoyaltyPointClaimRatio: 20,
    LoyaltyContactTypes: '[0]',
  },
  {
    Name: 'Member card',
    UsedFor: 10,
    LoyaltyPointCollectionRatio: 1,
    LoyaltyPointClaimRatio: 0,
    LoyaltyContactTypes: '[0]',
  },
];

/**
 * Negative figures take off and positive ones add, so Express is a surcharge. The welcome offer is
 * a fixed 5 off instead of a percentage, tied to its rules.
 */
const LABELS = [
  { Name: 'Seniors 10%', Percentage: -10, EntireTransaction: true, SingleItem: true },
  { Name: 'Staff 25%', Percentage: -25, EntireTransaction: true, SingleItem: true },
  { Name: 'Express 20%', Percentage: 20, EntireTransaction: true, SingleItem: true },
  {
    Name: 'Welcome offer',
    Amount: -5,
    EntireTransaction: true,
    Rules: JSON.stringify({ Enabled: true, NewCustomersOnly: true, MinTransactionTotal: 30, MaxUsesPerCustomer: 1 }),
  },
];

/**
 * The steps add up to 100 along two routes: Cleaned, Pressed and bagged make 50 + 30 + 20, and
 * Sewn and bagged make 80 + 20. placeOrder looks up three of them by name.
 */
const PROCESS_STEPS = { Cleaned: 50, Pressed: 30, Sewn: 80, 'Checked and bagged': 20 };
const NOTES = ['Light starch', 'Fold, no hanger', 'Stain on collar', 'Button missing', "Cleaned at the owner's risk"];

export function createStore(context: CompanyContext, shop: (typeof SHOPS)[number], fields: Fields): string {
  // The shop keeps the hours of whoever tries it.
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  // The caller's fields are spread last and so can replace any of these values. The runtime's own
  // zone name is used when no listed zone matches it.
  return createEmptyStore(context, {
    Name: shop.name,
    TransactionsPrefix: shop.prefix,
    TimeZoneId: listedZoneFor(timeZone) ?? timeZone,
    Culture: 'en-AU',
    CurrencyCode: 'AUD',
    CurrencyDisplay: 'symbol-narrow',
    CountryCode: '61',
    TextMessageSettingsJson: JSON.stringify({ SenderID: 'Harbour' }),
    FirstDayOfWeek: 1,
    ...fields,
  }).StoreId;
}

/** Gives a stocked store its payment methods, labels, templates, actions and registers. */
export function fitOut(
  context: StoreContext,
  shop: Shop,
  options: { attributeIds: string[]; automaticActions: boolean },
): void {
  const methods = PAYMENT_METHODS.map((method) =>
    settings.paymentMethods.create(context, { UsedFor: 0, AccountCode: '', ...method }),
  );
  for (const label of LABELS)
    settings.surchargeDiscountLabels.create(context, { Percentage: 0, Amount: 0, SingleItem: false, ...label });
  for (const [Name, Percentage] of Object.entries(PROCESS_STEPS))
    settings.processLabels.create(context, { Name, Percentage, PreventMultiUse: false });
  for (const Copy of NOTES) settings.notes.create(context, { Copy });
  // Templates are made before the actions, because the actions store the templates' ids as their
  // recipients.
  const actionIds = addActions(context, addTemplates(context, shop, options.attributeIds), methods[0]?.PaymentMethodId);

  // Reads the ids from the store at the moment of the call, so a record that is created after this
  // is missing from the registers.
  const allOf = (collection: Collection) =>
    JSON.stringify(collection.list(context).map((record) => record[collection.key]));
  for (const Name of ['Front counter', 'Fitting room']) {
    // Both registers get the same settings and offer every method, label and step. Only cash
    // starts with a float, of 200. Without automatic actions the list is empty, though the actions
    // themselves still exist in the store.
    settings.registers.create(context, {
      Name,
      StartHour: 7,
      EndHour: 18,
      PickupDefaultDuration: 30,
      DeliveryDefaultDuration: 30,
      CashDrawerConnectedToPrinter: 'Receipt printer',
      CashDrawerConnectedToPrinterInterface: 0,
      DueDateTimeDelay: JSON.stringify({
        ...NO_DELAY,
        Days: 3,
        FixedHour: 16,
        SkipDays: [SUNDAY],
        IncludeSkipDays: false,
      }),
      PickupDateTimeDelay: JSON.stringify({ ...NO_DELAY, Days: 1, FixedHour: 9 }),
      DeliveryDateTimeDelay: JSON.stringify({ ...NO_DELAY, Days: 4, FixedHour: 16 }),
      PaymentMethods: JSON.stringify(
        methods.map((method) => ({
          PaymentMethodId: method.PaymentMethodId,
          CashFloat: method.Name === 'Cash' ? 200 : 0,
        })),
      ),
      Layouts: allOf(settings.layouts),
      SurchargeDiscountLabels: allOf(settings.surchargeDiscountLabels),
      ProcessLabels: allOf(settings.processLabels),
      Actions: JSON.stringify(options.automaticActions ? actionIds : []),
      ExtraFields: '[]',
      AddOns: '[]',
    });
  }
}

function addActions(context: StoreContext, templates: ReturnType<typeof addTemplates>, cashId = ''): string[] {
  // There are two places to override: `fields` replaces columns of the record, such as
  // Confirmation, while `extra` replaces values inside the ExtraData JSON. A key put in the wrong
  // one ends up where its counterpart is not.
  const add = (Name: string, trigger: TriggerAction, Type: number, fields: Fields, extra: Fields = {}) => {
    const defaults = {
      Delay: NO_DELAY,
      ActionEvent: 0,
      TransactionType: -1,
      OutsourcingStatus: -1,
      PaymentMethodId: '',
    };
    const ExtraData = JSON.stringify({ ...defaults, PrinterName: '', PrinterInterface: 0, ...extra });
    return settings.actions.create(context, {
      Name,
      TriggerAction: trigger,
      Type,
      Confirmation: false,
      Enforce: false,
      ExtraData,
      ...fields,
    }).ActionId;
  };
  // A browser cannot print or open the drawer, so those actions wait to be put on a desktop till's register.
  add('Print receipt', TriggerAction.ADD_NEW_TRANSACTION, ACTION.print, {
    RecipientId: templates.receipt,
    Enforce: true,
  });
  add('Print garment labels', TriggerAction.ADD_NEW_TRANSACTION, ACTION.print, { RecipientId: templates.labels });
  add('Print closure report', TriggerAction.REGISTER_CLOSURE, ACTION.print, { RecipientId: templates.closure });
  // This action has no template, so the fourth argument is empty. The cash method's id goes into
  // ExtraData, in place of the blank default.
  add(
    'Open drawer for cash',
    TriggerAction.PAYMENT,
    ACTION.openDrawer,
    {},
    { PaymentMethodId: cashId, PrinterName: 'Receipt printer' },
  );
  // Only the ids of these two are returned, so only they can end up on a register.
  return [
    add('Email receipt', TriggerAction.ADD_NEW_TRANSACTION, ACTION.email, { RecipientId: templates.emailedReceipt }),
    add('Text when ready', TriggerAction.TRANSACTION_DONE, ACTION.text, {
      RecipientId: templates.readyText,
      Confirmation: true,
    }),
  ];
}
