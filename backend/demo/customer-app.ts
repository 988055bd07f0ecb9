/*
 * Sets a store up for online bookings and pickups. It first creates the records that the settings
 * refer to, namely mail templates, actions and a fee item, then writes their ids as JSON into the
 * store and the company. Finally it places one existing customer on the map and opens an account
 * for them. Layouts and taxes are looked up as they are at that moment, so they have to exist
 * beforehand.
 */
import { TemplateType } from '@core/configuration/template-type';
import { ActionType } from '@model/templates/action-type';
import { TriggerAction } from '@model/templates/trigger-action';
import { saveItem } from '../catalogue/items';
import { changeContact, findContact } from '../contacts/contacts';
import { openCustomerAccount } from '../customer-app/customer-accounts';
import type { StoreContext } from '../frame/context';
import { SUBURBS } from '../maps/gazetteer';
import { actions, layouts, pageTemplates, taxes } from '../settings/settings-records';
import { companies, companyOf, stores } from '../stores/store-records';
import { NO_DELAY } from './shop';
import { emailAdder, type Shop } from './templates';

/** Pyrmont, Glebe, Balmain and Surry Hills, but not Mosman across the water. */
const INNER_SUBURBS = [
  { lat: -33.845, lng: 151.17 },
  { lat: -33.845, lng: 151.222 },
  { lat: -33.895, lng: 151.222 },
  { lat: -33.895, lng: 151.17 },
];

/**
 * The single braces are plain text here, not interpolation: they are stored with the template as
 * fields to be filled in later.
 */
const HOME_PAGE = `<div style="display: grid; gap: 8px; font-size: 16px; line-height: 1.5">
<h2 style="font-size: 22px; font-weight: 500">Hello {FirstName}</h2>
<p>Book a fitting with one of our tailors, or let our driver pick up your cleaning and bring it back.</p>
<p>You have <b>{TotalPoints}</b> points and <b>{InStoreCredits}</b> in credit.</p>
</div>`;

interface Options {
  shop: Shop;
  /** Their values tell an item's variants apart. */
  attributeIds: string[];
  /**
   * All of them take appointments, and the last two also do the pickup rounds.
   */
  userIds: string[];
  /** Pickups are then paid in advance. */
  takesCards: boolean;
  /**
   * `userName` also becomes the contact's email address, replacing the one it had.
   */
  login: { contactId: string; userName: string; passwordHash: string };
}

/**
 * Prepares the template settings once and returns a function that adds a mail template together
 * with the action that sends it. That function returns the action's id, which is what the settings
 * below store.
 */
function mailActionAdder(context: StoreContext, { shop, attributeIds }: Options) {
  const common = { Price: true, Booking: true, AutoAddCurrency: true, Categories: '[]' };
  const addEmail = emailAdder(context, shop, { ...common, Attributes: JSON.stringify(attributeIds) });
  return (trigger: TriggerAction, Name: string, subject: string, body: string) => {
    // The trigger decides the template type: only the mail for a new contact is a customer
    // template, any other trigger gets a transaction template.
    const type = trigger === TriggerAction.ADD_NEW_CONTACT ? TemplateType.Customer : TemplateType.Transaction;
    const RecipientId = addEmail(Name, type, subject, `<p>Hi {FirstName},</p>\n${body}`);
    // The action's name derives from the template's: "Online welcome" becomes "Email online
    // welcome".
    const action = { Name: `Email ${Name.toLowerCase()}`, TriggerAction: trigger, Type: ActionType.EMAIL };
    return actions.create(context, { ...action, RecipientId, Confirmation: false, ExtraData: '{}' }).ActionId;
  };
}

/** Opens the store for online fittings and pickups, and gives one customer a log-in. */
export function addCustomerApp(context: StoreContext, options: Options): void {
  const { userIds, takesCards, login } = options;
  const addMailAction = mailActionAdder(context, options);
  // Gives the ids in the order of the stored layouts, not of the names asked for. A name that
  // matches no layout is left out without an error, so renaming a layout elsewhere quietly
  // shortens these lists.
  const layoutIds = (...names: string[]) =>
    layouts.list(context).flatMap((layout) => (names.includes(String(layout['Name'])) ? layout.LayoutId : []));
  const Taxes = JSON.stringify(taxes.list(context).map(({ TaxId }) => TaxId));
  const fee = { Name: 'Booking fee', RetailPrice: 2, Pieces: 0, Taxes, Variants: '[]', Attributes: '[]' };
  const welcome = addMailAction(
    TriggerAction.ADD_NEW_CONTACT,
    'Online welcome',
    'Your account is ready',
    '<p>You can now book fittings and pickups online.</p>',
  );
  // `when` is the only part in which the two confirmations differ; amounts and transaction lines
  // are the same for both.
  const addConfirmation = (name: string, when: string) =>
    addMailAction(
      TriggerAction.ADD_NEW_TRANSACTION,
      name,
      'We have your booking {TransactionId}',
      `<p>Thank you for booking with us.</p>\n<p>${when}</p>\n{TransactionDetails}\n<p>Total {TotalIncTax}<br>Paid {TotalPaid}<br>Still to pay {TotalDue}</p>`,
    );
  const booked = addConfirmation(
    'Booking received',
    'Your appointment: <b>{BookingDay} {BookingDate}, {BookingStartTime}</b>',
  );
  const pickup = addConfirmation(
    'Pickup received',
    `Pickup: <b>{PickupDay} {PickupDate}, {PickupTime}</b><br>
Delivery: <b>{DeliveryDay} {DeliveryDate}, {DeliveryTime}</b>`,
  );

  // The fee is saved once here, so that appointments and pickups share a single item.
  const common = { AutoAddItems: [saveItem(context, fee).ItemId], ShowPrice: true };
  const appointments = {
    ...common,
    Actions: [booked],
    Layouts: layoutIds('Alterations'),
    Users: userIds,
    Interval: 30,
    BookingOffset: { ...NO_DELAY, Hours: 2 },
    ChargeInAdvance: false,
    AutoSelectStaff: false,
    ShowDuration: true,
  };
  // Unlike the appointments, which list plain user ids, each user here comes with an area and a
  // capacity per interval. `slice(-2)` copes with a shorter list: a single user does all the
  // pickups.
  const pickups = {
    ...common,
    Actions: [pickup],
    Layouts: layoutIds('Dry cleaning', 'Laundry'),
    Interval: 60,
    ChargeInAdvance: takesCards,
    PickupOffset: { ...NO_DELAY, Hours: 2 },
    DeliveryOffset: { ...NO_DELAY, Days: 2 },
    Users: userIds.slice(-2).map((UserId) => ({ UserId, Coverage: INNER_SUBURBS, IntervalCapacity: 2 })),
  };
  const store = stores.find(context, context.storeId);
  // If the store isn't found, its settings are skipped, but the templates, actions and fee item
  // made above remain.
  if (store) {
    stores.update(context, store, {
      AppointmentSettingsJson: JSON.stringify(appointments),
      PickupDeliverySettingsJson: JSON.stringify(pickups),
    });
  }

  const home = { Name: 'Customer home page', Type: TemplateType.Customer, Template: HOME_PAGE, AutoAddCurrency: true };
  // The welcome action belongs to the company's app settings, while the two confirmations are kept
  // in the store's.
  const app = { HomePageTemplateId: pageTemplates.create(context, home).PageTemplateId, Actions: [welcome] };
  companies.update(context, companyOf(context), { CustomerAppSettingsJson: JSON.stringify(app) });

  // Separates the contact's id from the rest, so that only user name and password hash are passed
  // on as credentials.
  const { contactId, ...credentials } = login;
  const customer = findContact(context, contactId);
  // The suburb's position stands for the customer's address. If the suburb isn't in the gazetteer,
  // both coordinates are undefined.
  const suburb = SUBURBS.find(({ name }) => name === customer?.['CitySuburb']);
  const position = { Latitude: suburb?.lat, Longitude: suburb?.lng };
  if (customer) changeContact(context, customer, { ...position, Email: credentials.userName });
  openCustomerAccount(context, contactId, credentials);
}
